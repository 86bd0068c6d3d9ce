import { expect, test as base, type Page } from '@playwright/test'
import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { createGateway } from '../gateway/createGateway'

type Gateway = Awaited<ReturnType<typeof createGateway>>

interface Fixtures {
  /** The built client. */
  clientFolder: string
  /** The test's own gateway, serving the built client; its faults and requests are at hand. */
  gateway: Gateway
  /** Registers a new user, who then stands in the signed-in application. */
  signUp: (options?: { page?: Page; email?: string; name?: string }) => Promise<string>
  crashedPages: void
}

export const PASSWORD = 'correct horse battery staple'

let users = 0

export const test = base.extend<Fixtures>({
  // Playwright reads a fixture's needs from its first argument, so it has to be a pattern.
  clientFolder: async ({}, use) => use(fileURLToPath(new URL('../dist', import.meta.url))),
  gateway: async ({ clientFolder }, use) => {
    const gateway = await createGateway({ clientFolder })
    await use(gateway)
    await gateway.close()
  },
  baseURL: async ({ gateway }, use) => use(gateway.url),
  // Now and then the browser itself crashes. Only then is a test tried again.
  crashedPages: [
    async ({ context }, use, { retry, testId, project }) => {
      const mark = join(project.outputDir, `crashed-${testId}`)
      if (retry > 0 && !existsSync(mark)) throw new Error('No page had crashed: not tried again.')
      context.on('page', (page) => page.on('crash', () => writeFileSync(mark, '')))
      await use()
    },
    { auto: true },
  ],
  signUp: async ({ page: firstPage }, use) =>
    use(async ({ page = firstPage, email = `trader${++users}@example.com`, name = 'Ada' } = {}) => {
      await page.goto('/register')
      await page.getByLabel('First Name').fill(name)
      await page.getByLabel('Email').fill(email)
      await page.getByLabel('Password').fill(PASSWORD)
      await page.getByRole('button', { name: 'Register' }).click()
      await expect(page.getByRole('button', { name, exact: true })).toBeVisible()
      return email
    }),
})

export { expect }
