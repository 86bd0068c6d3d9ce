/*
 * Follows jobs of the AI optimizer and generator from the dialog that starts them to the strategy
 * library. The tests hold the gateway's own job object and change it in place: an earlier start
 * stands for waiting, another status for a cancellation. This works only after the job was started
 * through the page, since the gateway has none before.
 */
import type { Page } from '@playwright/test'
import type { Gateway } from '../gateway/createGateway'
import type { Job } from '../gateway/optimizer/jobs'
import type { UserStrategy } from '../gateway/strategies/userStrategies'
import { expect, PASSWORD, test } from './test'

/**
 * The user must have signed up already, otherwise there is nothing to take the data from.
 */
const dataOf = (gateway: Gateway, email: string) => gateway.users.findByEmail(email)!.data

/**
 * Takes the first job of the user, which is the right one as long as a test starts just one per
 * user.
 */
const jobOf = (gateway: Gateway, email: string) =>
  Object.values(dataOf(gateway, email).optimizerJobs as Record<string, Job>)[0]!

/**
 * Goes through the dialogs up to a job in the background and returns the object that the gateway
 * works with, not a copy, so that a test can change the job's course.
 */
async function startInBackground(page: Page, gateway: Gateway, email: string): Promise<Job> {
  await page.goto('/strategy?view=creator')
  await page.getByRole('tab', { name: 'Create Strategy (AI)' }).click()
  await page.getByRole('button', { name: 'Configure & Run Optimization' }).click()
  await page.getByPlaceholder('Choose a strategy to optimize...').click()
  await page.getByRole('option', { name: /Patient Trend Rider/ }).click()
  await page.getByLabel('Max iterations').fill('30')
  await page.getByRole('button', { name: 'Initialize AI Optimization' }).click()
  await page.getByRole('button', { name: 'Run in background' }).click()
  // The notice shows that the job has been started; looking it up sooner could find none.
  await expect(page.getByText('Optimization running in background')).toBeVisible()
  return jobOf(gateway, email)
}

test('an optimization left alone is found again after a reload and accepted', async ({
  page,
  gateway,
  signUp,
}) => {
  const email = await signUp()
  const job = await startInBackground(page, gateway, email)
  await page.goto('/trading')
  await expect(page.getByText('Optimization running in background')).toBeVisible()

  // As if the time that it needs had passed.
  job.started -= 3_600_000
  await expect(page.getByText('Optimization complete')).toBeVisible()
  await page.reload()
  await page.getByRole('button', { name: 'View results' }).click()
  const results = page.getByRole('region', { name: 'Optimization Results' })
  await expect(results.getByRole('table')).toContainText('Total Return')
  // Once the results have been opened, the notice must not offer them again.
  await expect(page.getByRole('button', { name: 'View results' })).toHaveCount(0)

  await results.getByRole('button', { name: 'Accept & overwrite base' }).click()
  await expect(results).toContainText('Applied to base strategy (accepted).')
  const strategies = dataOf(gateway, email).strategies as UserStrategy[]
  const strategy = strategies.find(({ name }) => name === 'Patient Trend Rider')!
  // Compares what the gateway stored, not what the page claims: the indicators are those of the
  // best result.
  expect(strategy.parameters.indicators).toEqual(job.best!.parameters.indicators)
  // Accepting must leave the strategy with its news filter too, not with the indicators alone.
  expect(strategy.parameters).toHaveProperty('news_filter')

  await page.reload()
  // After the reload the results are no longer open, so the finished job is picked by its name and
  // status.
  await page.getByRole('button', { name: /Patient Trend Rider.*completed/ }).click()
  await expect(results).toContainText('Applied to base strategy (accepted).')
})

test('the editor opens with an accepted result although its answer got lost', async ({
  page,
  gateway,
  signUp,
}) => {
  const job = await startInBackground(page, gateway, await signUp())
  job.started -= 3_600_000
  await page.getByRole('button', { name: 'View results' }).click()
  // With `afterwards` the gateway does the work and only then answers 504, so the strategy is
  // overwritten while the page can't know it. `times: 1` lets later requests through.
  gateway.faults.add({ path: /\/accept$/, status: 504, afterwards: true, times: 1 })
  await page.getByRole('button', { name: 'Accept & overwrite base' }).click()
  await expect(page.getByRole('alert')).toContainText('The outcome is unknown')

  // The period of the first indicator in the best result is enough to tell the accepted strategy
  // from the former one.
  const [average] = job.best!.parameters.indicators as { parameters: { period: number } }[]
  await page
    .getByRole('row', { name: /Patient Trend Rider/ })
    .getByRole('button', { name: 'Edit' })
    .click()
  const editor = page.getByRole('dialog', { name: 'Edit Strategy' })
  // An input's value is text, so the number is turned into a string.
  await expect(editor.getByLabel('Period').first()).toHaveValue(String(average!.parameters.period))
})

test('a job that was cancelled makes room for the next one', async ({ page, gateway, signUp }) => {
  const job = await startInBackground(page, gateway, await signUp())
  // Set behind the page's back, so the page has to notice by itself that the job has ended.
  job.status = 'cancelled'
  await expect(page.getByText('Optimization failed').first()).toBeVisible()
  await expect(page.getByRole('button', { name: 'Initialize AI Optimization' })).toBeEnabled()
})

test('nobody but its owner sees a job', async ({ page, gateway, signUp }) => {
  const email = await signUp()
  await startInBackground(page, gateway, email)
  // The menu's button bears the name of the user, which is why it differs between the two
  // sign-outs.
  const signOut = async (name: string) => {
    await page.getByRole('button', { name, exact: true }).click()
    await page.getByRole('menuitem', { name: 'Logout' }).click()
    // Waits for the sign-in form, so that the next user doesn't begin while the former is still
    // signed in.
    await expect(page.getByLabel('Password')).toBeVisible()
  }
  await signOut('Ada')
  await signUp({ name: 'Bert' })
  // The pattern covers the running, the complete and the failed notice alike.
  await expect(page.getByText(/^Optimization/)).toHaveCount(0)

  await signOut('Bert')
  await page.getByLabel(/Email/).fill(email)
  await page.getByLabel('Password').fill(PASSWORD)
  await page.getByRole('button', { name: 'Login' }).click()
  // The job has outlived its owner's sign-out, and the notice returns with the next sign-in.
  await expect(page.getByText('Optimization running in background')).toBeVisible()
})

test('a strategy of the AI joins the library although its dialog was left', async ({
  page,
  gateway,
  signUp,
}) => {
  const email = await signUp()
  await page.goto('/strategy?view=creator')
  await page.getByRole('tab', { name: 'Create Strategy (AI)' }).click()
  await page.getByRole('button', { name: 'Build Strategy with AI' }).click()
  await page.getByRole('button', { name: /RSI Reversion/ }).click()
  await page.getByRole('button', { name: 'Launch AI Strategy Generator' }).click()
  await expect(page.getByText('Iteration 0/15')).toBeVisible()
  // More than one button can have this name, and the last in the document is meant.
  await page.getByRole('button', { name: 'Run in background' }).last().click()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  // The dialog is gone by now, so the strategy has to reach the library without it.
  jobOf(gateway, email).started -= 3_600_000
  const created = page.getByRole('row', { name: /AI RSI Mean Reversion/ })
  // A generated strategy arrives switched off.
  await expect(created.getByRole('switch')).not.toBeChecked()
})
