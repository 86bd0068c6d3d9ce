/*
 * Compares what the catalogue draws with the plain calculations of market-data, and pins the ids
 * and parameters of its configurations. The smaller cases go through drawn, which reduces each
 * line to its key and points. The last case holds the shortcut newestIndicatorLines against the
 * full indicatorLines, over a growing history and at the end of a long one.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import {
  availableIndicators,
  createIndicatorConfig,
  findIndicator,
  indicatorLines,
  newestIndicatorLines,
} from './indicatorCatalogue'
import type { CandleData } from '@/core/types/candles'
import {
  type IndicatorPoint,
  calculateBollinger,
  calculateEMA,
  calculateMACD,
  calculateRSI,
  calculateSMA,
  calculateStochastic,
} from '@/features/market-data/utils/indicatorCalculations'

/**
 * A smooth wave between 95 and 105, one candle a minute, with high and low one off the close so
 * that no candle has an empty range.
 */
const candles = Array.from({ length: 60 }, (_, i) => {
  const close = 100 + 5 * Math.sin(i / 6)
  return { time: 60 * i, open: close, high: close + 1, low: close - 1, close, volume: i }
})

const drawn = (id: string, params?: unknown[]) =>
  indicatorLines({ id, params }, candles).map(({ key, points }) => [key, points])

beforeEach(() => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
})

it('builds the configurations that layouts are saved with', () => {
  // A period is passed just where the entry asks for one; the others show their default
  // parameters.
  const configs = availableIndicators.flatMap(({ items }) =>
    items.map((item) => createIndicatorConfig(item, item.requiresPeriod ? [50] : undefined)),
  )
  // Prefix and parameters are joined by underscores, so the volume, which has no parameters, ends
  // in a bare one.
  expect(configs.map(({ id, name, params }) => [id, name, params])).toEqual([
    ['sma_50', 'SMA (50)', [50]],
    ['ema_50', 'EMA (50)', [50]],
    ['bbands_20_2', 'Bollinger Bands', [20, 2]],
    ['rsi_14', 'RSI', [14]],
    ['macd_12_26_9', 'MACD', [12, 26, 9]],
    ['stoch_14_3_3', 'Stochastic', [14, 3, 3]],
    ['volume_', 'Volume', []],
  ])
  // The way back from id to entry uses the text before the first underscore, so the parameters do
  // not matter.
  expect(configs.map((config) => findIndicator(config)?.name)).toEqual(
    availableIndicators.flatMap(({ items }) => items.map(({ name }) => name)),
  )
})

describe('a configuration draws its own lists and no other', () => {
  it('with one series', () => {
    expect(drawn('ema_20', [20])).toEqual([['ema_20', calculateEMA(candles, 20)]])
    expect(drawn('sma_10', [10])).toEqual([['sma_10', calculateSMA(candles, 10)]])
    expect(drawn('rsi_21', [21])).toEqual([['rsi_21', calculateRSI(candles, 21)]])
    expect(drawn('volume_', [])).toEqual([
      ['volume_', candles.map(({ time, volume }) => ({ time, value: volume }))],
    ])
  })

  it('with several', () => {
    const bands = calculateBollinger(candles, 10, 2.5)
    // With more than one series, the part's name is added to the id to keep the keys apart.
    expect(drawn('bbands_10_2.5', [10, 2.5])).toEqual([
      ['bbands_10_2.5_upper', bands.upper],
      ['bbands_10_2.5_middle', bands.middle],
      ['bbands_10_2.5_lower', bands.lower],
    ])
    const { k, d } = calculateStochastic(candles, 14, 3, 3)
    expect(drawn('stoch_14_3_3', [14, 3, 3])).toEqual([
      ['stoch_14_3_3_k', k],
      ['stoch_14_3_3_d', d],
    ])
  })

  it('with its default parameters where it was saved without', () => {
    const { macd, signal, histogram } = calculateMACD(candles)
    // The numbers in the id are not parsed; without params the definition's defaults apply. The
    // zero line takes its times from the MACD line.
    expect(drawn('macd_12_26_9')).toEqual([
      ['macd_12_26_9_macd', macd],
      ['macd_12_26_9_signal', signal],
      ['macd_12_26_9_histogram', histogram],
      ['macd_12_26_9_zero', macd.map(({ time }) => ({ time, value: 0 }))],
    ])
  })
})

it('draws nothing for parameters or indicators that make no sense', () => {
  // A period of 0, or a text that turns into NaN, fails the check for positive parameters: the
  // line keeps its key but has no points. An unknown prefix gives no line at all.
  expect(drawn('ema_0', [0])).toEqual([['ema_0', []]])
  expect(drawn('sma_x', ['x'])).toEqual([['sma_x', []]])
  expect(drawn('ichimoku_9_26', [9, 26])).toEqual([])
})

it('goes on with every line as if it were calculated at once, from the newest candles alone', () => {
  // An irregular term on top of the slow wave makes neighbouring candles differ, so that a value
  // taken from the wrong candle would show.
  const history = Array.from({ length: 800 }, (_, i) => {
    const close = 1.1 + Math.sin(i / 50) / 50 + Math.cos(i * i) / 1000
    return { time: 60 * i, open: close, high: close + 0.001, low: close - 0.001, close, volume: i }
  })
  // These slots hold no candles. Put before the history, they would surface as undefined if the
  // shortcut reached further back than it needs to.
  const untouched = new Array<CandleData>(4000)
  const configs = availableIndicators.flatMap(({ items }) =>
    items.map((item) => createIndicatorConfig(item, item.requiresPeriod ? [50] : undefined)),
  )
  for (const config of configs) {
    // Asks again after each candle, as a live chart would: step 2 gives the value at candle 2,
    // step 3 those at candles 2 and 3. The map below keeps the later answer for a time.
    const continued = history.map((_, i) =>
      newestIndicatorLines(config, history.slice(0, i + 1), i % 2 ? 2 : 1),
    )
    const newest = newestIndicatorLines(config, [...untouched, ...history], 3)
    for (const [i, { key, points }] of indicatorLines(config, history).entries()) {
      const values = new Map(
        continued.flatMap((lines) => lines[i]!.points).map(({ time, value }) => [time, value]),
      )
      const whole = points.filter(({ value }) => value !== null)
      // Keeps the comparison from passing on a nearly empty list.
      expect(whole.length, key).toBeGreaterThan(700)
      // Six decimals, because an exponential average begun from a later candle approaches the full
      // one without matching it exactly.
      const near = ({ value }: IndicatorPoint) => expect.closeTo(value!, 6) as number
      expect(
        whole.map(({ time }) => values.get(time)),
        key,
      ).toEqual(whole.map(near))
      expect(
        newest[i]!.points.map(({ value }) => value),
        key,
      ).toEqual(points.slice(-3).map(near))
    }
  }
})
