/*
 * Keeps one selected candle series current from two sources: candle requests to the gateway and
 * ticks from the live price stream. A selection goes through `selectChart`, which saves the former
 * layout, swaps the series in the cache, reads the new layout and then loads candles. A tick goes
 * into the cache and may set off a small request for the newest candles. Both kinds of request end
 * in `readCandles`, so answers are merged in one place. `status` and `error` describe the
 * selection, while every series also carries its own error and loading flag.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { analysisService } from '@/core/services/api/analysis'
import { marketService } from '@/core/services/api/market'
import type { UnifiedAnalysisReply } from '@/core/services/api/unifiedAnalysis'
import { bindToSession, rememberSession } from '@/core/session'
import { useHealthStore } from '@/core/stores/system/healthStore'
import { createLogger } from '@/core/utils/logger'
import type { InstrumentCode } from '@/core/utils/pairs'
import { failureText } from '@/core/utils/requestError'
import { timeframeSeconds } from '@/core/utils/timeframes'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { MAX_CANDLES, toCandles } from '../utils/candles'
import { chartOnShow, DEFAULT_CHART } from '../utils/chartOnShow'
import { calculateStandardIndicators } from '../utils/standardIndicators'
import {
  addCandles,
  createSeriesCache,
  isFresh,
  isPeriodOver,
  type CandleSeries,
  type KeptSeries,
} from './candleSeries'
import { createChartLayout } from './chartLayout'
import { createLivePrices, type LivePrice } from './livePrices'

export type { CandleSeries } from './candleSeries'

export type MarketStatus = 'disconnected' | 'loading' | 'loaded' | 'idle' | 'error' | 'connected'

export interface FetchOptions {
  /** Loads although the cache could answer. */
  pastCache?: boolean
}

/**
 * Far below the default of `fetchCandles`, so that a switch waits for a small answer.
 */
const CANDLES_AFTER_SWITCH = 200
const NEWEST_CANDLES_EVERY_MS = 5000
/** Ticks bring no volume, so the newest candle is read again now and then. */
const VOLUME_EVERY_MS = 20_000
/**
 * A request that hangs would hold `isReadingNewest` and keep later readings from starting.
 */
const NEWEST_TIMEOUT_MS = 10_000

const log = createLogger('marketStore')
/**
 * Builds a catch handler that logs and throws again, so the caller still gets the rejection. The
 * candle loads differ: they turn a failure into `error` and `status`.
 */
const logAndThrow = (text: string) => (cause: unknown) => {
  log.warning(text, cause)
  throw cause
}

/**
 * The market as the user looks at it. One series is selected; `candles`, the quote and the chart
 * layout are always those of the selection. Every screen changes it through `selectPair`,
 * `selectTimeframe` or `selectChart`. A chart that only illustrates reads its own `seriesOf`.
 */
export const useMarketStore = defineStore('market', () => {
  const auth = useAuthStore()
  const health = useHealthStore()
  const status = shallowRef<MarketStatus>('disconnected')
  const error = shallowRef<string | null>(null)

  // The selection starts with the chart that `show` last handed to `chartOnShow`.
  const { instrument, timeframe } = chartOnShow.read()
  const cache = createSeriesCache(instrument, timeframe)
  const series = computed<CandleSeries>(() => cache.shown.value)
  /** The counts under way. Weak, or no series that the cache lets go would ever be freed. */
  let downloads = new WeakMap<KeptSeries, Set<number>>()
  // One flag for all series: a reading for the former selection also holds back one for the new
  // selection until it settles.
  let isReadingNewest = false
  // Kept with the local time of arrival, which `readCandles` compares with the time of its
  // request.
  let latestPrice: (LivePrice & { receivedAt: number }) | undefined

  const live = createLivePrices({
    instrument: () => series.value.instrument,
    isSignedIn: () => auth.isAuthenticated,
    priced: applyPrice,
    streamOpened: catchUp,
    streamLost: () => health.setWebSocketStatus(false, 'The tick stream is interrupted.'),
    // Leaves 'loading', 'idle' and 'error' alone, since a stale quote says nothing new about
    // those.
    fellStale: () => {
      if (status.value === 'connected' || status.value === 'loaded') status.value = 'disconnected'
    },
  })
  const { clearChartLayout, ...layout } = createChartLayout(() => {
    const { instrument, timeframe } = series.value
    return { userId: auth.user?.id, instrument, timeframe }
  })

  async function selectPair(pair: InstrumentCode): Promise<void> {
    await selectChart(pair, series.value.timeframe)
  }

  async function selectTimeframe(timeframe: string): Promise<void> {
    await selectChart(series.value.instrument, timeframe)
  }

  /** Selects a pair and a timeframe in one step. */
  async function selectChart(pair: InstrumentCode, timeframe: string): Promise<void> {
    // The comparison by identity, here and in `loaded` and `failed`, relies on the cache giving
    // out one object per pair and timeframe.
    const next = cache.seriesOf(pair, timeframe)
    if (next === cache.shown.value) return
    if (!auth.isAuthenticated) {
      const part = next.instrument === series.value.instrument ? 'timeframe' : 'pair'
      log.warning(`User not authenticated, cannot change ${part}`)
      setError('Authentication required to access market data')
      return
    }
    // The layout takes its owner from the current selection. The former chart must therefore be
    // saved before `show` moves the selection, and the new one read after it; otherwise drawings
    // would end up under the wrong chart.
    layout.persistChartLayoutNow()
    show(next)
    layout.hydrateChartLayout(true)
    await fetchCandles(next.instrument, next.timeframe, CANDLES_AFTER_SWITCH)
  }

  function show(next: KeptSeries): void {
    // Compared before `shown` changes, because `series` follows it at once and the two would then
    // be equal.
    const isOtherPair = next.instrument !== series.value.instrument
    cache.shown.value = next
    chartOnShow.keep(next)
    error.value = null
    // Candles from an earlier visit are shown immediately; 'loading' is for a series that has none
    // yet.
    status.value = next.candles.length > 0 ? 'loaded' : 'loading'
    // Another timeframe of the same pair keeps its quote and its stream.
    if (isOtherPair) live.switchInstrument()
  }

  /** Loads candles of any series; those of the selection appear in `candles`. Never fails. */
  async function fetchCandles(
    instrument: InstrumentCode,
    timeframe: string,
    count = MAX_CANDLES,
    { pastCache = false }: FetchOptions = {},
  ): Promise<void> {
    const target = cache.seriesOf(instrument, timeframe)
    // A second call for the same count returns at once and doesn't wait for the first. Another
    // count for the same series starts its own request.
    if (downloads.get(target)?.has(count)) return
    if (!pastCache && isFresh(target, count)) return loaded(target)
    if (!auth.isAuthenticated) {
      log.warning('User not authenticated, cannot fetch candles')
      if (target === cache.shown.value) status.value = 'idle'
      return
    }
    // A series that already has candles stays on screen with its status while it is loaded again.
    if (target === cache.shown.value && target.candles.length === 0) status.value = 'loading'
    // Taken before the wait, so that the catch can tell whether the series or the session changed
    // while the request ran.
    const { loadedAt } = target
    const isSameSession = rememberSession()
    try {
      await download(target, count)
      loaded(target)
    } catch (cause) {
      log.warning(`Failed to fetch ${instrument} ${timeframe} candles:`, cause)
      // Another answer may have filled the series in the meantime.
      if (isSameSession() && target.loadedAt === loadedAt) failed(target, cause)
    }
  }

  async function download(target: KeptSeries, count: number): Promise<void> {
    const running = downloads.get(target) ?? new Set()
    // The set is held in a local variable, so the cleanup below still finds it after `stop` has
    // replaced `downloads`. With 200 and 5000 under way, the end of the first leaves one count in
    // the set and `isLoading` stays true.
    downloads.set(target, running.add(count))
    target.isLoading = true
    try {
      await readCandles(target, count)
    } finally {
      running.delete(count)
      target.isLoading = running.size > 0
    }
  }

  async function readCandles(
    target: KeptSeries,
    count: number,
    options?: { timeout: number },
  ): Promise<void> {
    const askedAt = Date.now()
    const { instrument, timeframe } = target
    const rows = await marketService.getCandles(instrument, timeframe, count, options)
    if (rows.length === 0) log.warning(`No candle data available for ${instrument} ${timeframe}`)
    // The size to restore if the merge shrinks the series. If 5000 were loaded and an answer of
    // 200 leaves fewer, 5000 are requested again. That repeat goes through `download`, so it shows
    // as loading and runs without the short timeout.
    const formerCount = target.loadedCount
    addCandles(target, toCandles(rows), count)
    // The answer doesn't know the prices that came while it was on its way.
    if (latestPrice && latestPrice.receivedAt >= askedAt) cache.addPrice(latestPrice)
    // A short answer that doesn't reach back to the known candles has replaced them.
    if (target.loadedCount < formerCount) await download(target, formerCount)
  }

  // Clears the error of any series, but touches the store's own status only for the selection: the
  // user may have moved on during the request.
  function loaded(target: KeptSeries): void {
    target.error = null
    if (target !== cache.shown.value) return
    error.value = null
    status.value = 'loaded'
  }

  function failed(target: KeptSeries, cause: unknown): void {
    target.error = failureText(cause, 'Failed to fetch chart data.')
    if (target === cache.shown.value) setError(target.error)
  }

  function applyPrice(price: LivePrice): void {
    latestPrice = { ...price, receivedAt: Date.now() }
    cache.addPrice(price)
    // 'loading' is not overwritten, because the running load settles it.
    if (status.value === 'error' || status.value === 'disconnected') status.value = 'connected'
    // A tick beyond the last candle's period allows a request after 5 seconds; within the period,
    // 20 seconds must have passed.
    const isNewCandleDue = isPeriodOver(series.value, price.time)
    void fetchNewestCandles(isNewCandleDue ? NEWEST_CANDLES_EVERY_MS : VOLUME_EVERY_MS)
  }

  /** Prices that came before the stream opened are missing in the last candles. */
  function catchUp(): void {
    health.setWebSocketStatus(true)
    if (status.value !== 'loading') status.value = 'connected'
    void fetchNewestCandles()
  }

  /** At most once in `everyMs`, and one at a time: orders need the connections. */
  async function fetchNewestCandles(everyMs = NEWEST_CANDLES_EVERY_MS): Promise<void> {
    const target = cache.shown.value
    const now = Date.now()
    // A full load counts like a try, so no small request follows right behind it.
    const triedAt = Math.max(target.newestAskedAt, target.loadedAt)
    // Without a last candle there is nothing to continue from; the history has to be loaded first.
    if (!target.lastCandle || isReadingNewest || now - triedAt < everyMs) return
    isReadingNewest = true
    // Set before the request, so a failed try also waits out the interval.
    target.newestAskedAt = now
    // With periods of 300 seconds and a last candle that began 720 seconds ago, 2.4 periods are
    // missed. That rounds up to 3, and 2 more make 5 candles. A local clock that runs behind gives
    // a negative number, which counts as 0 and asks for 2.
    const missed = (now / 1000 - target.lastCandle.time) / timeframeSeconds(target.timeframe)
    const count = Math.min(Math.max(Math.ceil(missed), 0) + 2, MAX_CANDLES)
    try {
      await readCandles(target, count, { timeout: NEWEST_TIMEOUT_MS })
    } catch (cause) {
      log.warning('Failed to fetch the newest candles:', cause)
    } finally {
      isReadingNewest = false
    }
  }

  async function loadAvailableIndicators(): Promise<unknown> {
    return analysisService
      .getAvailableIndicators()
      .catch(logAndThrow('Failed to load available indicators:'))
  }

  /** The gateway's own technical analysis. */
  async function fetchIndicatorPerformance(
    instrument: InstrumentCode,
    timeframe: string,
  ): Promise<UnifiedAnalysisReply> {
    return analysisService
      .getUnifiedAnalysis(instrument, { timeframe })
      .catch(logAndThrow('Failed to fetch indicator performance:'))
  }

  function setStatus(value: MarketStatus): void {
    status.value = value
  }

  // Null or an empty text clears the message but leaves the status as it is.
  function setError(text: string | null): void {
    error.value = text
    if (text) status.value = 'error'
  }

  /** At the start of the application, for whoever is signed in. */
  function initialize(): void {
    if (auth.isAuthenticated) live.startPriceUpdates()
  }

  bindToSession('market', {
    stop() {
      live.stopPriceUpdates()
      // Counts from before the stop no longer block a request for the same series.
      downloads = new WeakMap()
      status.value = 'disconnected'
    },
    clear() {
      clearChartLayout()
      // `show` sets the status to 'loaded' or 'loading', so 'disconnected' has to be set after it.
      show(cache.seriesOf(DEFAULT_CHART.instrument, DEFAULT_CHART.timeframe))
      status.value = 'disconnected'
    },
  })

  return {
    status,
    error,
    series,
    selectedPair: computed(() => series.value.instrument),
    selectedTimeframe: computed(() => series.value.timeframe),
    candles: computed(() => series.value.candles),
    lastCandle: computed(() => series.value.lastCandle),
    seriesOf: (instrument: InstrumentCode, timeframe: string): CandleSeries =>
      cache.seriesOf(instrument, timeframe),
    selectPair,
    selectTimeframe,
    selectChart,
    fetchCandles,
    // The same test by which `fetchCandles` decides to answer from the cache.
    isHistoricalDataCached: (instrument: InstrumentCode, timeframe: string, count: number) =>
      isFresh(cache.seriesOf(instrument, timeframe), count),
    loadAvailableIndicators,
    fetchIndicatorPerformance,
    setStatus,
    setError,
    initialize,
    data: live.data,
    isQuoteStale: live.isQuoteStale,
    lastPriceDirection: live.lastPriceDirection,
    lastUpdate: live.lastUpdate,
    acquirePriceUpdates: live.acquirePriceUpdates,
    releasePriceUpdates: live.releasePriceUpdates,
    startPriceUpdates: live.startPriceUpdates,
    stopPriceUpdates: live.stopPriceUpdates,
    fetchLatestPrice: live.fetchLatestPrice,
    ...layout,
    /** Worked out when somebody reads them, and once per load. */
    calculatedIndicators: computed(() => calculateStandardIndicators(series.value.candles)),
  }
})
