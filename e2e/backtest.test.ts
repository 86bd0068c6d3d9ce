/*
 * Runs backtests through the dialog on the strategy page and follows the results as cards, exports
 * and new strategies. The helpers share one pattern: configure opens the dialog and picks a
 * strategy, choose only picks within a dialog that is already open, and start submits it. Result
 * cards stand newest first, which is why the tests tell runs apart by first, last and the order of
 * expected texts. Passing an array to toContainText checks that order but tolerates additional
 * cards.
 */
import type { Page } from '@playwright/test'
import { readFile } from 'node:fs/promises'
import { expect, test } from './test'

const PATH = '/api/v1/backtest'
const config = (page: Page) => page.getByRole('dialog', { name: 'Configure & Run Backtest' })
/**
 * A card is recognised by its Retest text, which keeps other articles on the page out of the
 * count. Failed runs carry it too.
 */
const cards = (page: Page) => page.getByRole('article').filter({ has: page.getByText('Retest') })

async function configure(page: Page, strategy: string): Promise<void> {
  await page.getByRole('button', { name: 'Configure & Run' }).click()
  await choose(page, strategy)
}

/**
 * The dialog must already be open. That lets a test change the strategy while a run is still under
 * way.
 */
async function choose(page: Page, strategy: string): Promise<void> {
  await config(page).getByRole('combobox', { name: 'Strategy', exact: true }).click()
  await config(page).getByRole('option', { name: strategy }).click()
}

const start = (page: Page) => config(page).getByRole('button', { name: 'Start Backtest' }).click()

test('a strategy is chosen, tested and tested again with the settings of its run', async ({
  page,
  signUp,
}) => {
  await signUp()
  await page.getByRole('link', { name: 'Strategy' }).click()
  await page.getByRole('button', { name: 'Browse / Backtest' }).click()
  await configure(page, 'London Breakout')
  const strategy = config(page).getByRole('combobox', { name: 'Strategy', exact: true })
  // Opening the list again must still offer the strategies although one is already filled in; the
  // current name must not act as a filter. Typing is what narrows the list.
  await strategy.click()
  await expect(config(page).getByRole('option', { name: 'London Breakout' })).toBeVisible()
  await strategy.pressSequentially('quiet')
  await expect(config(page).getByRole('option', { name: 'Patient Trend Rider' })).toBeHidden()
  await strategy.press('Enter')
  await expect(strategy).toHaveValue('Quiet Hours Reversal')
  // Choosing a strategy also fills in the instrument it is meant for.
  await expect(config(page).getByLabel('Instrument')).toHaveValue('USD_JPY')
  await config(page).getByLabel('Initial Capital').fill('25000')
  await start(page)

  const result = cards(page).first()
  await expect(result).toContainText('completed')
  await expect(result).toContainText('USD/JPY · H1')
  // The label and its number share a parent, so the step up with ".." reaches the number. A digit
  // from 1 to 9 rules out a run with zero trades.
  await expect(result.getByText('Total Trades').locator('..')).toContainText(/[1-9]/)

  // The figures are kept as shown, and the retest must reproduce them exactly. This holds only
  // while the same settings over the same candles give the same result.
  const figures = await result.getByRole('definition').allTextContents()
  await result.getByRole('button', { name: 'Retest' }).click()
  await expect(config(page).getByLabel('Initial Capital')).toHaveValue('25000')
  await start(page)
  await expect(cards(page)).toHaveCount(2)
  expect(await cards(page).first().getByRole('definition').allTextContents()).toEqual(figures)
})

test('a result belongs to the run that was started, whatever is chosen meanwhile', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/strategy?view=backtest')
  await configure(page, 'Quiet Hours Reversal')
  // Six seconds leave room to change the selection before the answer comes. The limit of one lets
  // the second run answer at normal speed.
  gateway.faults.add({ path: PATH, delayMs: 6000, times: 1 })
  await start(page)
  await expect(config(page).getByRole('button', { name: 'Cancel' })).toBeDisabled()
  // Escape must not close the dialog during a run: the next step picks a strategy inside it and
  // would otherwise find nothing.
  await page.keyboard.press('Escape')
  await choose(page, 'Patient Trend Rider')
  await expect(cards(page)).toContainText(['Quiet Hours Reversal'], { timeout: 20_000 })
  // The card has to describe the settings that were sent, not those in the dialog when the answer
  // arrives.
  await expect(cards(page).first()).toContainText('USD/JPY · H1')

  // No strategy is picked here, so the dialog has to have kept the choice made during the first
  // run.
  await page.getByRole('button', { name: 'Configure & Run' }).click()
  await start(page)
  await expect(cards(page)).toContainText(['Patient Trend Rider', 'Quiet Hours Reversal'])
  // The older run is the last card, and its Retest must bring back its own instrument in place of
  // the later selection.
  await cards(page).last().getByRole('button', { name: 'Retest' }).click()
  await expect(config(page).getByLabel('Instrument')).toHaveValue('USD_JPY')
})

test('a failed run says why, shows no figures and can be mended', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/strategy?view=backtest')
  await configure(page, 'Quiet Hours Reversal')
  const startDate = config(page).getByLabel('Start Date')
  // The original date is kept so that the form can be mended with a value known to work.
  const wanted = await startDate.inputValue()
  // This date lies after the end date the form proposes, which turns the period around and makes
  // the run fail.
  await startDate.fill('2030-01-01')
  await start(page)
  // The dialog stays open with the reason after a failure, so the date can be corrected on the
  // spot.
  await expect(config(page).getByRole('alert')).toContainText('has to end after it starts')
  await startDate.fill(wanted)
  await start(page)
  await expect(cards(page)).toContainText(['completed', 'failed'])
  await expect(cards(page).last()).toContainText('has to end after it starts')
  // Figures are rendered as definitions, so a count of zero shows that the failed run displays
  // none, not even zeros.
  await expect(cards(page).last().getByRole('definition')).toHaveCount(0)
})

test('a new strategy can be tested at once with its own stops', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/strategy?view=creator')
  await page.getByRole('button', { name: 'Build Custom Strategy' }).click()
  await page.getByRole('button', { name: /RSI Oversold/ }).click()
  await page.getByRole('button', { name: 'Preview & Create' }).click()
  await page.getByRole('button', { name: 'Create Strategy' }).click()
  await page.getByRole('button', { name: 'Backtest now' }).click()
  // The new strategy is already selected in the dialog, under the name its template gave it, so
  // the run can start without a choice.
  await expect(config(page)).toContainText('RSI Oversold/Overbought Strategy')
  await start(page)
  await expect(cards(page)).toContainText(['completed'])
})

test('a result is exported as it is shown', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/strategy?view=backtest')
  await configure(page, 'Quiet Hours Reversal')
  await config(page).getByRole('button', { name: 'Display Settings' }).click()
  await config(page).getByRole('button', { name: 'Show quick settings' }).click()
  await config(page).getByLabel('Preset').selectOption('Minimal')
  await config(page).getByRole('button', { name: 'Apply' }).click()
  await start(page)
  const figures = cards(page).getByRole('definition')
  // The Minimal preset leaves three figures, and the export below is compared with the first of
  // them.
  await expect(figures).toHaveCount(3)

  // The listener has to exist before the click, because the download may begin immediately.
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Export' }).click()
  await page.getByRole('menuitem', { name: 'Export as CSV' }).click()
  const file = await download
  expect(file.suggestedFilename()).toMatch(/^backtest_results_Quiet_Hours_Reversal_.*\.csv$/)
  const text = await readFile(await file.path(), 'utf8')
  const netProfit = (await figures.first().textContent())!.trim()
  // The row holds the amount as displayed and then without its dollar sign: "$120.50" on the card
  // becomes "Net Profit,$120.50,120.50".
  expect(text).toContain(`Net Profit,${netProfit},${netProfit.replace('$', '')}`)

  // The PDF export opens a report in a new window, so the test waits for a popup here and not for
  // a download.
  const report = page.waitForEvent('popup')
  await page.getByRole('button', { name: 'Export' }).click()
  await page.getByRole('menuitem', { name: 'Export as PDF' }).click()
  await expect((await report).getByRole('row', { name: 'Net Profit' })).toContainText(netProfit)
})

test('a suggestion of the assistant becomes a new strategy', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/strategy?view=backtest')
  await configure(page, 'Quiet Hours Reversal')
  await start(page)
  await page.getByRole('button', { name: 'Ask AI' }).click()
  await page.getByRole('button', { name: 'Apply to Strategy Form' }).click()
  const wizard = page.getByRole('dialog', { name: 'Create New Strategy' })
  await expect(wizard.getByLabel('Strategy Name')).toHaveValue('Quiet Hours Reversal Improved')
  await wizard.getByRole('button', { name: 'Preview & Create' }).click()
  await wizard.getByRole('button', { name: 'Create Strategy' }).click()
  await page.getByRole('button', { name: 'Backtest now' }).click()
  // The improved strategy has to inherit the instrument of the one it came from.
  await expect(config(page).getByLabel('Instrument')).toHaveValue('USD_JPY')
  await start(page)
  await expect(cards(page)).toContainText(['Quiet Hours Reversal Improved', 'Quiet Hours Reversal'])
})
