import { shallowReactive, shallowRef } from 'vue'
import type { CandleData, Candles } from '@/core/types/candles'
import { toInstrumentCode, type InstrumentCode } from '@/core/utils/pairs'
import { normalizeTimeframe, timeframeSeconds, type TimeframeCode } from '@/core/utils/timeframes'
import { foldPrice, haveSameHistory, mergeCandles } from '../utils/candles'
import type { LivePrice } from './livePrices'

/** The candles of one instrument and timeframe, and how their loading stands. */
export interface CandleSeries {
  readonly instrument: InstrumentCode
  readonly timeframe: TimeframeCode
  /**
   * Oldest first. A load replaces the list; a live price only exchanges its last entry, and a replay
   * adds one after it, which `lastCandle` announces. So watch `candles` to draw everything and
   * `lastCandle` to update it.
   */
  readonly candles: Candles
  readonly lastCandle: CandleData | null
  readonly isLoading: boolean
  readonly error: string | null
}

/** A series as its keeper sees it. */
export interface KeptSeries extends CandleSeries {
  candles: CandleData[]
  lastCandle: CandleData | null
  isLoading: boolean
  error: string | null
  /** The largest number of candles that was loaded. */
  loadedCount: number
  loadedAt: number
  /** When the newest candles alone were last asked for. */
  newestAskedAt: number
}

const FRESH_MS = 300_000
/** Enough for every timeframe of the pairs at hand, and little enough to stay in memory. */
const SERIES_KEPT = 24

/** Every series that was asked for, found again by instrument and timeframe, and the one on show. */
export function createSeriesCache(instrument: InstrumentCode, timeframe: TimeframeCode) {
  const cache = new Map<string, KeptSeries>()
  const shown = shallowRef(seriesOf(instrument, timeframe))

  function seriesOf(instrument: string, timeframe: string): KeptSeries {
    const code = toInstrumentCode(instrument)
    const frame = normalizeTimeframe(timeframe)
    const key = `${code}_${frame}`
    const series = cache.get(key) ?? createSeries(code, frame)
    // The map's order is the order of use.
    cache.delete(key)
    cache.set(key, series)
    if (cache.size > SERIES_KEPT) forgetOldest()
    return series
  }

  function forgetOldest(): void {
    for (const [key, series] of cache) {
      if (series === shown.value) continue
      cache.delete(key)
      return
    }
  }

  /**
   * Folds a price into the series of its instrument. The one on show takes every price, so that it
   * never stands still; the others take only those of their last candle's period.
   */
  function addPrice({ instrument, price, time }: LivePrice): void {
    for (const series of cache.values()) {
      if (series.instrument !== instrument || !series.lastCandle) continue
      if (series === shown.value || !isPeriodOver(series, time)) {
        replaceLast(series, foldPrice(series.lastCandle, price))
      }
    }
  }

  return { shown, seriesOf, addPrice }
}

function createSeries(instrument: InstrumentCode, timeframe: TimeframeCode): KeptSeries {
  return shallowReactive({
    instrument,
    timeframe,
    candles: [],
    lastCandle: null,
    isLoading: false,
    error: null,
    loadedCount: 0,
    loadedAt: 0,
    newestAskedAt: 0,
  })
}

export function isFresh(series: KeptSeries, count: number): boolean {
  return series.loadedCount >= count && Date.now() - series.loadedAt < FRESH_MS
}

/** Whether a price of `time` belongs to a candle that the series doesn't have yet. */
export function isPeriodOver({ lastCandle, timeframe }: CandleSeries, time: number): boolean {
  return lastCandle !== null && time >= lastCandle.time + timeframeSeconds(timeframe)
}

/** Takes in an answer to a request for `count` candles. */
export function addCandles(series: KeptSeries, answer: CandleData[], count: number): void {
  const candles = mergeCandles(series.candles, answer)
  const standsAlone = candles === answer
  series.loadedCount = standsAlone ? count : Math.max(series.loadedCount, count)
  series.loadedAt = Date.now()
  // At once with the candles: nobody may see a failure beside the answer that ended it.
  series.error = null
  if (haveSameHistory(series.candles, candles)) {
    const last = candles.at(-1)
    if (last) replaceLast(series, last)
  } else {
    series.candles = candles
    series.lastCandle = candles.at(-1) ?? null
  }
}

/** In place: a price must cost the same however long the series is. */
function replaceLast(series: KeptSeries, candle: CandleData): void {
  series.candles[series.candles.length - 1] = candle
  series.lastCandle = candle
}
