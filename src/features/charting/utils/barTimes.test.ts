/*
 * Checks that `timeOfBar` and `barAtTime` undo each other, on two weeks of hourly candles without
 * weekends. The cases lie inside the candles, in gaps between them, and before and after them,
 * where the week pattern has to be carried on.
 */
import { describe, expect, it } from 'vitest'
import { barAtTime, timeOfBar } from './barTimes'

const HOUR = 3600
const DAY = 24 * HOUR
/** A Monday. */
const START = Date.UTC(2024, 0, 1) / 1000

/** Hours of two weeks, without their Saturdays and Sundays. */
const hours = Array.from({ length: 14 * 24 }, (_, i) => ({ time: START + i * HOUR })).filter(
  ({ time }) => ![0, 6].includes(new Date(time * 1000).getUTCDay()),
)
/**
 * Ten weekdays of 24 hours make 240 candles, so this is 239.
 */
const last = hours.length - 1

describe('bars and their times', () => {
  it('leave weekends out, also before and after the candles', () => {
    // Five days of 24 hours make 120 bars a week, so bar 120 is the second Monday. Bar -1 is the
    // Friday before at 23:00: one hour back, and two days more for the weekend.
    const cases = [
      { bar: 0, time: START },
      { bar: 120, time: START + 7 * DAY },
      { bar: last + 1, time: START + 14 * DAY },
      { bar: last + 121, time: START + 21 * DAY },
      { bar: -1, time: START - 2 * DAY - HOUR },
      { bar: -121, time: START - 9 * DAY - HOUR },
    ]
    for (const { bar, time } of cases) {
      expect.soft(timeOfBar(hours, bar, HOUR)).toBe(time)
      expect.soft(barAtTime(hours, time, HOUR)).toBe(bar)
    }
  })

  it('lie between two candles where there is none', () => {
    expect(barAtTime(hours, START + 90 * 60, HOUR)).toBe(1.5)
    // Saturday 00:00 is one hour into the 49 between Friday 23:00, bar 119, and Monday 00:00, bar
    // 120, which gives about 119.02.
    const saturday = barAtTime(hours, START + 5 * DAY, HOUR)
    expect(saturday).toBeGreaterThan(119)
    expect(saturday).toBeLessThan(120)
  })

  // Less than a week of candles shows no weekly pattern, so bars outside are one period apart and
  // weekends count.
  it.each([1, 10])('go on evenly from %i candles of less than a week', (count) => {
    const candles = hours.slice(0, count)
    for (const bar of [-30, -1, count, count + 36]) {
      expect(timeOfBar(candles, bar, HOUR)).toBe(START + bar * HOUR)
      expect(barAtTime(candles, START + bar * HOUR, HOUR)).toBe(bar)
    }
  })
})
