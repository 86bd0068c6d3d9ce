/*
 * Keeps one chart analysis per instrument and timeframe and exposes the selected one as flat
 * computed values. Selecting another pair or timeframe swaps the object in selected, and the
 * computed values follow, since they read through it. Analyses visited before stay in the map with
 * their data, so going back finds them as they were. Loading is not started here: a caller does
 * that on the selected analysis.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { bindToSession } from '@/core/session'
import { DEFAULT_INSTRUMENT, toInstrumentCode, toPairName } from '@/core/utils/pairs'
import { createChartAnalysis, type ChartAnalysis } from './chartAnalysis'

const DEFAULT_TIMEFRAME = 'D1'

/** The briefings of the analysis page. It has a selection of its own, beside that of the charts. */
export const useTAAnalysisStore = defineStore('taAnalysis', () => {
  // A plain map outside the returned state; nothing can watch it. It has to stand before selected,
  // whose first value already goes through analysisOf and this map.
  const known = new Map<string, ChartAnalysis>()
  // Shallow on purpose: a deep ref would unwrap the refs inside the analysis, and reads such as
  // briefing.data.value below would break.
  const selected = shallowRef(analysisOf(DEFAULT_INSTRUMENT, DEFAULT_TIMEFRAME))

  // Finds or creates the analysis for a key such as "USD_JPY|D1". The same key gives the same
  // object until the session is cleared, which lets callers compare analyses by identity.
  function analysisOf(instrument: string, timeframe: string): ChartAnalysis {
    const key = `${instrument}|${timeframe}`
    const analysis = known.get(key) ?? createChartAnalysis(instrument, timeframe)
    known.set(key, analysis)
    return analysis
  }

  // Undefined until a first reply has been read. A reply may also hold no briefing: then isRead is
  // true while snapshot is null.
  const reply = computed(() => selected.value.briefing.data.value)
  const snapshot = computed(() => reply.value?.briefing ?? null)
  const liveContext = computed(() => selected.value.live.data.value ?? null)

  bindToSession('taAnalysis', {
    clear() {
      // Must come before the next line; otherwise analysisOf would return the old default
      // analysis, with its data, from the map.
      known.clear()
      selected.value = analysisOf(DEFAULT_INSTRUMENT, DEFAULT_TIMEFRAME)
    },
  })

  return {
    selected,
    instrument: computed(() => selected.value.instrument),
    timeframe: computed(() => selected.value.timeframe),
    snapshot,
    isRead: computed(() => reply.value !== undefined),
    loading: computed(() => selected.value.briefing.isLoading.value),
    isWriting: computed(() => selected.value.isWriting.value),
    error: computed(() => selected.value.briefing.error.value),
    lastLoadedAt: computed(() => selected.value.briefing.readAt.value),
    liveContext,
    liveContextReadAt: computed(() => selected.value.live.readAt.value),
    briefingHeadline: computed(
      () =>
        snapshot.value?.headline ||
        `${toPairName(selected.value.instrument)} ${selected.value.timeframe} briefing`,
    ),
    /** As the models see it now; until they have answered, as the briefing put it. */
    regime: computed(
      () =>
        selected.value.forecast.data.value?.detectedRegime || snapshot.value?.market.regime || '',
    ),
    activeSourceLabel: computed(() =>
      reply.value?.isOwn ? 'Manual refresh overlay' : 'Canonical daily briefing',
    ),
    /** What the assistant is told about the chart on show. */
    briefingChatContext: computed(() => {
      // Before the first reply, displayed is undefined, and so are the fields taken from it, while
      // canonical, own and provenance become null.
      const { displayed, canonical = null, own = null, provenance = null } = reply.value ?? {}
      return {
        symbol: selected.value.instrument,
        timeframe: selected.value.timeframe,
        as_of: displayed?.as_of,
        briefing_date: displayed?.briefing_date,
        headline: snapshot.value?.headline || undefined,
        narrative: snapshot.value?.narrative || undefined,
        deterministic_core: displayed?.deterministic_core,
        change_summary: displayed?.change_summary,
        canonical_snapshot: canonical,
        active_user_snapshot: own,
        provenance,
        live_context: liveContext.value?.raw ?? null,
      }
    }),
    // Keeps the timeframe. The pair is converted first because the key uses the instrument as
    // given, and two spellings would make two analyses.
    setPair(pair: string) {
      selected.value = analysisOf(toInstrumentCode(pair), selected.value.timeframe)
    },
    // Keeps the instrument and swaps the timeframe.
    setTimeframe(timeframe: string) {
      selected.value = analysisOf(selected.value.instrument, timeframe)
    },
  }
})
