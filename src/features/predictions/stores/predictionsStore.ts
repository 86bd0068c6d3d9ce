/*
 * Keeps the multi-horizon forecast for one pair and timeframe. setContext() writes the pair, price
 * and timeframe, and the reading takes all three at the moment it asks. A new pair or timeframe
 * triggers a fresh reading while polling is active. The cone and the regime views share one poller
 * and one reading, so both show the same forecast.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef, watch } from 'vue'
import { predictionService } from '@/core/services/api/predictions'
import { bindToSession } from '@/core/session'
import { DEFAULT_INSTRUMENT, type InstrumentCode } from '@/core/utils/pairs'
import { Poller } from '@/core/utils/poller'
import { createReading } from '@/core/utils/reading'

const PREDICTION_POLL_INTERVAL_MS = 300_000
/** Four forecasts, one after another. */
const TIMEOUT_MS = 120_000

/** What the models expect of one pair and timeframe. A forecast for another one counts as none. */
export const usePredictionsStore = defineStore('predictions', () => {
  const symbol = shallowRef<InstrumentCode>(DEFAULT_INSTRUMENT)
  const timeframe = shallowRef('H1')
  const currentPrice = shallowRef<number | null>(null)
  // The price is left out on purpose: a new price alone neither changes the subject nor starts a
  // reading, it just goes along with the next one.
  const subject = computed(() => `${symbol.value} ${timeframe.value}`)

  const reading = createReading({
    read: () =>
      predictionService.getMultiHorizonPredictions({
        symbol: symbol.value,
        timeframe: timeframe.value,
        currentPrice: currentPrice.value,
      }),
    fallback: 'Failed to fetch predictions',
    subject: () => subject.value,
    timeoutMs: TIMEOUT_MS,
  })
  const multiHorizonPredictions = computed(() => reading.data.value ?? {})

  const polling = new Poller({
    name: 'Predictions',
    intervalMs: PREDICTION_POLL_INTERVAL_MS,
    poll: () => reading.refresh(),
  })

  // Watchers run after the synchronous writes of setContext(), so changing pair and timeframe
  // together asks once, not twice. With polling inactive nothing is asked.
  watch(subject, () => {
    if (polling.isActive) void reading.refresh()
  })

  /** A price belongs to its pair: null while it isn't known. */
  function setContext(pair: InstrumentCode, price: number | null, period: string): void {
    symbol.value = pair
    currentPrice.value = price
    timeframe.value = period
  }

  bindToSession('predictions', { stop: () => polling.stop(), clear: () => reading.reset() })

  const acquire = (intervalMs?: number) => polling.acquire(intervalMs)
  const release = () => polling.release()

  return {
    symbol,
    timeframe,
    currentPrice,
    multiHorizonPredictions,
    prediction24h: computed(() => multiHorizonPredictions.value['24h'] ?? null),
    lastUpdated: reading.readAt,
    loading: reading.isLoading,
    error: reading.error,
    setContext,
    refresh: () => reading.refresh(),
    acquireConePolling: acquire,
    releaseConePolling: release,
    acquireRegimePolling: acquire,
    releaseRegimePolling: release,
  }
})
