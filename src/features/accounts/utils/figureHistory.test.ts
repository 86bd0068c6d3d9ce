/*
 * Runs the recording of figures against a faked clock and checks the percentage change on
 * hand-made histories.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { changePercent, recordFigure, type HistoryPoint } from './figureHistory'

// Without this, a later test would run on the frozen clock.
afterEach(() => vi.useRealTimers())

it('notes a figure once a minute, newest first, for a day', () => {
  vi.useFakeTimers({ now: 0 })
  const history: HistoryPoint[] = []
  for (let second = 0; second <= 120; second += 20) {
    vi.setSystemTime(second * 1000)
    recordFigure(history, second)
  }
  // Of the seven calls, those at 0, 60 and 120 seconds are a full minute apart and leave a point.
  expect(history.map(({ value }) => value)).toEqual([120, 60, 0])
  // Adds 1997 points to the three above; the 2000 are cut to 1440.
  for (let minute = 3; minute < 2000; minute++) {
    vi.setSystemTime(minute * 60_000)
    recordFigure(history, minute)
  }
  expect(history).toHaveLength(1440)
})

it.each([
  ['nothing before the second point', [1000], 1100, null],
  ['the way from the first point to now', [1010, 1000], 1020, 2],
  ['a smaller debt as a rise', [-90, -100], -50, 50],
  ['nothing from zero', [10, 0], 20, null],
])('tells %s', (_case, values, now, percent) => {
  const history = values.map((value) => ({ time: '', value }))
  expect(changePercent(history, now)).toBe(percent)
})
