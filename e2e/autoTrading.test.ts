/*
 * Exercises starting and stopping automatic trading from its own page and from the profile switch.
 * The screen is compared with the gateway's request log, because a double click that looks
 * harmless could still have sent two starts. Faults stand in for lost answers, refusals and
 * unreadable sessions, and the page has to report what is known in each case instead of guessing.
 * A fault without a limit stays active until the function returned by add is called.
 */
import { expect, test } from './test'

const START = '/api/v1/auto-trading/start'
const STOP = '/api/v1/auto-trading/stop'

test('a double click starts one session, whose trades appear and can be closed', async ({
  page,
  signUp,
  gateway,
}) => {
  await signUp()
  await page.goto('/auto-trading')
  const main = page.getByRole('main')
  await expect(main.getByText('Inactive')).toBeVisible()
  await main.getByRole('button', { name: 'Start Trading' }).dblclick()
  await expect(page.getByText('Trading started successfully')).toBeVisible()
  await expect(main.getByRole('heading', { name: 'Sessions (1)' })).toBeVisible()
  await expect(page.getByRole('switch', { name: 'Auto-Trading' })).toBeChecked()
  // The heading "Sessions (1)" alone would not show a second start that the gateway turned down,
  // so the requests are counted as well.
  expect(gateway.requests.filter(({ path }) => path === START)).toHaveLength(1)

  const positions = main.getByRole('article').filter({ hasText: 'Floating P&L' })
  await expect(positions).not.toHaveCount(2)
  const count = await positions.count()
  await positions.first().getByRole('button', { name: 'Close trade' }).click()
  // The second click of the pair must not reach another trade: with three positions beforehand,
  // exactly two have to remain.
  await page.getByRole('button', { name: 'Confirm close' }).dblclick()
  await expect(page.getByText(/^Closed .* trade$/)).toBeVisible()
  await expect(positions).toHaveCount(count - 1)
})

test('a start whose answer is lost is told as running, a refused stop as running on', async ({
  page,
  signUp,
  gateway,
}) => {
  await signUp()
  await page.goto('/auto-trading')
  // The start takes effect but its answer is lost, twice in a row. The page must still find out
  // that trading runs, and a repeated attempt must not leave a second session behind.
  gateway.faults.add({ path: START, afterwards: true, dropConnection: true, times: 2 })
  await page.getByRole('button', { name: 'Start Trading' }).click()
  await expect(page.getByText('Trading started successfully')).toBeVisible({ timeout: 15_000 })
  await expect(page.getByRole('heading', { name: 'Sessions (1)' })).toBeVisible()

  // The refusal travels with HTTP status 200, so it can be recognised from the body alone. Code
  // that looked at the status would announce a stop that did not happen.
  const refusal = { status: 'error', message: 'The engine is busy' }
  const undo = gateway.faults.add({ path: STOP, status: 200, body: refusal })
  await page.getByRole('button', { name: 'Stop Trading' }).click()
  await expect(page.getByText(/The engine is busy/)).toBeVisible()
  await expect(page.getByText('Trading stopped')).toBeHidden()
  undo()

  await page.goto('/profile')
  const toggle = page.getByRole('switch', { name: 'Auto-Trading' })
  // The refused stop has left the session running, and another page has to show that too before
  // the switch really turns it off.
  await expect(toggle).toBeChecked()
  await toggle.click()
  await expect(page.getByText('Auto-Trading is off')).toBeVisible()
  await expect(toggle).not.toBeChecked()
})

test('while the sessions cannot be read, nothing starts and nothing reads as stopped', async ({
  page,
  signUp,
  gateway,
}) => {
  await signUp()
  await page.goto('/auto-trading')
  await page.getByRole('button', { name: 'Start Trading' }).click()
  await expect(page.getByRole('button', { name: 'Stop Trading' })).toBeVisible()
  // This fault is not lifted again, so the reload further down meets it as well.
  gateway.faults.add({ path: '/api/v1/auto-trading/sessions', status: 500 })
  const main = page.getByRole('main')
  await main.getByRole('button', { name: 'Refresh', exact: true }).first().click()
  await expect(page.getByText('Trading when last seen')).toBeVisible()
  // An earlier reading showed a running session, so stopping stays possible although the refresh
  // failed.
  await expect(page.getByRole('button', { name: 'Stop Trading' })).toBeEnabled()

  // A reload discards what the page had seen. With no reading at all, the state is unknown and a
  // start could duplicate a running session, hence the disabled button.
  await page.reload()
  await expect(page.getByText('Not known yet')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Start Trading' })).toBeDisabled()
})

test('saved risk settings hold after a reload, and a slow double click switches trading off once', async ({
  page,
  signUp,
  gateway,
}) => {
  await signUp()
  await page.goto('/auto-trading')
  const openSetup = () => page.getByRole('tab', { name: 'Setup' }).click()
  const risk = page.getByLabel('Max Risk / Trade (%)')
  await openSetup()
  await risk.fill('0.7')
  await page.getByRole('button', { name: 'Save Risk Settings' }).click()
  await expect(page.getByText('Risk settings saved successfully')).toBeVisible()
  await page.reload()
  // The reload also resets the chosen tab, so Setup has to be opened again before the field can be
  // read.
  await openSetup()
  await expect(risk).toHaveValue('0.7')

  const toggle = page.getByRole('switch', { name: 'Auto-Trading' })
  await toggle.click()
  await expect(page.getByText('Auto-Trading is on')).toBeVisible()
  // Both clicks come from within the page: a slow machine must not draw them apart.
  await toggle.evaluate(async (element: HTMLElement) => {
    element.click()
    // Polling every 20 ms places the second click right after the switch first reads as off, while
    // the stop may still be settling.
    while (element.getAttribute('aria-checked') === 'true') {
      await new Promise((resolve) => setTimeout(resolve, 20))
    }
    element.click()
  })
  await expect(page.getByText('Auto-Trading is off')).toBeVisible()
  // The single start belongs to the first press of the switch. A second one would mean that the
  // late click had turned trading on again.
  expect(gateway.requests.filter(({ path }) => path === START)).toHaveLength(1)
})
