/*
 * Checks how the analysis page obtains, ages and refreshes its briefings, and how its chat handles
 * a repeated question. The tests steer the gateway with faults that delay or refuse answers, and
 * read its request log to see what the page really asked for. Responses are awaited through
 * promises created before the action that might let them arrive, so that a quick answer is not
 * missed.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './test'

const EURO = '/api/v1/analysis/briefing/EUR_USD'

const openAnalysis = (page: Page) => page.getByRole('link', { name: 'Analysis' }).first().click()

test('a briefing is written while the user is elsewhere', async ({ page, gateway, signUp }) => {
  await signUp()
  await openAnalysis(page)
  await expect(page.getByRole('button', { name: 'Generating AI brief...' })).toBeDisabled()
  // The wait starts before the page is left, since the briefing may be finished during the
  // navigation itself.
  const written = page.waitForResponse(
    (reply) => reply.request().method() === 'POST' && reply.url().endsWith(EURO),
  )
  await page.getByRole('link', { name: 'Signals' }).first().click()
  await written
  await openAnalysis(page)
  await expect(page.getByText('Manual refresh overlay').first()).toBeVisible()
  await expect(page.getByRole('button', { name: 'Refresh briefing' })).toBeEnabled()
  await expect(page.getByText(/^(BULL|BEAR|SIDEWAYS)$/).first()).toBeVisible()
  // One GET that finds nothing stored and one POST that writes the briefing are all that may be
  // logged. A further entry would mean that coming back to the page asked again.
  const asked = gateway.requests.filter(({ path }) => path === EURO).map(({ method }) => method)
  expect(asked).toEqual(['GET', 'POST'])
})

test('an old briefing says how old it is when no newer one comes', async ({
  page,
  gateway,
  signUp,
}) => {
  // The fake clock has to be in place before the application loads, or its timers and dates would
  // not follow fastForward.
  await page.clock.install()
  await signUp()
  await openAnalysis(page)
  await expect(page.getByText('Stored briefing age 0m')).toBeVisible()
  // The pattern covers both the briefing and the market context, so neither request can bring
  // anything newer until endOutage is called.
  const endOutage = gateway.faults.add({ path: /analysis\/briefing|market\/context/, status: 503 })
  await page.clock.fastForward('03:00:00')
  await expect(page.getByText('Stored briefing age 3')).toBeVisible()
  await page.getByRole('button', { name: 'Refresh briefing' }).click()
  await expect(
    page.getByText(/Could not refresh the chart briefing\. Last read 3 hours ago/),
  ).toBeVisible()
  await expect(page.getByText('Analyst note')).toBeVisible()
  endOutage()
  // A minute passes without another press on the button, so the page has to recover by its own
  // timer.
  await page.clock.fastForward('01:00')
  await expect(page.getByText(/Could not refresh/)).toBeHidden()
})

test('a late briefing stays with its own pair', async ({ page, gateway, signUp }) => {
  await signUp()
  gateway.faults.add({ path: EURO, delayMs: 1500, times: 1 })
  await openAnalysis(page)
  // The delayed EUR/USD answer is the one awaited here. It arrives after GBP/USD has been chosen,
  // and the heading is checked once before and once after it.
  const late = page.waitForResponse((reply) => reply.url().includes(EURO))
  const pair = page.getByLabel('Currency pair')
  await pair.selectOption('GBP/USD')
  // The pattern accepts either pair, so a heading for the wrong one is found and fails the text
  // check with a clear message.
  const heading = page.getByRole('heading', { name: /^(EUR|GBP)\/USD keeps|^(EUR|GBP)\/USD moves/ })
  await expect(heading).toContainText('GBP/USD')
  await late
  await expect(heading).toContainText('GBP/USD')
  await pair.selectOption('EUR/USD')
  await expect(heading).toContainText('EUR/USD')
})

test('a question asked twice in a row is asked once', async ({ page, gateway, signUp }) => {
  await signUp()
  await openAnalysis(page)
  await expect(page.getByText('Analyst note')).toBeVisible()
  const box = page.getByPlaceholder('Ask about the analysis...')
  const answers = page.getByText(/^The nearest support of EUR\/USD D1/)
  const sent = () => gateway.requests.filter(({ path }) => path === '/api/v1/analysis/chat').length

  await box.fill('Which levels matter?')
  await box.press('Enter')
  // The second Enter comes while the first question may still be unanswered. It must send nothing
  // and leave the text in the box, so that pressing Enter after the answer sends it as the second
  // request.
  await box.fill('Which levels matter?')
  await box.press('Enter')
  await expect(answers).toHaveCount(1)
  expect(sent()).toBe(1)
  await expect(box).toHaveValue('Which levels matter?')
  await box.press('Enter')
  await expect(answers).toHaveCount(2)
  expect(sent()).toBe(2)
})
