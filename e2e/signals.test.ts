/*
 * Checks the signals page, the side panel and the evaluator on the chart, above all when an answer
 * and a new choice cross. Faults slow down or fail single requests, and the tests then look
 * whether the page shows what belongs to the latest choice, or keeps what it had. The monitor test
 * switches between two users in one browser to see whose state is remembered.
 */
import { expect, PASSWORD, test } from './test'

test('a trader narrows the signals, and the request follows the pair that was chosen last', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/signals')
  // The side panel lists signals too, so the search is limited to the main part of the page.
  const cards = page.getByRole('main').getByRole('article')
  await expect(cards.first()).toBeVisible()

  // The second pair is chosen while the answer for the first one is still on its way.
  gateway.faults.add({ path: '/api/v1/signals/executable', delayMs: 600, times: 1 })
  // The wait begins before the clicks, since a request sent earlier than the wait would be missed.
  const asked = page.waitForRequest(/signals\/executable.*symbol=GBP_USD/)
  await page.getByText('EUR/USD', { exact: true }).click()
  await page.getByText('GBP/USD', { exact: true }).click()
  await asked
  // A card of the chosen pair has to be there first: an empty list would also satisfy the check
  // for no other pairs.
  await expect(cards.first()).toContainText('GBP_USD')
  await expect(cards.filter({ hasNotText: 'GBP_USD' })).toHaveCount(0)

  await page.getByText('BUY', { exact: true }).first().click()
  await expect(cards.filter({ hasText: 'SELL' })).toHaveCount(0)
})

test('the signals stay when the pipeline fails, and the failure goes when it is back', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/signals')
  const cards = page.getByRole('main').getByRole('article')
  await expect(cards.first()).toBeVisible()
  // The returned function takes this one fault away again.
  const outage = gateway.faults.add({ path: '/api/v1/signals/executable', status: 503 })
  await page.getByRole('button', { name: 'Refresh signal' }).first().click()
  const failure = page.getByRole('alert')
  await expect(failure).toContainText('Signal pipeline unavailable. Check that SPS is running.')
  // The failure is shown beside the cards already loaded, not in their place.
  await expect(cards.first()).toBeVisible()
  outage()
  await page.getByRole('button', { name: 'RETRY' }).click()
  await expect(failure).toBeHidden()
  await expect(cards.first()).toBeVisible()
})

test("the monitor goes on after a reload and is nobody else's", async ({ page, signUp }) => {
  const email = await signUp()
  const monitor = page.getByText('Monitor active')
  const start = page.getByRole('button', { name: 'Start monitor' })
  // Serves both users of this test, as the menu button bears the name of whoever is signed in.
  const signOut = async () => {
    await page.getByRole('button', { name: /^(Ada|Eve)$/ }).click()
    await page.getByRole('menuitem', { name: 'Logout' }).click()
    await expect(page).toHaveURL(/login/)
  }
  await page.getByRole('link', { name: 'Signals', exact: true }).click()
  await start.click()
  await expect(monitor).toBeVisible()
  await page.reload()
  await expect(monitor).toBeVisible()

  await signOut()
  await signUp({ name: 'Eve' })
  await page.getByRole('link', { name: 'Signals', exact: true }).click()
  // Waiting for the start button first makes sure the page has loaded; on a page still loading,
  // the monitor would be hidden in any case.
  await expect(start).toBeEnabled()
  await expect(monitor).toBeHidden()

  await signOut()
  await page.getByLabel('Email').fill(email)
  await page.getByLabel('Password').fill(PASSWORD)
  await page.getByRole('button', { name: 'Login' }).click()
  await page.getByRole('link', { name: 'Signals', exact: true }).click()
  // Nobody pressed start this time, so the running monitor was remembered for the first user
  // through the other one's session.
  await expect(monitor).toBeVisible()
})

test('a signal pressed in the side panel opens on its own page', async ({ page, signUp }) => {
  await signUp()
  await page.getByRole('button', { name: 'Signals panel' }).click()
  const panel = page.getByRole('region', { name: 'Signals' })
  await panel.getByLabel('Symbol').selectOption('EUR_GBP')
  const signals = panel.getByRole('button', { name: /EUR_GBP/ })
  await signals.last().click()
  const details = page.getByRole('dialog', { name: 'Full Analysis: EUR/GBP' })
  await expect(details).toBeVisible()
  await page.getByRole('button', { name: 'Close' }).last().click()
  await expect(page).toHaveURL(/signals$/)

  await signals.last().click()
  await expect(details).toBeVisible()
  // The details opened a second time must also close with the browser's back button, not just with
  // their own.
  await page.goBack()
  await expect(details).toBeHidden()
})

test('an evaluation that answers after the pair was changed never shows for the new pair', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/chart')
  // Just the first evaluation is slow, so the one for the second pair can overtake it.
  gateway.faults.add({ path: '/api/v1/mom/analyze', delayMs: 1500, times: 1 })
  const late = page.waitForResponse(/mom\/analyze/)
  await page.getByRole('button', { name: 'AI Strategy' }).click()
  const panel = page.getByRole('region', { name: 'AI Opportunity Evaluator' })
  await expect(panel).toContainText('Selected Pair: EUR_USD')
  await page.getByLabel('Instrument:').selectOption('USD/JPY')
  await expect(panel).toContainText('Selected Pair: USD_JPY')
  // The last definition but one holds a price. Three digits before the point, as in 151.234, fit
  // USD/JPY and not EUR/USD.
  const target = panel.getByRole('definition').nth(-2)
  await expect(target).toHaveText(/^1\d\d\.\d{3}$/)
  await late
  // The same check once more, now that the slow answer for the first pair has arrived and could
  // have replaced the price.
  await expect(target).toHaveText(/^1\d\d\.\d{3}$/)

  await panel.getByText('SELL', { exact: true }).click()
  await expect(panel).toContainText('Co-Pilot Verdict:')
})
