/*
 * Drives the pages in a browser, with a user made by the `signUp` fixture, and checks that trade
 * figures agree wherever they are shown. Tests read a value from the page first and compare later
 * states with it, so none depends on fixed prices. The `gateway` fixture supplies the server's
 * side: its `faults` cause an outage, and its `requests` tell how often the page has read anew.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { expect, test } from './test'

/**
 * The exact name matters, since "Trade History" would otherwise match the "Trade History Report"
 * region as well.
 */
const region = (page: Page, name: string) => page.getByRole('region', { name, exact: true })
const figure = (page: Page, label: string) =>
  page
    .locator('.labelled-figure')
    .filter({ has: page.getByText(label, { exact: true }) })
    .first()

test('the day’s result is the same wherever it stands', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/auto-trading')
  await page.getByRole('button', { name: 'Close trade' }).first().click()
  await page.getByRole('button', { name: 'Confirm close' }).click()
  // Waiting for the remaining trade makes sure the close has gone through before the day's figure
  // is read.
  await expect(page.getByRole('button', { name: 'Close trade' })).toHaveCount(1)
  const today = figure(page, "Today's P&L").locator('.value')
  // The pattern needs a digit other than zero, so a figure such as $0.00 keeps the test waiting
  // until the closed trade counts.
  await expect(today).toHaveText(/[1-9]/)
  const result = (await today.textContent())!.trim()

  await page.getByRole('link', { name: 'Trades', exact: true }).click()
  await expect(today).toHaveText(result)
  await expect(figure(page, 'Total P&L')).toContainText(`${result} today`)
})

test('a filter from and to the same day lists the trades of that day', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/trades')
  const history = region(page, 'Trade History')
  await history.getByRole('button', { name: 'Filters' }).click()
  await history.getByLabel('Status').selectOption('closed')
  await history.getByRole('button', { name: 'Details' }).last().click()
  const dialog = page.getByRole('dialog')
  const opened = await dialog.getByText('Open Time:').locator('+ dd').textContent()
  await page.keyboard.press('Escape')

  // The page's text names no time zone, so UTC is added before parsing. Without it, 00:30 on a
  // machine two hours ahead would become 22:30 of the day before, and the filter would ask for the
  // wrong day.
  const day = new Date(`${opened} UTC`).toISOString().slice(0, 10)
  await history.getByLabel('Date From').fill(day)
  await history.getByLabel('Date To').fill(day)
  await history.getByRole('button', { name: 'Apply Filters' }).click()
  const dates = history.getByRole('row').filter({ hasText: 'Closed' }).getByRole('cell').first()
  await expect(dates).toContainText(opened!.trim().split(',')[0]!)
  // Each `\d` stands for one digit, so the filter must leave fewer than ten trades for this to
  // match.
  await expect(history.getByText(/Showing 1 to \d of \d trades/)).toBeVisible()
})

test('the report on the last trades can be kept', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/trades')
  await page.getByRole('button', { name: 'Generate Report' }).click()
  const report = page.getByRole('region', { name: 'Trade History Report' })
  // Listening starts before the click, as a quick download could otherwise pass unnoticed.
  const download = page.waitForEvent('download')
  await report.getByRole('button', { name: 'Download Report' }).click()
  const file = await download
  expect(file.suggestedFilename()).toMatch(/^trade_report_\d{4}-\d\d-\d\d\.md$/)
  expect(await readFile(await file.path(), 'utf8')).toBe(await report.locator('pre').textContent())
})

test('an outage leaves the figures and says how old they are', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/trades')
  const total = figure(page, 'Total P&L').locator('.value')
  await expect(total).toHaveText(/\$/)
  const before = await total.textContent()

  const end = gateway.faults.add({ path: /auto-trading/, status: 503 })
  await page.getByRole('button', { name: 'Refresh', exact: true }).last().click()
  await expect(page.getByText(/Could not refresh your trades\.\s+Last read/)).toBeVisible()
  await expect(total).toHaveText(before!)

  end()
  // Nothing is clicked after the outage ends: the page has to recover by its own next reading,
  // hence the longer wait.
  await expect(page.getByText('Could not refresh your trades.')).toBeHidden({ timeout: 15_000 })
})

test('new prices leave charts, open trades and the place in the list alone', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/trades')
  const refreshed = async () => {
    const isPairing = ({ path }: { path: string }) => path.includes('/pairings')
    // With five readings so far, this waits for the seventh. The sending of a second new one gives
    // the first time to be answered and drawn.
    const count = gateway.requests.filter(isPairing).length
    await expect
      .poll(() => gateway.requests.filter(isPairing).length, { timeout: 15_000 })
      .toBeGreaterThan(count + 1)
  }
  const canvas = page.getByRole('img', { name: 'Cumulative P&L by day' })
  const picture = () => canvas.evaluate((element: HTMLCanvasElement) => element.toDataURL())
  // The mark lives on the element itself, so a canvas that is replaced loses it even if the new
  // one looks the same.
  await canvas.evaluate((element) => (element.dataset.seen = 'yes'))
  const drawn = await picture()
  await refreshed()
  await expect(canvas).toHaveAttribute('data-seen', 'yes')
  expect(await picture()).toBe(drawn)

  await page.getByText('List', { exact: true }).click()
  const rows = page.locator('.trade-list-row')
  await rows.nth(20).getByRole('button').click()
  const list = page.locator('.trade-list ul')
  const place = await list.evaluate(({ scrollTop }) => scrollTop)
  // Had the list not scrolled, the comparison below would hold trivially with zero on both sides.
  expect(place).toBeGreaterThan(100)
  await refreshed()
  await expect(rows.nth(20)).toContainText('Realized P&L:')
  expect(await list.evaluate(({ scrollTop }) => scrollTop)).toBe(place)
})
