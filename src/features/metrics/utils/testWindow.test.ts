import { expect, it } from 'vitest'
import { calculateDefaultDateRange } from './testWindow'

const BARS = { M5: 288, H1: 24, H4: 6, D1: 1, W: 0.2 }
const TODAY = new Date(2026, 2, 31, 23, 30)

it.each([
  ['H1', undefined, 14],
  ['M5', undefined, 7],
  ['M1', undefined, 30],
  ['H1', 14, 31],
  ['H1', '200', 180],
  ['D1', 200, 450],
  ['H4', 500, 189],
  ['D1', 500, 730],
  ['W', 50, 563],
])('gives a test on %s with a period of %s a window of %i days', (timeframe, period, days) => {
  const indicators = period ? [{ name: 'sma', parameters: { period } }] : []
  const window = calculateDefaultDateRange(timeframe, { parameters: { indicators } }, BARS, TODAY)
  expect(window).toMatchObject({ daysBack: days, endDate: '2026-03-31' })
})
