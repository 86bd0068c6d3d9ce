/*
 * Checks how raw forecasts are accepted and how conePoints() turns them into changes and widths,
 * with the numbers worked out by hand.
 */
import { expect, test } from 'vitest'
import { formatPrediction } from '@/core/services/api/predictions'
import { conePoints, DEFAULT_SCENARIO } from './predictionCone'

const forecast = (price_change_percent: number) => formatPrediction({ price_change_percent })

test('takes a failure that comes with status 200 for no forecast', () => {
  expect(() => formatPrediction({ status: 'error', symbol: 'EUR_USD' })).toThrow()
  expect(formatPrediction({ status: 'success', direction: 'UP' }).isBullish).toBe(true)
})

// A missing 4h value comes from the day's: 1 * sqrt(4 / 24) = 0.4082. A reversal multiplies by
// -1.15, so 0.2 becomes -0.23 and 0.5 becomes -0.575.
test.each([
  ['every horizon', { '4h': forecast(0.2), '24h': forecast(0.5) }, 'current', [0.2, 0.5]],
  ['one that is missing', { '24h': forecast(1) }, 'current', [0.4082, 1]],
  ['a reversal', { '4h': forecast(0.2), '24h': forecast(0.5) }, 'reversal', [-0.23, -0.575]],
  ['no forecast at all', {}, 'current', [0, 0]],
] as const)('draws %s', (_, predictions, trend, changes) => {
  const points = conePoints(predictions, { ...DEFAULT_SCENARIO, trend })
  expect(points[2]!.change).toBeCloseTo(changes[0], 4)
  expect(points[4]!.change).toBeCloseTo(changes[1], 4)
  // The default volatility of 30 gives 5 + 0.3 * 45 = 18.5 at the first horizon, growing by a
  // third of that per step to 37. Forecasts play no part in it.
  expect(points.map(({ spread }) => Math.round(spread * 10) / 10)).toEqual([
    0, 18.5, 24.7, 30.8, 37,
  ])
})
