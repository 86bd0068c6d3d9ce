/*
 * Tests the backtest mode that sits beside the chart: starting runs, reading their card and
 * report, and finding their trades marked on the candles. Runs outlive the view that started them,
 * so several tests leave the page, change the pair or start a second run while one is unanswered.
 * openBacktests must come before run, because run works inside the settings panel. Marks and bars
 * are read from the drawn chart, and jobs straight from the gateway's user data.
 */
import type { Page } from '@playwright/test'
import type { Job } from '../gateway/optimizer/jobs'
import type { BacktestOutcome } from '../gateway/backtest/runBacktest'
import { marksAt, readChart } from './drawnChart'
import { expect, test } from './test'

const PATH = '/api/v1/backtest'
const panel = (page: Page) => page.getByRole('complementary', { name: 'Backtest Settings' })
/**
 * The region changes its name while a run is being calculated, so both beginnings are accepted and
 * the locator survives the change.
 */
const card = (page: Page) => page.getByRole('region', { name: /^Backtest|^Calculating/ })

async function openBacktests(page: Page): Promise<void> {
  await page.goto('/chart?instrument=EUR_USD&timeframe=H1')
  await page.getByRole('button', { name: 'Backtest Mode' }).click()
}

async function run(page: Page, strategy: string): Promise<void> {
  const picker = panel(page).getByLabel('Strategy', { exact: true })
  const option = picker.locator('option', { hasText: strategy }).first()
  // Selecting by label would need the option's full text. Looking up its value first lets callers
  // pass just part of the name.
  await picker.selectOption(await option.getAttribute('value'))
  await panel(page).getByRole('button', { name: 'Run' }).click()
}

test('a strategy is tested beside the candles and its report is read', async ({ page, signUp }) => {
  await signUp()
  await openBacktests(page)
  await run(page, 'Patient Trend Rider')
  await expect(card(page)).toContainText('Backtest Results')
  await expect(card(page)).toContainText('Patient Trend Rider · EUR/USD · H1')
  const profit = card(page).getByRole('button', { name: 'Net Profit' }).getByRole('strong')
  const amount = await profit.textContent()

  await card(page).getByRole('button', { name: 'View Full Report' }).click()
  const report = page.getByRole('dialog', { name: 'Backtest Report' })
  // The report must repeat the very amount that the card showed, which is why it was read before
  // the report opened.
  await expect(report.getByRole('region', { name: 'Summary' })).toContainText(amount!)
  await report.getByRole('button', { name: /^View All \d+ Trades$/ }).click()
  await report.getByRole('button', { name: 'Close' }).click()

  await page.getByTitle('Change pair').click()
  await page.getByRole('button', { name: 'GBP/USD', exact: true }).last().click()
  // The finished run belongs to EUR/USD, so its card must not remain beside the candles of another
  // pair.
  await expect(card(page)).not.toContainText('EUR/USD')
})

test('runs that cross keep their names, and a failed one says why', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await openBacktests(page)
  // The empty function is a placeholder. The promise runs its callback at once, so answerFirst
  // already releases the held request by the time it is called.
  let answerFirst = () => {}
  const isDue = new Promise<void>((resolve) => (answerFirst = resolve))
  // The first request alone waits for answerFirst. The second run passes it and finishes earlier,
  // which makes the two answers cross.
  await page.route(`**${PATH}`, async (route) => (await isDue, route.continue()), { times: 1 })
  await run(page, 'Patient Trend Rider')
  await expect(card(page)).toContainText('Patient Trend Rider')
  await run(page, 'London Breakout')
  await expect(page.getByText('Backtest Complete')).toHaveCount(1)
  // London Breakout has finished, yet the card still reports the run that is open.
  await expect(card(page)).toContainText('Running Backtest...')
  answerFirst()
  await expect(card(page)).toContainText('Backtest Results')
  await expect(card(page)).toContainText('Patient Trend Rider')

  gateway.faults.add({ path: PATH, status: 422, body: { detail: 'No rules to test' }, times: 1 })
  await run(page, 'London Breakout')
  await expect(card(page)).toContainText('Backtest Failed')
  await expect(card(page)).toContainText('No rules to test')
  await expect(card(page)).not.toContainText('Net Profit')
})

test('a strategy that the AI creates meanwhile waits beside the chart', async ({
  page,
  gateway,
  signUp,
}) => {
  // Leaving the chart closes the panel, so the same steps are needed again after coming back.
  const openAiStrategies = async () => {
    await page.getByRole('button', { name: 'Backtest Mode' }).click()
    await panel(page).getByRole('button', { name: 'Show all settings' }).click()
    await panel(page).getByLabel('AI Strategies').check()
  }
  const email = await signUp()
  await page.goto('/chart?instrument=EUR_USD&timeframe=H1')
  await openAiStrategies()
  await panel(page).getByRole('button', { name: 'Generate AI Strategy' }).click()
  // The jobs are looked up afresh on each call, with an empty object until the first one is
  // stored. The start time is later changed on the object found here, so it has to be the
  // gateway's own and not a copy.
  const jobs = () =>
    Object.values(
      (gateway.users.findByEmail(email)!.data.optimizerJobs ?? {}) as Record<string, Job>,
    )
  await expect.poll(jobs).toHaveLength(1)
  // The chart is left while the strategy is being made, so the message about its completion has to
  // appear on another page.
  await page.getByRole('link', { name: 'Trades' }).click()
  // As if the time that it needs had passed.
  jobs()[0]!.started -= 3_600_000
  await expect(page.getByText('Optimization complete')).toBeVisible()

  await page.goBack()
  await openAiStrategies()
  await panel(page).getByRole('button', { name: 'Run Backtest' }).click()
  await expect(card(page)).toContainText('Backtest Results')
  await expect(card(page)).toContainText(/AI .+ · EUR\/USD · H1/)
})

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })

  test('the settings leave the figures and the candles their room', async ({ page, signUp }) => {
    await signUp()
    await openBacktests(page)
    await run(page, 'Patient Trend Rider')
    await expect(card(page)).toContainText('Backtest Results')
    const [figures, settings] = await Promise.all([
      card(page).boundingBox(),
      panel(page).boundingBox(),
    ])
    // The card has to begin below the panel, with one pixel allowed for rounding. A panel at 500
    // with a height of 200 requires the card to start beyond 699.
    expect(figures!.y).toBeGreaterThan(settings!.y + settings!.height - 1)
  })
})

test('trades are marked on their bars, and on no other pair', async ({ page, signUp }) => {
  await signUp()
  await openBacktests(page)
  const answer = page.waitForResponse(`**${PATH}`)
  await run(page, 'Patient Trend Rider')
  // The trades come from the very answer the page received, so the marks are compared with the run
  // that was drawn.
  const { trade_history: trades } = (await (await answer).json()) as BacktestOutcome
  // At least two trades are needed, otherwise there is no last but one to take apart and the test
  // stops here.
  const { id, entry_time, exit_time } = trades.at(-2)!
  // Date.parse gives milliseconds, while the chart identifies its bars by seconds.
  const [entry, exit] = [entry_time, exit_time].map((time) => Date.parse(time) / 1000)
  await expect(card(page)).toContainText('Backtest Results')
  expect(await marksAt(page, exit!)).toContain(`exit-${id}`)
  expect(await marksAt(page, entry!)).toContain(`entry-${id}`)

  await page.getByTitle('Change pair').click()
  await page.getByRole('button', { name: 'GBP/USD', exact: true }).last().click()
  await expect(card(page)).not.toContainText('EUR/USD')
  // The new pair must have a bar at the entry time before its marks are read. An empty list would
  // prove nothing while the candles were still loading.
  await expect.poll(async () => (await readChart(page))?.closes[entry!]).toBeDefined()
  expect(await marksAt(page, entry!)).toEqual([])
})

test('a run that is left alone is found finished', async ({ page, gateway, signUp }) => {
  await signUp()
  await openBacktests(page)
  // The delayed answer leaves time to close the backtest mode and go to another page before the
  // result is in.
  gateway.faults.add({ path: PATH, delayMs: 1500, afterwards: true })
  await run(page, 'Patient Trend Rider')
  await page.getByRole('button', { name: 'Backtest Mode' }).click()
  await page.getByRole('link', { name: 'Signals' }).click()
  await expect(page.getByText('Backtest Complete')).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: 'Backtest Mode' }).click()
  // The card comes back folded after the return and has to be opened before its figures can be
  // read.
  await card(page).getByRole('button', { name: 'Expand' }).click()
  await expect(card(page)).toContainText('Patient Trend Rider · EUR/USD · H1')
  await expect(card(page)).toContainText('Net Profit')
})
