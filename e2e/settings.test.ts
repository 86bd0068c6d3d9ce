/*
 * Works the settings page against a gateway that refuses a save or fails to read the limits, and
 * checks what the form then shows and sends. The first test signs out and in again with the email
 * signUp returned, so the value it finds at the end was loaded anew. The last one follows a link
 * and goes back.
 */
import { expect, PASSWORD, test } from './test'

const LIMITS = '/api/v1/dashboard/risk/settings'

test('a risk limit is saved, also for the next sign-in; one that was refused is not', async ({
  page,
  signUp,
  gateway,
}) => {
  const email = await signUp()
  await page.goto('/settings#risk-management')
  const risk = page.getByLabel('Max Risk Per Trade (%)')
  const save = page.getByRole('button', { name: 'Save Settings' })
  await expect(risk).toBeEnabled()
  await risk.fill('0.5')
  await save.click()
  await expect(page.getByText('Risk settings updated successfully!')).toBeVisible()

  // The refusal comes with status 200, so the page has to read success in the body to notice it.
  const refusal = { success: false, message: 'Limits are locked' }
  gateway.faults.add({ path: LIMITS, method: 'PUT', status: 200, body: refusal, times: 1 })
  await risk.fill('5')
  await save.click()
  await expect(page.getByText('Limits are locked')).toBeVisible()
  // The message of the first save must be gone as well, or it would stand beside the refusal.
  await expect(page.getByText('updated successfully')).toBeHidden()

  await page.getByRole('button', { name: 'Ada', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Logout' }).click()
  await page.getByLabel('Email').fill(email)
  await page.getByLabel('Password').fill(PASSWORD)
  await page.getByRole('button', { name: 'Login' }).click()
  await page.getByRole('button', { name: 'Ada', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Settings' }).click()
  await page.getByRole('link', { name: 'Risk Management' }).click()
  // The accepted 0.5 is back, not the refused 5 that was typed last.
  await expect(risk).toHaveValue('0.5')
})

test('limits that could not be read are not replaced by the defaults', async ({
  page,
  signUp,
  gateway,
}) => {
  await signUp()
  gateway.faults.add({ path: LIMITS, method: 'GET', status: 503 })
  await page.goto('/settings#risk-management')
  await expect(page.getByText('Simulated failure 503')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Save Settings' })).toBeDisabled()
  gateway.faults.clear()
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect(page.getByRole('button', { name: 'Save Settings' })).toBeEnabled()
  // Looks through all requests of the test, so a save that the page sent by itself after the
  // failed read would show up here.
  expect(gateway.requests.filter(({ method }) => method === 'PUT')).toEqual([])
})

test('the first press on Support opens the support page', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/settings')
  await page.getByRole('link', { name: 'Support' }).click()
  await expect(page).toHaveURL(/\/support$/)
  // Going back has to lead to the settings, which shows that the one click made a history entry of
  // its own.
  await page.goBack()
  await expect(page.getByRole('heading', { name: 'General Settings' })).toBeVisible()
})
