/*
 * Checks the indicator functions against figures worked out by another route: sums unrolled from
 * the recursion, small windows done by hand and one table of RSI values. Closes become candles
 * through `toCandles`, and the results are compared as plain values in which null marks a gap.
 * Averages, bands, RSI and stochastic are expected to give a point for each candle once they give
 * any, while the MACD lists begin late, so their times and lengths are checked as well.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { CandleData } from '@/core/types/candles'
import {
  calculateBollinger,
  calculateEMA,
  calculateMACD,
  calculateRSI,
  calculateSMA,
  calculateStochastic,
  type IndicatorPoint,
} from './indicatorCalculations'

// The spy keeps the log quiet and also records it. The test that counts log lines holds only while
// the spy carries no calls from earlier tests.
beforeEach(() => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
})

/**
 * High and low lie at unequal distances from the close, so mixing them up changes the stochastic
 * results. A close of 10 gives 10.5 and 9.75, and the candle at index i has the time 60 * i.
 */
const toCandles = (closes: number[]): CandleData[] =>
  closes.map((close, i) => ({
    time: 60 * i,
    open: close,
    high: close + 0.5,
    low: close - 0.25,
    close,
    volume: 1,
  }))

const valuesOf = (points: IndicatorPoint[]) => points.map(({ value }) => value)
const nulls = (count: number) => Array<null>(count).fill(null)
/**
 * A null passes through `&&` untouched, because it has no `toFixed`.
 */
const rounded = (points: IndicatorPoint[]) =>
  valuesOf(points).map((value) => value && Number(value.toFixed(2)))

/**
 * Uneven but repeatable closes that move both ways. Eighty of them reach well past index 33, where
 * the MACD signal begins.
 */
const wavy = Array.from({ length: 80 }, (_, i) => 100 + 5 * Math.sin(i / 6) + Math.cos(i * i))
const rising = Array.from({ length: 30 }, (_, i) => 1.1 + i * 0.0001)
const flat = Array<number>(30).fill(1.1)

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length

/** The weighted sum that a recursive average unrolls to. */
function weightedAverage(first: number, later: number[], period: number): number {
  // Each step of the recursion scales everything before it by `1 - weight`, so a value counts less
  // for every one that follows it. With period 3 the weight is 0.5: first 1 and later [2, 4] give
  // 0.25 + 0.5 + 2 = 2.75, the same as stepping from 1 to 1.5 to 2.75.
  const weight = 2 / (period + 1)
  return later.reduce(
    (sum, value, i) => sum + value * weight * (1 - weight) ** (later.length - 1 - i),
    first * (1 - weight) ** later.length,
  )
}

describe('moving averages', () => {
  it('average the last closes, the current one included', () => {
    const points = calculateSMA(toCandles([1, 2, 3, 4, 6]), 3)
    expect(points.map(({ time }) => time)).toEqual([0, 60, 120, 180, 240])
    // The last window is (3 + 4 + 6) / 3. A period of 3 leaves two gaps, as the third close
    // completes the first window.
    expect(valuesOf(points)).toEqual([null, null, 2, 3, 13 / 3])
  })

  it('weigh recent closes more, from the first close on', () => {
    const values = valuesOf(calculateEMA(toCandles(wavy), 12))
    // The average runs from index 0 but is hidden for a full period, which is one gap more than a
    // simple average has.
    expect(values.slice(0, 12)).toEqual(nulls(12))
    for (const i of [12, 13, 40, 79]) {
      expect(values[i]).toBeCloseTo(weightedAverage(wavy[0]!, wavy.slice(1, i + 1), 12), 10)
    }
  })
})

it('Bollinger bands lie deviations of the whole window around the average', () => {
  // The mean is 40 / 8 = 5 and the squared distances add up to 32, so the deviation is the root of
  // 32 / 8, which is 2. Two deviations put the bands at 9 and 1; dividing by 7 would miss both.
  const bands = calculateBollinger(toCandles([2, 4, 4, 4, 5, 5, 7, 9]), 8, 2)
  expect(valuesOf(bands.upper)).toEqual([...nulls(7), 9])
  expect(valuesOf(bands.middle)).toEqual([...nulls(7), 5])
  expect(valuesOf(bands.lower)).toEqual([...nulls(7), 1])
})

describe('RSI', () => {
  it('agrees with a published table', () => {
    const closes = [
      44.3389, 44.0902, 44.1497, 43.6124, 44.3278, 44.8264, 45.0955, 45.4245, 45.8433, 46.0826,
      45.8931, 46.0328, 45.614, 46.282, 46.282, 46.0028, 46.0328, 46.4116, 46.2222, 45.6439,
      46.2122, 46.2521, 45.7137, 46.4515, 45.7835, 45.3548, 44.0288, 44.1783, 44.2181, 44.5672,
      43.4205, 42.6628, 43.1314,
    ]
    // Fourteen changes need fifteen closes, so the first value stands at index 14 and 33 closes
    // leave 19 values.
    expect(rounded(calculateRSI(toCandles(closes), 14))).toEqual([
      ...nulls(14),
      ...[70.53, 66.32, 66.55, 69.41, 66.36, 57.97, 62.93, 63.26, 56.06, 62.38],
      ...[54.71, 50.42, 39.99, 41.46, 41.87, 45.46, 37.3, 33.08, 37.77],
    ])
  })

  // Two of these cases have an average loss of zero, where the usual quotient cannot be formed and
  // the function picks 100 or 50 itself.
  it.each([
    ['100 when nothing fell', rising, 100],
    ['50 when nothing moved', flat, 50],
    ['0 when nothing rose', rising.toReversed(), 0],
  ])('is %s', (_, closes, value) => {
    expect(valuesOf(calculateRSI(toCandles(closes), 14))).toEqual([
      ...nulls(14),
      ...Array<number>(16).fill(value),
    ])
  })
})

describe('MACD', () => {
  it('is the distance of two averages that start at a mean, beside its own average', () => {
    const average = (values: number[], period: number) =>
      weightedAverage(mean(values.slice(0, period)), values.slice(period), period)
    // Works out the MACD at one candle from scratch. Below index 25 the slow average lacks its 26
    // closes, so those results mean nothing, and `slice(25)` drops them before the signal is
    // averaged.
    const lineAt = (i: number) =>
      average(wavy.slice(0, i + 1), 12) - average(wavy.slice(0, i + 1), 26)

    const { macd, signal, histogram } = calculateMACD(toCandles(wavy))
    const last = { macd: lineAt(79), signal: average(wavy.map((_, i) => lineAt(i)).slice(25), 9) }

    expect(macd[0]).toEqual({ time: 25 * 60, value: expect.closeTo(lineAt(25), 10) as number })
    expect(macd.at(-1)!.value).toBeCloseTo(last.macd, 10)
    // The signal needs nine MACD points, and the first is at index 25, so it starts at 25 + 8 =
    // 33.
    expect(signal[0]!.time).toBe(33 * 60)
    expect(signal.at(-1)!.value).toBeCloseTo(last.signal, 10)
    expect(histogram).toHaveLength(macd.length)
    expect(histogram.at(-1)!.value).toBeCloseTo(last.macd - last.signal, 10)
  })

  // With 34 candles there are 34 - 26 + 1 = 9 points, just enough for one signal value. The
  // histogram is as long as the MACD and holds null at the other eight.
  it.each([
    [25, 0, 0, 0],
    [26, 1, 0, 1],
    [34, 9, 1, 8],
  ])('over %i candles has %i points, %i of the signal', (candles, points, signals, gaps) => {
    const lists = calculateMACD(toCandles(wavy.slice(0, candles)))
    expect(lists.macd).toHaveLength(points)
    expect(lists.signal).toHaveLength(signals)
    expect(valuesOf(lists.histogram).filter((value) => value === null)).toHaveLength(gaps)
    expect(lists.histogram).toHaveLength(points)
  })

  it('logs samples, never its lists', () => {
    // With 5000 candles a list written out whole would go far beyond the limit on a line's length.
    calculateMACD(toCandles(Array<number>(5000).fill(1.1)))
    const lines = vi.mocked(console.info).mock.calls.map(([line]) => String(line))
    expect(lines).toHaveLength(5)
    expect(Math.max(...lines.map(({ length }) => length))).toBeLessThan(1000)
  })
})

describe('stochastic', () => {
  it('places the close in the range of the window', () => {
    // The %K is left unsmoothed here and %D is a mean of two. The lows of the three windows are
    // 9.75, 10.75 and 10.75.
    const { k, d } = calculateStochastic(toCandles([10, 11, 12, 11, 13]), 3, 1, 2)
    // The first window runs from 9.75 to 12.5, the next ones to 12.5 and 13.5.
    const [first, second, third] = [2.25 / 2.75, 0.25 / 1.75, 2.25 / 2.75].map((part) => part * 100)
    expect(valuesOf(k)).toEqual([null, null, first, second, third])
    expect(valuesOf(d)).toEqual([...nulls(3), mean([first!, second!]), mean([second!, third!])])
  })

  it('smooths both of its lines', () => {
    const candles = toCandles([10, 11, 12, 11, 13])
    // Skips the two gaps of the unsmoothed %K. Smoothing over two values costs one more gap in
    // each line, so %K starts at index 3 and %D at index 4.
    const [, , ...plain] = valuesOf(calculateStochastic(candles, 3, 1, 1).k) as number[]
    const { k, d } = calculateStochastic(candles, 3, 2, 2)
    const smooth = [mean(plain.slice(0, 2)), mean(plain.slice(1))]
    expect(valuesOf(k)).toEqual([...nulls(3), ...smooth])
    expect(valuesOf(d)).toEqual([...nulls(4), mean(smooth)])
  })

  it('has no value where the window has no range', () => {
    // `toCandles` spreads high and low around the close, so both are set to one price to leave the
    // window without a range.
    const still = toCandles(flat).map((candle) => ({ ...candle, high: 1.1, low: 1.1 }))
    const { k, d } = calculateStochastic(still, 14, 3, 3)
    expect(valuesOf(k)).toEqual(nulls(30))
    expect(valuesOf(d)).toEqual(nulls(30))
  })

  it('takes the close where a candle lacks its high and low', () => {
    // Zero and NaN are both falsy, so each falls back to the close. The window then runs from 10
    // to 12 and the close of 11 lies at 50.
    const bare = toCandles([10, 12, 11]).map((candle) => ({ ...candle, high: 0, low: NaN }))
    expect(valuesOf(calculateStochastic(bare, 3, 1, 3).k)).toEqual([null, null, 50])
  })
})

it('too few candles give gaps or nothing, never an error', () => {
  const few = toCandles([1, 2, 3])
  expect(valuesOf(calculateSMA(few, 20))).toEqual(nulls(3))
  expect(valuesOf(calculateEMA(few, 3))).toEqual(nulls(3))
  // RSI needs one candle more than its period and returns an empty list otherwise, where the
  // moving averages keep a null for each candle.
  expect(calculateRSI(few, 3)).toEqual([])
  expect(calculateEMA([], 12)).toEqual([])
  expect(calculateBollinger([], 20, 2)).toEqual({ upper: [], middle: [], lower: [] })
  expect(calculateMACD([])).toEqual({ macd: [], signal: [], histogram: [] })
  expect(calculateStochastic([], 14, 3, 3)).toEqual({ k: [], d: [] })
})
