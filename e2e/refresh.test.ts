import { expect, test } from './test'

const HEALTH = /^\/api\/v1\/(system|market|dashboard)\/health$/

test('the health dot turns when the gateway fails, and back when it recovers', async ({
  page,
  gateway,
  signUp,
}) => {
  await page.clock.install()
  await signUp()
  const dot = page.getByRole('button', { name: 'System health' })
  await dot.hover()
  await expect(page.getByText('Backend: Connected')).toBeVisible()
  const goodDays = await dot.getAttribute('aria-label')

  gateway.faults.add({ path: HEALTH, status: 503 })
  await page.clock.runFor(30_000)
  await expect(page.getByText('Backend: Disconnected')).toBeVisible()
  await expect(dot).not.toHaveAccessibleName(goodDays!)

  gateway.faults.clear()
  await page.clock.runFor(30_000)
  await expect(page.getByText('Backend: Connected')).toBeVisible()
  await expect(dot).toHaveAccessibleName(goodDays!)
})
