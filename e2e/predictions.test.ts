/*
 * Delays or fails the forecast at the gateway while the pair or the timeframe changes, and checks
 * which prices the cone shows.
 */
import { expect, test } from './test'

const FORECAST = '/api/v1/ml/predictions'

test('a forecast never shows under the name of another pair, and outlasts an outage', async ({
  page,
  signUp,
  gateway,
}) => {
  await signUp()
  // The delay keeps the first forecast on its way while the pair is changed.
  const undo = gateway.faults.add({ path: FORECAST, delayMs: 700 })
  await page.goto('/predictions')
  const cone = page.getByRole('region', { name: 'Prediction Cone' })
  await expect(cone.getByText('Loading the predictions...')).toBeVisible()
  await page.getByLabel('Currency pair').selectOption('USD/JPY')
  // Tells pairs apart by the form of their prices: 151.234 fits here, 1.08500 fits the pattern
  // that must find nothing.
  const target = cone.getByText(/^1[0-9]{2}\.[0-9]{3}$/)
  await expect(target).toHaveCount(2, { timeout: 15_000 })
  await expect(cone.getByText(/^1\.0[0-9]{4}$/)).toHaveCount(0)
  undo()

  gateway.faults.add({ path: FORECAST, status: 503 })
  await page.getByRole('button', { name: '4H' }).click()
  await expect(cone.getByText('Could not load the predictions.')).toBeVisible()
  gateway.faults.clear()
  await cone.getByRole('button', { name: 'Retry' }).click()
  await expect(target).toHaveCount(2)
})
