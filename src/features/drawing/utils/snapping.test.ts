/*
 * Checks how a point is drawn to the prices of a candle, first for one candle and then for a list
 * of two.
 */
import { describe, expect, it } from 'vitest'
import { findNearestPriceScale, snapPrice, snapToClose, snapToLevel } from './snapping'

const HOUR = 3600
/**
 * The range is 0.001, so high and low attract within 0.0001 and open and close within 0.0002.
 */
const candle = { time: 0, open: 1.0992, high: 1.1, low: 1.099, close: 1.0998, volume: 1 }
const candles = [candle, { ...candle, time: HOUR, close: 1.0994 }]

describe('snapping', () => {
  it.each([
    ['the near high', 1.09991, 1.1],
    ['the near low', 1.09905, 1.099],
    ['the near open', 1.09935, 1.0992],
    ['the near close', 1.09965, 1.0998],
    ['the closest one between them', 1.09955, 1.0998],
    ['the high from above', 1.1003, 1.1],
  ])('ends a drawing at %s', (_, price, level) => {
    expect(findNearestPriceScale(candle, price)).toBe(level)
  })

  // The price equals the close, yet `snapToLevel` gives the open: that lies 0.0002 away, still in
  // reach, and is looked at first.
  it('takes the nearest candle, of whose time a moved line stays free', () => {
    const point = { time: 0.6 * HOUR, price: 1.0994 }
    expect(snapToClose(candles, point)).toEqual({ time: HOUR, price: 1.0994 })
    expect(snapToLevel(candles, point)).toEqual({ time: HOUR, price: 1.0992 })
    expect(snapPrice(candles, point)).toEqual({ time: 0.6 * HOUR, price: 1.0994 })
  })

  // `toBe` demands the very same point object, not an equal copy.
  it('leaves alone what lies right of the newest candle, or where there is none', () => {
    const point = { time: 2 * HOUR, price: 1.2 }
    for (const snap of [snapToClose, snapToLevel, snapPrice]) {
      expect(snap(candles, point)).toBe(point)
      expect(snap([], point)).toBe(point)
    }
  })
})
