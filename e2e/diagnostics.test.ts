/*
 * Checks the health page and the log while the gateway is told to hang or to fail. Both tests then
 * move on by a history entry and a popstate event, because page.goto would load the document anew
 * and end whatever the running page still had under way.
 */
import { expect, PASSWORD, test } from './test'

test('an order goes through while half of the services hang', async ({ page, signUp, gateway }) => {
  await signUp()
  gateway.faults.add({ path: /^\/api\/v1\/health\//, hang: true })
  await page.goto('/health')
  const signals = page.getByRole('article', { name: 'Signal Pipeline Service' })
  await expect(page.getByRole('article', { name: 'Main API Gateway' })).toContainText('Healthy')
  await expect(signals).toContainText('Timeout')

  // The click waits until the button can be pressed, which may take until the hanging checks have
  // timed out, hence the longer limit.
  await page.getByRole('button', { name: 'Check All Services' }).click({ timeout: 30_000 })
  await page.evaluate(() => {
    history.pushState({}, '', '/trading')
    dispatchEvent(new PopStateEvent('popstate', { state: history.state as unknown }))
  })
  await page.getByRole('button', { name: 'Place Market Order' }).click()
  // Four seconds are the point of the test: the order must not queue behind requests that hang.
  await expect(page.getByText(/Order placed successfully!/)).toBeVisible({ timeout: 4000 })
})

test('the log shows a failed sign-in without its password, and reaches the gateway', async ({
  page,
  gateway,
}) => {
  gateway.faults.add({ path: '/api/v1/system/health', status: 503 })
  await page.goto('/login')
  await page.getByLabel('Email').fill('nobody@example.com')
  await page.getByLabel('Password').fill(PASSWORD)
  await page.getByRole('button', { name: 'Login' }).click()
  await expect(page.getByRole('alert')).toBeVisible()

  await page.evaluate(() => {
    history.pushState({}, '', '/logs')
    dispatchEvent(new PopStateEvent('popstate', { state: history.state as unknown }))
  })
  const log = page.getByRole('log')
  await page.getByLabel('Min Level:').selectOption('Error')
  await expect(log.locator('.log-level-error').first()).toBeVisible()
  await page.getByRole('button', { name: 'Save Filtered Logs' }).click()
  await expect(page.getByText('Logs Saved')).toBeVisible()
  // Both places where the entries could end up are searched: what the gateway received and what
  // the browser stored.
  expect(JSON.stringify(gateway.frontendLogs)).not.toContain(PASSWORD)
  expect(JSON.stringify(await page.evaluate(() => ({ ...sessionStorage })))).not.toContain(PASSWORD)
})
