/*
 * Builds the client in its mobile mode and runs it against the gateway, to see that addresses,
 * reloads and an expired sign-in work with pages kept after the '#'.
 */
import { execFileSync } from 'node:child_process'
import { expect, PASSWORD, test as webTest } from './test'

const test = webTest.extend({
  // Playwright demands a destructured first parameter, even where no other fixture is used.
  clientFolder: async ({}, use, info) => {
    const folder = info.outputPath('client')
    // Blocks until the build is done and throws if it fails, so the test never starts with a
    // half-written folder.
    execFileSync('npx', ['vite', 'build', '--mode', 'mobile', '--outDir', folder], {
      env: { ...process.env, NODE_ENV: 'production' },
    })
    await use(folder)
  },
})

// It begins with a build of its own.
test.setTimeout(120_000)

test('the build for phones keeps its pages in the fragment', async ({ page, gateway }) => {
  await page.goto('/')
  await expect(page).toHaveURL(/\/#\/login$/)
  await page.getByRole('link', { name: 'Register' }).click()
  await page.getByLabel('Email').fill('phone@example.com')
  await page.getByLabel('Password').fill(PASSWORD)
  await page.getByRole('button', { name: 'Register' }).click()
  await expect(page).toHaveURL(/\/#\/dashboard$/)

  await page.goto('/#/profile')
  // Going to an address that differs only in its fragment loads no new document; the reload does.
  await page.reload()
  await expect(page.getByRole('heading', { name: 'Account Settings' })).toBeVisible()

  gateway.faults.add({
    path: /^\/api\/v1\/auth\/me/,
    status: 401,
    body: { detail: 'Token has expired' },
  })
  await page.reload()
  await expect(page.getByRole('heading', { name: 'Login' })).toBeVisible()
  await expect(page).toHaveURL(/\/#\/login$/)

  await page.goto('/#/reset-password?token=from-the-mail')
  await expect(page.getByRole('heading', { name: 'Set New Password' })).toBeVisible()
})
