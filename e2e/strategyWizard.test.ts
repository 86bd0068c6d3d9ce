/*
 * Walks through the strategy wizard by template and by hand, up to the preview and in one case to
 * the save. The tests share openWizard, which leads to the open dialog, and previewIn, which finds
 * the summary where the finished rules are read. They check when a save request goes out, how a
 * typed formula is judged, and what a draft brings back.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from './test'

/**
 * The user has to be signed in already. The returned locator finds the dialog by its name at each
 * use, so it still works for a wizard opened again after a reload.
 */
async function openWizard(page: Page) {
  await page.goto('/strategy?view=creator')
  await page.getByRole('button', { name: 'Build Custom Strategy' }).click()
  const dialog = page.getByRole('dialog', { name: 'Create New Strategy' })
  await expect(dialog).toBeVisible()
  return dialog
}

const previewIn = (dialog: Locator) => dialog.getByRole('region', { name: 'Preview & Confirm' })

test('a template becomes a saved strategy, and nothing is saved before the preview', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  const dialog = await openWizard(page)
  // A function, because the list of requests grows: each call counts the saves up to that moment.
  // Other methods on the same path are left out.
  const saves = () =>
    gateway.requests.filter(
      ({ method, path }) => method === 'POST' && path === '/api/v1/strategies',
    )
  await dialog.getByRole('button', { name: 'MACD Momentum' }).click()
  // Each button names the step it leads to, so the loop fails if a step is missing or out of
  // order.
  for (const step of ['Add Indicators', 'Entry Rules', 'Exit & Risk', 'Preview']) {
    await dialog.getByRole('button', { name: `Next: ${step}` }).click()
  }
  await expect(previewIn(dialog)).toContainText('crosses_below(macd_line_0, macd_signal_0)')
  expect(saves()).toHaveLength(0)
  // Browsers send a request again by themselves when its connection breaks off.
  const broken = { dropConnection: true, afterwards: true, times: 1 }
  // The save takes effect and the connection then breaks once. The dialog must close all the same.
  gateway.faults.add({ method: 'POST', path: '/api/v1/strategies', ...broken })
  await dialog.getByRole('button', { name: 'Create Strategy' }).dblclick()
  await expect(dialog).toBeHidden()
  await expect(page.getByText('MACD Momentum Strategy').first()).toBeVisible()
  // One request in all: neither the second click nor the broken connection may lead to another.
  expect(saves()).toHaveLength(1)
})

test('a formula is judged as it is typed, and holds the strategy back while it is wrong', async ({
  page,
  signUp,
}) => {
  await signUp()
  const dialog = await openWizard(page)
  await dialog.getByLabel('Strategy Name').fill('Typed by hand')
  await dialog.getByRole('button', { name: 'Next: Add Indicators' }).click()
  await dialog.getByRole('button', { name: 'RSI', exact: true }).click()
  await dialog.getByRole('button', { name: 'Next: Entry Rules' }).click()
  await dialog.getByRole('button', { name: 'Add Entry Condition' }).click()
  const rule = dialog.getByRole('article', { name: 'Entry condition 1' })
  const formula = rule.getByRole('textbox')
  // The suggested condition already uses the indicator added before, under its numbered name.
  await expect(formula).toHaveValue('rsi_value_0 < 30')

  await formula.fill('')
  // Typed key by key, unlike fill, so the formula is judged at each unfinished stage as well.
  await formula.pressSequentially('rsi_value_0 < 25 AND rsi(close) > 1')
  await expect(rule).toContainText("Unsupported function call 'rsi'.")
  await dialog.getByRole('button', { name: 'Preview & Create' }).click()
  await expect(dialog.getByRole('alert')).toContainText('Entry Condition 1: Unsupported function')

  // Takes away the 14 characters of the wrong part one by one and leaves the space after AND.
  for (let count = 'rsi(close) > 1'.length; count > 0; count--) await formula.press('Backspace')
  await expect(formula).toHaveValue('rsi_value_0 < 25 AND ')
  await dialog.getByRole('button', { name: 'Entry Rules Guide' }).click()
  await dialog.getByRole('button', { name: 'close', exact: true }).click()
  // Typing goes on behind the inserted name. If the guide left the caret elsewhere, " > 1" would
  // land in the wrong place and the next check would fail.
  await formula.pressSequentially(' > 1')
  await expect(formula).toHaveValue('rsi_value_0 < 25 AND close > 1')
  await expect(rule).toContainText('Valid expression')
  await expect(dialog.getByRole('alert')).toBeHidden()
  await dialog.getByRole('button', { name: 'Preview & Create' }).click()
  await expect(previewIn(dialog)).toContainText('rsi_value_0 < 25 AND close > 1')
})

test('a draft outlasts a reload', async ({ page, signUp }) => {
  await signUp()
  const dialog = await openWizard(page)
  await dialog.getByRole('button', { name: 'Golden Cross' }).click()
  // A name that differs from the template's own shows later that the draft was loaded and not the
  // template.
  await dialog.getByLabel('Strategy Name').fill('Half done')
  await dialog.getByRole('button', { name: 'Save Draft' }).click()
  await page.getByRole('button', { name: 'OK' }).click()
  await page.reload()
  await page.getByRole('button', { name: 'Build Custom Strategy' }).click()
  await page.getByRole('button', { name: 'Load draft' }).click()
  await expect(dialog.getByLabel('Strategy Name')).toHaveValue('Half done')
  await dialog.getByRole('button', { name: 'Preview & Create' }).click()
  // The rules came back with the draft, not just its name.
  await expect(previewIn(dialog)).toContainText('sma_value_0 > sma_value_1')
})
