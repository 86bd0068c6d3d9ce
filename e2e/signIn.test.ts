/*
 * Follows a session from registration to its end: what the browser stores and clears, a profile
 * request that fails or stays unanswered, a second tab, and what pages request before anyone is
 * signed in. Gateway faults play the expired token and the silent gateway. Listeners for requests
 * are attached before the page opens, so that its first requests are recorded too.
 */
import type { Request } from '@playwright/test'
import { expect, PASSWORD, test } from './test'

test('a newcomer registers, signs out, signs in again and stays signed in', async ({
  page,
  signUp,
}) => {
  const email = await signUp({ name: 'Grace' })
  await expect(page.getByRole('heading', { name: 'Corvane Dashboard' })).toBeVisible()

  await page.getByRole('button', { name: 'Grace' }).click()
  await page.getByRole('menuitem', { name: 'Logout' }).click()
  await expect(page).toHaveURL(/\/login$/)
  // The address alone would not show that the token has left the browser's storage.
  expect(await page.evaluate(() => localStorage.getItem('access_token'))).toBeNull()

  // The email is typed in capitals, so signing in must not depend on the case used at
  // registration.
  await page.getByLabel('Email').fill(` ${email.toUpperCase()}`.trim())
  await page.getByLabel('Password').fill('wrong')
  await page.getByRole('button', { name: 'Login' }).click()
  await expect(page.getByRole('alert')).toBeVisible()
  await page.getByLabel('Password').fill(PASSWORD)
  await page.getByRole('button', { name: 'Login' }).click()
  await expect(page.getByRole('button', { name: 'Grace' })).toBeVisible()

  await page.reload()
  await expect(page.getByRole('button', { name: 'Grace' })).toBeVisible()
  // A user who is signed in is led away from the sign-in page.
  await page.goto('/login')
  await expect(page).not.toHaveURL(/login/)
})

test('an expired token leads back to the sign-in page, once', async ({ page, gateway, signUp }) => {
  await signUp()
  // Without times the fault answers each profile request, so the page has to come to rest on the
  // sign-in page although the 401 goes on.
  gateway.faults.add({
    path: /^\/api\/v1\/auth\/me/,
    status: 401,
    body: { detail: 'Token has expired' },
  })
  await page.reload()
  await expect(page).toHaveURL(/\/login$/)
  await expect(page.getByText('Your session has expired.')).toBeVisible()
  expect(await page.evaluate(() => localStorage.getItem('user'))).toBeNull()
})

test('signing in does not wait for a profile that never comes', async ({ page, gateway }) => {
  gateway.faults.add({ path: '/api/v1/auth/me', hang: true })
  await page.goto('/register')
  await page.getByLabel('Email').fill('patient@example.com')
  await page.getByLabel('Password').fill(PASSWORD)
  await page.getByRole('button', { name: 'Register' }).click()
  // No name was entered and no profile arrives, so the button carries the email.
  await expect(page.getByRole('button', { name: 'patient@example.com' })).toBeVisible()
})

test('the token of a reset link goes to the gateway in the request alone', async ({ page }) => {
  const referrers: string[] = []
  // The page's address holds the token, and browsers may pass that address on in the Referer
  // header of scripts and styles. A request without the header counts as an empty text.
  page.on('request', (request) => referrers.push(request.headers().referer ?? ''))
  await page.goto('/reset-password?token=from-the-mail', { waitUntil: 'networkidle' })
  await expect(page.getByRole('heading', { name: 'Set New Password' })).toBeVisible()
  // With no requests recorded the next check would pass without having looked at anything.
  expect(referrers.length).toBeGreaterThan(3)
  expect(referrers.join()).not.toContain('from-the-mail')
})

test('a signed-out visitor of a protected page is asked to sign in', async ({ page }) => {
  await page.goto('/profile')
  await expect(page).toHaveURL(/\/login$/)
})

test('another tab follows when somebody else signs in', async ({ page, context, signUp }) => {
  await signUp({ name: 'Anna' })
  // Pages of one context share localStorage, as tabs of one browser do.
  const second = await context.newPage()
  await second.goto('/')
  await second.getByRole('button', { name: 'Anna' }).click()
  await second.getByRole('menuitem', { name: 'Logout' }).click()
  await expect(page.getByRole('heading', { name: 'Login' })).toBeVisible()
  // Registration runs in the second tab; the first one is not touched and has to change by itself.
  await signUp({ page: second, name: 'Ben' })
  await expect(page.getByRole('button', { name: 'Ben' })).toBeVisible()
})

test('the sign-in page loads little script, and all of it from its own origin', async ({
  page,
  gateway,
}) => {
  const requests: Request[] = []
  page.on('request', (request) => requests.push(request))
  await page.goto('/login', { waitUntil: 'networkidle' })
  await expect(page.getByRole('heading', { name: 'Login' })).toBeVisible()

  expect(requests.filter((request) => !request.url().startsWith(gateway.url))).toEqual([])
  const scripts = requests.filter((request) => request.resourceType() === 'script')
  // The sizes are those of the bodies as transferred, so compression counts.
  const sizes = await Promise.all(scripts.map((request) => request.sizes()))
  const bytes = sizes.reduce((sum, { responseBodySize }) => sum + responseBodySize, 0)
  // The lower bound catches a measurement that found no scripts or no sizes, which would otherwise
  // pass as a small page.
  expect(bytes).toBeGreaterThan(50_000)
  expect(bytes).toBeLessThan(120_000)
})
