import { expect, it, vi } from 'vitest'
import { calculateStandardIndicators } from './standardIndicators'

it('gives each candle a point of each indicator, empty until there is a value', () => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  const candles = Array.from({ length: 34 }, (_, i) => {
    const price = 1 + i / 1000
    return { time: i * 60, open: price, high: price, low: price, close: price, volume: 0 }
  })
  const lists = Object.entries(calculateStandardIndicators(candles))
  const firstValues = lists.map(([name, points]) => {
    expect(points.map(({ time }) => time)).toEqual(candles.map(({ time }) => time))
    return [name, points.findIndex(({ value }) => value !== null)]
  })
  expect(Object.fromEntries(firstValues)).toEqual({
    sma_20: 19,
    sma_50: -1,
    sma_200: -1,
    ema_12: 12,
    ema_26: 26,
    rsi_14: 14,
    macd: 25,
    macd_signal: 33,
    macd_histogram: 33,
    bb_upper: 19,
    bb_middle: 19,
    bb_lower: 19,
  })
})
