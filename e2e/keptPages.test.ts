import { findBrowser } from '../scripts/findBrowser'
import { expect, test } from './test'

// What users' browsers do, and test browsers are told not to: keep a page that was left.
test.use({
  launchOptions: {
    executablePath: findBrowser(),
    ignoreDefaultArgs: ['--disable-back-forward-cache'],
  },
})

test('a page that the browser kept shows nothing after the sign-in has expired', async ({
  page,
  gateway,
  signUp,
}) => {
  const goBack = () => page.evaluate(() => window.history.back())
  await signUp()
  await page.goto('/trading')
  const positions = page.getByText('Live Positions')
  await expect(positions).toBeVisible()
  await expect.poll(() => gateway.ticks.open).toEqual(['EUR_USD'])

  // Left for another site and shown again, it goes on with its prices.
  await page.goto(gateway.url.replace('127.0.0.1', 'localhost'))
  await expect.poll(() => gateway.ticks.open).toEqual([])
  await goBack()
  await expect(positions).toBeVisible()
  await expect.poll(() => gateway.ticks.open).toEqual(['EUR_USD'])

  const expired = { status: 401, body: { detail: 'Token has expired' } }
  gateway.faults.add({ path: /^\/api\/v1\/(auth\/me|user|brokers)/, ...expired })
  await expect(page).toHaveURL(/\/login$/)
  await goBack()
  await expect(page.getByRole('heading', { name: 'Login' })).toBeVisible()
  await expect(positions).toBeHidden()
  await expect(page).toHaveURL(/\/login$/)
})
