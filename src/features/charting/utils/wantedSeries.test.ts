/*
 * Drives a planner and the comparison through pairs of chart states and checks which series are
 * removed, added, restyled or refilled. Each case first draws ema_10 and rsi_14 over one list of
 * candles, then plans the next state with the same planner and compares the two. A last test
 * covers the order of columns and lines and a configuration given twice.
 */
import { describe, expect, it } from 'vitest'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import { compareSeries, createSeriesPlanner, type WantedSeries } from './wantedSeries'

const candlesFrom = (start: number) =>
  Array.from({ length: 60 }, (_, i) => {
    // Prices swing between 0.99 and 1.01, and another start shifts the wave, so two lists of equal
    // length hold different values.
    const close = 1 + Math.sin((start + i) / 5) / 100
    return { time: 60 * i, open: close, high: close, low: close, close, volume: 1 }
  })

const ema: IndicatorConfig = { id: 'ema_10', params: [10] }
const macd: IndicatorConfig = { id: 'macd_12_26_9', params: [12, 26, 9] }
const rsi: IndicatorConfig = { id: 'rsi_14', params: [14] }
const inColor = (config: IndicatorConfig, color: string) => ({ ...config, settings: { color } })
const keysOf = (series: WantedSeries[]) => series.map(({ key }) => key)

describe('the changes from one state of a chart to the next', () => {
  const base = { instrument: 'EUR_USD', candles: candlesFrom(0) }
  const otherPair = { instrument: 'USD_JPY', candles: candlesFrom(7) }
  const stillEmpty = { instrument: 'EUR_USD', candles: [] }

  it.each([
    ['nothing', [ema, rsi], base, {}],
    ['a new order', [rsi, ema], base, {}],
    ['another indicator', [ema, rsi, macd], base, { added: 4 }],
    ['one indicator less', [rsi], base, { removed: ['ema_10'] }],
    ['another colour', [ema, inColor(rsi, '#ff0000')], base, { restyled: ['rsi_14'] }],
    [
      'another period',
      [{ id: 'ema_20', params: [20] }, rsi],
      base,
      { removed: ['ema_10'], added: 1 },
    ],
    ['a pair of other precision', [ema, rsi], otherPair, { restyled: ['ema_10'], refilled: 2 }],
    ['a load that brought nothing', [ema, rsi], stillEmpty, { refilled: 2 }],
  ])('after %s', (_, configs, next, expected) => {
    // One planner serves both states. Points are compared by identity, so the unchanged cases
    // count no refill only because the second call gets the cached lines back.
    const wantedSeries = createSeriesPlanner()
    const drawn = new Map(wantedSeries([ema, rsi], base).map((series) => [series.key, series]))
    const changes = compareSeries(drawn, wantedSeries(configs, next))
    expect({
      removed: changes.removed,
      added: changes.added.length,
      restyled: keysOf(changes.restyled),
      refilled: changes.refilled.length,
    }).toEqual({ removed: [], added: 0, restyled: [], refilled: 0, ...expected })
  })
})

// The planner returns eight series for the two equal configurations; the map by key in
// compareSeries folds them into four.
it('puts columns under lines and draws a configuration that was saved twice once', () => {
  const wanted = createSeriesPlanner()([macd, macd], {
    instrument: 'EUR_USD',
    candles: candlesFrom(0),
  })
  expect(keysOf(compareSeries(new Map(), wanted).added)).toEqual([
    'macd_12_26_9_histogram',
    'macd_12_26_9_macd',
    'macd_12_26_9_signal',
    'macd_12_26_9_zero',
  ])
})
