import type { Page } from '@playwright/test'
import { expect, test } from './test'

const PATH = '/api/v1/backtest'
const config = (page: Page) => page.getByRole('dialog', { name: 'Configure & Run Backtest' })
const cards = (page: Page) => page.getByRole('article').filter({ has: page.getByText('Retest') })

async function configure(page: Page, strategy: string): Promise<void> {
  await page.getByRole('button', { name: 'Configure & Run' }).click()
  await choose(page, strategy)
}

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
  await configure(page, 'Quiet Hours Reversal')
  await expect(config(page).getByLabel('Instrument')).toHaveValue('USD_JPY')
  await config(page).getByLabel('Initial Capital').fill('25000')
  await start(page)

  const result = cards(page).first()
  await expect(result).toContainText('completed')
  await expect(result).toContainText('USD/JPY · H1')
  await expect(result.getByText('Total Trades').locator('..')).toContainText(/[1-9]/)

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
  gateway.faults.add({ path: PATH, delayMs: 1500, times: 1 })
  await start(page)
  await expect(config(page).getByRole('button', { name: 'Cancel' })).toBeDisabled()
  await page.keyboard.press('Escape')
  await choose(page, 'Patient Trend Rider')
  await expect(cards(page)).toContainText(['Quiet Hours Reversal'])
  await expect(cards(page).first()).toContainText('USD/JPY · H1')

  await page.getByRole('button', { name: 'Configure & Run' }).click()
  await start(page)
  await expect(cards(page)).toContainText(['Patient Trend Rider', 'Quiet Hours Reversal'])
  await cards(page).last().getByRole('button', { name: 'Retest' }).click()
  await expect(config(page).getByLabel('Instrument')).toHaveValue('USD_JPY')
})

test('a failed run says why, shows no figures and can be mended', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/strategy?view=backtest')
  await configure(page, 'Quiet Hours Reversal')
  const startDate = config(page).getByLabel('Start Date')
  const wanted = await startDate.inputValue()
  await startDate.fill('2030-01-01')
  await start(page)
  await expect(config(page).getByRole('alert')).toContainText('has to end after it starts')
  await startDate.fill(wanted)
  await start(page)
  await expect(cards(page)).toContainText(['completed', 'failed'])
  const figures = await cards(page).last().getByRole('definition').allTextContents()
  expect(new Set(figures.map((text) => text.trim()))).toEqual(new Set(['—']))
})

test('a new strategy can be tested at once with its own stops', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/strategy?view=creator')
  await page.getByRole('button', { name: 'Build Custom Strategy' }).click()
  await page.getByRole('button', { name: /RSI Oversold/ }).click()
  await page.getByRole('button', { name: 'Preview & Create' }).click()
  await page.getByRole('button', { name: 'Create Strategy' }).click()
  await page.getByRole('button', { name: 'Backtest now' }).click()
  await expect(config(page)).toContainText('RSI Oversold/Overbought Strategy')
  await start(page)
  await expect(cards(page)).toContainText(['completed'])
})
