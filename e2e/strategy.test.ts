/*
 * Builds, edits, switches and deletes strategies through the page, and compares the result with
 * what the gateway has stored. Faults refuse a request, or let it take effect and lose the answer,
 * so that the page and the store could drift apart. Because storedStrategies gives access to the
 * gateway's own objects, a test can also change a strategy behind the page's back.
 */
import type { Page } from '@playwright/test'
import type { Gateway } from '../gateway/createGateway'
import type { UserStrategy } from '../gateway/strategies/userStrategies'
import type { StrategyIndicator } from '../src/core/types/strategies'
import { expect, test } from './test'

/**
 * The name may stand anywhere in the row. After a rename the row has to be looked up under its new
 * name, as the old locator no longer matches.
 */
const row = (page: Page, name: string) => page.getByRole('row').filter({ hasText: name })

/**
 * Hands out the stored array itself, not a copy: writing to it changes what the gateway serves
 * next. The email must belong to a registered user.
 */
const storedStrategies = (gateway: Gateway, email: string) =>
  gateway.users.findByEmail(email)!.data.strategies as UserStrategy[]

/**
 * Stops at the preview, so that the caller decides how "Create Strategy" is pressed. The template
 * fills in enough to skip the steps between.
 */
async function buildFromTemplate(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Build Custom Strategy' }).click()
  await page.getByRole('button', { name: /RSI Oversold/ }).click()
  await page.getByRole('button', { name: 'Preview & Create' }).click()
}

test('a refused strategy stays in the wizard, and a double click saves it once', async ({
  page,
  gateway,
  signUp,
}) => {
  const email = await signUp()
  await page.getByRole('link', { name: 'Strategy' }).click()
  await page.getByRole('button', { name: 'Build a Strategy' }).click()
  await buildFromTemplate(page)

  const path = '/api/v1/strategies'
  const refusal = { status: 422, body: { detail: 'Trading is paused' } }
  // Used up by the first save, so the double click below meets a gateway that accepts.
  gateway.faults.add({ method: 'POST', path, times: 1, ...refusal })
  const create = page.getByRole('button', { name: 'Create Strategy' })
  await create.click()
  await expect(page.getByText('Trading is paused')).toBeVisible()

  await create.dblclick()
  await page.getByRole('button', { name: 'Not now' }).click()
  const name = 'RSI Oversold/Overbought Strategy'
  await expect(row(page, name)).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // Counted in the store as well, because the page could show a single row for two saved
  // strategies.
  expect(
    storedStrategies(gateway, email).filter((strategy) => strategy.name === name),
  ).toHaveLength(1)
})

test('an edit starts from what is stored by now and keeps what the form does not show', async ({
  page,
  gateway,
  signUp,
}) => {
  const email = await signUp()
  await page.goto('/strategy?view=creator')
  await expect(row(page, 'London Breakout')).toBeVisible()
  // As another tab may have saved it meanwhile.
  const bands = storedStrategies(gateway, email)[0]!.parameters.indicators as StrategyIndicator[]
  // Changes the stored strategy after the list was loaded. The form shows 33 only if it asks the
  // gateway again instead of using the row's older data.
  bands[0]!.parameters = { period: 33, stddev: 2 }
  await row(page, 'London Breakout').getByRole('button', { name: 'Edit' }).click()
  await expect(page.getByLabel('Period', { exact: true })).toHaveValue('33')
  // A copy is needed here: an update made in place would change this object too, and the
  // comparison would then hold the result against itself.
  const before = structuredClone(storedStrategies(gateway, email)[0]!)
  await page.getByRole('textbox', { name: 'Strategy Name' }).fill('Morning Breakout')
  await page.getByRole('button', { name: 'Preview & Update' }).click()
  await page.getByRole('button', { name: 'Update Strategy' }).click()
  await expect(row(page, 'Morning Breakout')).toContainText('GBP/USD · M15')

  const after = storedStrategies(gateway, email)[0]!
  const { indicators, entry_conditions, exit_conditions, session } = before.parameters
  // Fields outside parameters must equal the earlier ones, save for the name and the time of the
  // update. The listed parameters replace the whole earlier object in the expectation, so others
  // may differ, while indicators, conditions and session must have survived a form that does not
  // show them.
  expect(after).toMatchObject({
    ...before,
    name: 'Morning Breakout',
    updated_at: after.updated_at,
    parameters: {
      indicators,
      entry_conditions,
      exit_conditions,
      session,
      instruments: ['GBP_USD'],
    },
  })
})

test('a switch shows what is so, also when the answer got lost', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/strategy?view=creator')
  const trader = row(page, 'Quiet Hours Reversal').getByRole('switch')
  await expect(trader).not.toBeChecked()
  // The gateway switches the strategy on and then answers 502, so the switch has to show the real
  // state and not the failed answer. The pattern also fits "deactivate", but the fault is spent
  // after one request.
  gateway.faults.add({ path: /activate$/, status: 502, afterwards: true, times: 1 })
  await trader.click()
  await expect(trader).toBeChecked()

  // This time nothing is carried out, so the switch has to stay on.
  gateway.faults.add({ path: /deactivate$/, status: 409, body: { detail: 'A trade is open' } })
  await trader.click()
  await expect(page.getByText('A trade is open')).toBeVisible()
  await expect(trader).toBeChecked()
})

test('the library belongs to the user who is signed in', async ({ page, signUp }) => {
  await signUp({ name: 'Ada' })
  await page.getByRole('link', { name: 'Strategy' }).click()
  await page.getByRole('button', { name: 'Build a Strategy' }).click()
  await row(page, 'London Breakout').getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect(row(page, 'London Breakout')).toHaveCount(0)

  await page.getByRole('button', { name: 'Ada', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Logout' }).click()
  await page.getByRole('link', { name: /Register|Sign up/i }).click()
  await signUp({ name: 'Ben' })
  await page.getByRole('link', { name: 'Strategy' }).click()
  await page.getByRole('button', { name: 'Build a Strategy' }).click()
  // The first user's deletion must not reach the second one, whose library still has its own copy.
  await expect(row(page, 'London Breakout')).toHaveCount(1)
})
