/*
 * Holds the AI signals and news articles of the analysis feature, with a load status and an error
 * text for each of the two areas. Both fetches hand a request and a way to apply its reply to
 * load, which runs the shared sequence of status, error and logging. The lists are stored as they
 * arrive; sorting, cutting to length and filtering happen in computed values. Requests are counted
 * per area, so a news fetch doesn't outdate a running signals fetch.
 */
import { defineStore } from 'pinia'
import { computed, reactive, shallowRef } from 'vue'
import { analysisService } from '@/core/services/api/analysis'
import { signalsService } from '@/core/services/api/signals'
import { bindToSession } from '@/core/session'
import type { LoadStatus } from '@/core/types/loadStatus'
import { toChartTime } from '@/core/utils/chartTime'
import { LatestRequest } from '@/core/utils/latestRequest'
import { appLogger } from '@/core/utils/logger'
import { DEFAULT_INSTRUMENT, type InstrumentCode } from '@/core/utils/pairs'
import { isRecord } from '@/core/utils/records'
import { failureDetail } from '@/core/utils/requestError'
import { readAnalysisNews, type AnalysisNewsArticle } from '../utils/analysisNews'

export interface AiSignal {
  instrument?: InstrumentCode
  /** ISO 8601. */
  timestamp?: string
  /**
   * Fields beyond the two above pass through unchecked, hence unknown: a reader has to narrow them
   * first.
   */
  [field: string]: unknown
}

const texts = {
  signals: {
    success: 'AI signals fetched successfully',
    failure: 'AI signals fetch failed:',
    error: 'Failed to fetch AI signals',
  },
  news: {
    success: 'News articles fetched and dynamically analyzed successfully',
    failure: 'News fetch failed:',
    error: 'Failed to fetch news articles',
  },
}
/**
 * The areas come from the keys of texts. For a new one the compiler demands entries in status,
 * error and requests, but not in the resets under bindToSession, which have to be extended by
 * hand.
 */
type Area = keyof typeof texts

const SIGNALS_ON_SHOW = 5
const NEWS_ON_SHOW = 10

export const useAnalysisStore = defineStore('analysis', () => {
  const selectedInstrument = shallowRef<InstrumentCode>(DEFAULT_INSTRUMENT)
  // Shallow, so the computed lists below notice a new array but not a push into the old one.
  // Replace the array to change it.
  const aiSignals = shallowRef<AiSignal[]>([])
  const newsArticles = shallowRef<AnalysisNewsArticle[]>([])
  const status = reactive<Record<Area, LoadStatus>>({ signals: 'idle', news: 'idle' })
  const error = reactive<Record<Area, string | null>>({ signals: null, news: null })
  const requests = { signals: new LatestRequest(), news: new LatestRequest() }

  async function fetchAiSignals({ timeframe = 'H1' } = {}): Promise<void> {
    await load('signals', {
      request: () =>
        signalsService.generateSignal({
          signals: [],
          symbol: DEFAULT_INSTRUMENT,
          timeframe,
          integration_type: 'forex_signal_integration',
        }),
      apply: (reply) => {
        // The reply is untyped. Without a signals array the list becomes empty and the load still
        // counts as a success.
        const signals = isRecord(reply) ? reply.signals : null
        aiSignals.value = Array.isArray(signals) ? (signals as AiSignal[]) : []
      },
    })
  }

  async function fetchNews(): Promise<void> {
    await load('news', {
      request: () => analysisService.getNews(),
      apply: (reply) => (newsArticles.value = readAnalysisNews(reply)),
    })
  }

  /** Never fails. After a failure the area's data stay, beside the text of the error. */
  async function load(
    area: Area,
    { request, apply }: { request: () => Promise<unknown>; apply: (reply: unknown) => void },
  ): Promise<void> {
    // Marks this request as the newest of its area. An older one still under way finds isLatest()
    // false when it returns.
    const isLatest = requests[area].begin()
    status[area] = 'loading'
    error[area] = null
    try {
      const reply = await request()
      // An outdated reply leaves without touching status, which by now belongs to the newer
      // request.
      if (!isLatest()) return
      // Stands inside the try and before the success status: a reply that makes apply throw ends
      // as an error, not as a success.
      apply(reply)
      status[area] = 'success'
      appLogger.info(texts[area].success)
    } catch (cause) {
      // The failure of an outdated request must not put an error over the newer one's state.
      if (!isLatest()) return
      error[area] = failureDetail(cause) ?? texts[area].error
      status[area] = 'error'
      appLogger.error(texts[area].failure, error[area])
    }
  }

  // Sorts a copy, since sort works in place and would otherwise reorder the stored list from
  // within a computed value. Entries without a readable time count as 0 and go to the end.
  const newestFirst = <T>(list: T[], time: (entry: T) => string | undefined) =>
    [...list].sort((a, b) => (toChartTime(time(b)) ?? 0) - (toChartTime(time(a)) ?? 0))

  bindToSession('analysis', {
    // Touches the status alone; data and error texts are left to clear.
    stop: () => Object.assign(status, { signals: 'idle', news: 'idle' }),
    clear() {
      selectedInstrument.value = DEFAULT_INSTRUMENT
      aiSignals.value = []
      newsArticles.value = []
      Object.assign(error, { signals: null, news: null })
    },
  })

  return {
    selectedInstrument,
    aiSignals,
    newsArticles,
    status,
    error,
    latestSignals: computed(() =>
      newestFirst(aiSignals.value, ({ timestamp }) => timestamp).slice(0, SIGNALS_ON_SHOW),
    ),
    signalsByInstrument: computed(
      () => (instrument: InstrumentCode) =>
        aiSignals.value.filter((signal) => signal.instrument === instrument),
    ),
    latestNews: computed(() =>
      newestFirst(newsArticles.value, ({ publishedAt }) => publishedAt).slice(0, NEWS_ON_SHOW),
    ),
    newsByInstrument: computed(
      () => (code: string) =>
        newsArticles.value.filter(({ relatedInstruments }) => relatedInstruments.includes(code)),
    ),
    highImpactNews: computed(() =>
      newsArticles.value.filter(({ impactLevel }) => impactLevel === 'high'),
    ),
    // Changes the selection and nothing else: it starts no fetch, and the lists of this store
    // don't depend on it.
    setSelectedInstrument: (instrument: InstrumentCode) => (selectedInstrument.value = instrument),
    fetchAiSignals,
    fetchNews,
  }
})
