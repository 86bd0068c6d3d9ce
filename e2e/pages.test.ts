/*
 * Tests what holds for pages in general: loading their scripts, unknown addresses, notices above
 * dialogs, scroll positions and focus. Scripts are made unreachable by aborting their requests in
 * the browser, and an order is refused late by delaying the gateway's answer.
 */
import { expect, test } from './test'

test('a page whose script is gone is really loaded, but only once', async ({ page, signUp }) => {
  let pagesLoaded = 0
  // Counts whole documents only; scripts, styles and data are no navigation requests.
  page.on('request', (request) => {
    if (request.isNavigationRequest()) pagesLoaded++
  })
  // The count is read at each request: during the first document the scripts are refused, from the
  // second on they get through.
  await page.route(/\/assets\/(Dashboard|DesktopLayout)-/, (route) =>
    pagesLoaded > 1 ? route.continue() : route.abort(),
  )
  await signUp()
  await expect(page).toHaveURL(/\/dashboard$/)
  // One load comes from signing up and one from the page helping itself; a third would mean that
  // it reloads in a loop.
  expect(pagesLoaded).toBe(2)

  // Still out of reach: whoever trades keeps the page that he has.
  const dashboard = /\/assets\/Dashboard-.*\.js/
  // A route added later is asked first, so this one wins over the one above, which would let the
  // script through by now.
  await page.route(dashboard, (route) => route.abort())
  await page.goto('/support')
  await page.getByRole('link', { name: 'Dashboard' }).click()
  const notice = page.getByText('This page could not be loaded')
  await expect(notice).toBeVisible()
  // The page left behind stays usable instead of being replaced by an error.
  await expect(page.getByRole('heading', { name: 'Support Center' })).toBeVisible()
  await page.unroute(dashboard)
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect(page).toHaveURL(/\/dashboard$/)
  await expect(notice).toBeHidden()
})

test('an unknown address says so and leads home, signed out too', async ({ page, signUp }) => {
  await page.goto('/nowhere')
  await page.getByRole('link', { name: 'Go to the sign-in page' }).click()
  await expect(page.getByRole('heading', { name: 'Login' })).toBeVisible()
  await signUp()
  await page.goto('/nowhere')
  await page.getByRole('link', { name: 'Go to the dashboard' }).click()
  await expect(page).toHaveURL(/\/dashboard$/)
})

test('a notice lies above the dialog that was opened meanwhile, and is pressed there', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/trading')
  // Far more than the account's margin allows, so the order is sure to be refused.
  await page.getByLabel('Units').fill('50000000')
  // The second of delay leaves time to open the dialog before the refusal arrives.
  gateway.faults.add({ method: 'POST', path: /\/orders$/, delayMs: 1000 })
  await page.getByRole('button', { name: 'Place Market Order' }).click()
  const position = page.getByRole('row', { name: /EUR_USD/ })
  await position.getByRole('button', { name: 'Close' }).click()
  await expect(page.getByRole('dialog')).toBeVisible()

  const notice = page.getByText('Order failed: Insufficient margin')
  await expect(notice).toBeVisible()
  // A click goes through only if nothing covers the button, so this also proves that the notice
  // lies on top.
  await page.getByRole('button', { name: 'Dismiss' }).click()
  await expect(notice).toBeHidden()
  await expect(page.getByRole('dialog')).toBeVisible()
})

test('a page opens at its top, and going back finds the former place', async ({ page, signUp }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await signUp()
  await page.goto('/health')
  const logs = page.getByRole('link', { name: 'View Logs' })
  await logs.scrollIntoViewIfNeeded()
  await logs.click()
  await expect(page.getByRole('heading', { name: 'System Logs' })).toBeInViewport()
  await page.goBack()
  // The link had to be scrolled to before, so it is in view only if the scroll position was
  // restored.
  await expect(logs).toBeInViewport()
})

test('the focus is back where it was, however a dialog was closed', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/profile')
  const save = page.getByRole('button', { name: 'Save Changes' })
  for (const answer of ['OK', 'Close']) {
    // Pressing a key on a locator focuses it first, so the button is where the focus has to return
    // to.
    await save.press('Enter')
    await page.getByRole('alertdialog').getByRole('button', { name: answer }).click()
    await expect(save).toBeFocused()
  }
})
