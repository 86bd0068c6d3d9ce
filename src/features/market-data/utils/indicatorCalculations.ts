import type { CandleData, Candles } from '@/core/types/candles'
import type { ChartTime } from '@/core/utils/chartTime'
import { createLogger } from '@/core/utils/logger'

/** The value of an indicator at one candle; null where it has none. */
export interface IndicatorPoint {
  time: ChartTime
  value: number | null
}

export interface BollingerBands {
  upper: IndicatorPoint[]
  middle: IndicatorPoint[]
  lower: IndicatorPoint[]
}

export interface MacdLists {
  macd: IndicatorPoint[]
  signal: IndicatorPoint[]
  histogram: IndicatorPoint[]
}

export interface StochasticLists {
  k: IndicatorPoint[]
  d: IndicatorPoint[]
}

export function calculateSMA(candles: Candles, period: number): IndicatorPoint[] {
  return toPoints(candles, movingMeans(closesOf(candles), period))
}

/** Starts at the first close, unlike the averages inside MACD, which start at a mean. */
export function calculateEMA(candles: Candles, period: number): IndicatorPoint[] {
  const weight = 2 / (period + 1)
  let average = candles[0]?.close ?? NaN
  const averages = candles.map(({ close }, i) => {
    average += (close - average) * weight
    return i < period ? NaN : average
  })
  return toPoints(candles, averages)
}

export function calculateBollinger(
  candles: Candles,
  period: number,
  stdDev: number,
): BollingerBands {
  const closes = closesOf(candles)
  const middle = movingMeans(closes, period)
  const widths = middle.map(
    (average, i) => stdDev * deviation(closes.slice(Math.max(0, i - period + 1), i + 1), average),
  )
  const band = (side: 1 | -1) =>
    toPoints(
      candles,
      middle.map((average, i) => average + side * widths[i]!),
    )
  return { upper: band(1), middle: toPoints(candles, middle), lower: band(-1) }
}

/** With Wilder's smoothing. */
export function calculateRSI(candles: Candles, period: number): IndicatorPoint[] {
  if (candles.length <= period) return []
  let previousClose = candles[0]!.close
  let averageGain = 0
  let averageLoss = 0
  const strengths = candles.map(({ close }, i) => {
    const gain = Math.max(close - previousClose, 0)
    const loss = Math.max(previousClose - close, 0)
    previousClose = close
    if (i <= period) {
      averageGain += gain / period
      averageLoss += loss / period
    } else {
      averageGain = (averageGain * (period - 1) + gain) / period
      averageLoss = (averageLoss * (period - 1) + loss) / period
    }
    return i < period ? NaN : relativeStrength(averageGain, averageLoss)
  })
  return toPoints(candles, strengths)
}

function relativeStrength(averageGain: number, averageLoss: number): number {
  if (averageLoss === 0) return averageGain === 0 ? 50 : 100
  return 100 - 100 / (1 + averageGain / averageLoss)
}

/** The lists begin where the MACD and its signal do, not at the first candle. */
export function calculateMACD(
  candles: Candles,
  fastPeriod = 12,
  slowPeriod = 26,
  signalPeriod = 9,
): MacdLists {
  const log = createLogger('MACD.Calculation', { tags: ['indicators', 'macd'] })
  log.logIndicatorState('MACD', {
    action: 'Starting calculation',
    params: { dataLength: candles.length, fastPeriod, slowPeriod, signalPeriod },
    sample: { firstCandle: candles[0], lastCandle: candles.at(-1) },
  })
  const { fastEMA, slowEMA, macd, signal, histogram } = deriveMACD(
    candles,
    fastPeriod,
    slowPeriod,
    signalPeriod,
  )
  log.logIndicatorState('MACD', {
    action: 'EMAs calculated',
    fastEMA: { length: fastEMA.length, sample: fastEMA.slice(0, 3) },
    slowEMA: { length: slowEMA.length, sample: slowEMA.slice(0, 3) },
  })
  log.logIndicatorState('MACD', { action: 'MACD line calculated', macd: digest(macd) })
  log.logIndicatorState('MACD', { action: 'Signal line calculated', signal: digest(signal) })
  log.logIndicatorState('MACD', { action: 'Histogram calculated', histogram: digest(histogram) })
  return { macd, signal, histogram }
}

/** MACD without a word in the log, for what runs at every price. */
export function deriveMACD(
  candles: Candles,
  fastPeriod: number,
  slowPeriod: number,
  signalPeriod: number,
) {
  const closes = candles.map(candleToIndicatorPoint)
  const fastEMA = calculateEMAForIndicator(closes, fastPeriod)
  const slowEMA = calculateEMAForIndicator(closes, slowPeriod)
  const macd = subtract(fastEMA, slowEMA)
  const signal = calculateEMAForIndicator(macd, signalPeriod)
  const histogram: IndicatorPoint[] = [
    ...macd.slice(0, signalPeriod - 1).map(({ time }) => ({ time, value: null })),
    ...subtract(macd, signal),
  ]
  return { fastEMA, slowEMA, macd, signal, histogram }
}

type ValuePoint = IndicatorPoint & { value: number }

function candleToIndicatorPoint({ time, close }: CandleData): ValuePoint {
  return { time, value: close }
}

/** Starts at the last of the first `period` points, with their mean. */
function calculateEMAForIndicator(points: readonly ValuePoint[], period: number): ValuePoint[] {
  if (points.length < period) return []
  const weight = 2 / (period + 1)
  let average = points.slice(0, period).reduce((sum, { value }) => sum + value, 0) / period
  return points.slice(period - 1).map(({ time, value }, i) => {
    if (i > 0) average += (value - average) * weight
    return { time, value: average }
  })
}

/** Two lists that end at the same candle, from the candle where both have begun. */
function subtract(minuend: readonly ValuePoint[], subtrahend: readonly ValuePoint[]): ValuePoint[] {
  const length = Math.min(minuend.length, subtrahend.length)
  const others = subtrahend.slice(subtrahend.length - length)
  return minuend
    .slice(minuend.length - length)
    .map(({ time, value }, i) => ({ time, value: value - others[i]!.value }))
}

function digest(points: readonly IndicatorPoint[]) {
  return {
    length: points.length,
    sample: points.slice(0, 3),
    nullCount: points.filter(({ value }) => value === null).length,
  }
}

/**
 * %K is smoothed over `signalPeriod` values, %D is its mean over `smoothPeriod`. Where the prices of
 * a whole window are equal there is no value.
 */
export function calculateStochastic(
  candles: Candles,
  period: number,
  signalPeriod: number,
  smoothPeriod: number,
): StochasticLists {
  const highs = candles.map(({ high, close }) => high || close)
  const lows = candles.map(({ low, close }) => low || close)
  const places = candles.map(({ close }, i) => {
    if (i < period - 1) return NaN
    let highest = highs[i]!
    let lowest = lows[i]!
    for (let j = i - period + 1; j < i; j++) {
      highest = Math.max(highest, highs[j]!)
      lowest = Math.min(lowest, lows[j]!)
    }
    return highest > lowest ? ((close - lowest) / (highest - lowest)) * 100 : NaN
  })
  const k = movingMeans(places, signalPeriod)
  return { k: toPoints(candles, k), d: toPoints(candles, movingMeans(k, smoothPeriod)) }
}

function closesOf(candles: Candles): number[] {
  return candles.map(({ close }) => close)
}

/** NaN stands for "no value" while the values are being worked out. */
function toPoints(candles: Candles, values: readonly number[]): IndicatorPoint[] {
  return candles.map(({ time }, i) => {
    const value = values[i]!
    return new Point(time, Number.isNaN(value) ? null : value)
  })
}

/**
 * Whole lists of points live long. From then on V8 would put every `{ time, value }` of the same line
 * of code into old memory, also those of a single price, which slows down whatever is kept there.
 */
class Point implements IndicatorPoint {
  constructor(
    readonly time: ChartTime,
    readonly value: number | null,
  ) {}
}

/** NaN until the first `period` values are there, and over every window that holds a NaN. */
function movingMeans(values: readonly number[], period: number): number[] {
  const means = new Array<number>(values.length).fill(NaN)
  for (let end = period; end <= values.length; end++) {
    let sum = 0
    for (let i = end - period; i < end; i++) sum += values[i]!
    means[end - 1] = sum / period
  }
  return means
}

/** The population deviation: it divides by the number of values, not by one less. */
function deviation(values: readonly number[], average: number): number {
  const squares = values.reduce((sum, value) => sum + (value - average) ** 2, 0)
  return Math.sqrt(squares / values.length)
}
