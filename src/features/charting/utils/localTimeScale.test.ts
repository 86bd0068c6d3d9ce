/*
 * Checks that days begin, and labels read, by the clock of the user's time zone. Each test sets
 * `TZ` before it builds its points, because the scale asks the platform for the offset whenever it
 * converts a time.
 */
import type { UTCTimestamp } from 'lightweight-charts'
import { afterEach, expect, it, vi } from 'vitest'
import { LocalTimeScale } from './localTimeScale'

const HOUR = 3600
const MIDNIGHT_UTC = Date.UTC(2026, 0, 14) / 1000

afterEach(() => vi.unstubAllEnvs())

/** Points from midnight on, `step` apart, with the weights that decide which labels are shown. */
function createPoints(scale: LocalTimeScale, step: number) {
  // 48 points hold two local midnights when hourly; a day apart, all fall on midnight UTC and
  // count as daily candles.
  const points = Array.from({ length: 48 }, (_, i) => {
    const seconds = (MIDNIGHT_UTC + i * step) as UTCTimestamp
    const time = scale.convertHorzItemToInternal(seconds)
    return { time, originalTime: seconds, timeWeight: 0 as never }
  })
  scale.fillWeightsForPoints(points, 0)
  return points
}

it('lets the day begin when it does for the user', () => {
  vi.stubEnv('TZ', 'Asia/Tokyo')
  const points = createPoints(new LocalTimeScale(), HOUR)
  // The first point is left out, having none before it to be weighed against.
  const heaviest = Math.max(...points.slice(1).map(({ timeWeight }) => timeWeight))
  const days = points.flatMap(({ timeWeight }, i) => (i && timeWeight === heaviest ? [i] : []))
  // Tokyo is nine hours ahead, so its midnight is 15:00 UTC: point 15, and point 39 a day later.
  expect(days).toEqual([15, 39])

  const scale = new LocalTimeScale()
  // Copied, since filling the weights writes to the points themselves.
  const grown = points.slice(0, 10).map((point) => ({ ...point }))
  for (const point of points.slice(10)) {
    grown.push({ ...point, timeWeight: 0 as never })
    // Adding one candle at a time must give the same weights as filling the whole list at once.
    scale.fillWeightsForPoints(grown, grown.length - 1)
  }
  expect(grown).toEqual(points)
})

// New York is five hours behind in January, so midnight UTC on the 14th is 19:00 on the 13th, but
// a daily candle keeps its date.
it.each([
  ['an hourly candle by the clock', HOUR, '13', '13 Jan   19:00'],
  ['a daily candle by its date', 24 * HOUR, '14', '14 Jan'],
])('labels %s', (_, step, label, crosshairLabel) => {
  vi.stubEnv('TZ', 'America/New_York')
  const scale = new LocalTimeScale()
  const localization = { locale: 'en-US', dateFormat: 'dd MMM' }
  const options = { timeScale: { timeVisible: true }, localization }
  scale.setOptions(options as Parameters<typeof scale.setOptions>[0])
  const { time, originalTime } = createPoints(scale, step)[0]!
  const day = 50 as never
  expect(
    scale.formatTickmark({ time, originalTime, weight: day, index: 0 as never }, localization),
  ).toBe(label)
  expect(scale.formatHorzItem(time)).toBe(crosshairLabel)
})
