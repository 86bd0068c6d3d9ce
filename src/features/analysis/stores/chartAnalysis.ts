import { readonly, shallowRef } from 'vue'
import { analysisService } from '@/core/services/api/analysis'
import { predictionService } from '@/core/services/api/predictions'
import type { InstrumentCode } from '@/core/utils/pairs'
import { createReading } from '@/core/utils/reading'
import { needsWriting, readBriefingReply, readLiveContext } from '../utils/chartBriefing'

/** The AI writes while the request waits. */
const WRITING_TIMEOUT_MS = 120_000
const MAX_LEVELS = 8
const FRESH_MS = 300_000

/**
 * What is known of one pair and timeframe. An answer lands here whatever the user looks at by then:
 * a briefing that was written while he was away is there when he comes back.
 */
export function createChartAnalysis(instrument: InstrumentCode, timeframe: string) {
  const options = { timeframe, candles_required: timeframe === 'D1' ? 240 : 200 }
  const requestStored = () => analysisService.getChartBriefing(instrument, options)
  const requestNew = () =>
    analysisService.refreshChartBriefing(instrument, { ...options, max_levels: MAX_LEVELS })

  let request = requestStored
  const briefing = createReading({
    read: async () => readBriefingReply(await request()),
    fallback: 'The chart briefing could not be read.',
    timeoutMs: WRITING_TIMEOUT_MS,
  })
  const live = createReading({
    read: async () => readLiveContext(await analysisService.getMarketContext(instrument, options)),
    fallback: 'The market context could not be read.',
  })
  const forecast = createReading({
    read: () =>
      predictionService.getPrediction({
        symbol: instrument,
        timeframe,
        horizon: 24,
        currentPrice: live.data.value?.price,
      }),
    fallback: 'The forecast could not be read.',
  })
  const isWriting = shallowRef(false)

  /** The models' view of the market follows behind; the prices don't wait for it. */
  async function refreshLive(): Promise<boolean> {
    const isRead = await live.refresh()
    if (isRead) void forecast.refresh()
    return isRead
  }

  function isFresh(): boolean {
    const { data, error, readAt } = briefing
    return !!data.value?.briefing && !error.value && Date.now() - readAt.value! < FRESH_MS
  }

  /** Has the AI write a new briefing. Resolves with whether there is one. */
  async function write(): Promise<boolean> {
    if (isWriting.value) return briefing.refresh()
    isWriting.value = true
    request = requestNew
    const written = briefing.refreshAnew()
    // Whoever tries again after a failure reads what is stored; writing costs the gateway minutes.
    request = requestStored
    const isWritten = await written
    isWriting.value = false
    return isWritten
  }

  return {
    instrument,
    timeframe,
    briefing,
    live,
    refreshLive,
    forecast,
    isWriting: readonly(isWriting),
    isFresh,
    write,
    needsWriting() {
      const known = briefing.data.value?.briefing
      return !!known && needsWriting(known, timeframe, Date.now())
    },
  }
}

export type ChartAnalysis = ReturnType<typeof createChartAnalysis>
