/*
 * Follows orders, cancellations and broker credentials through the browser, both when all goes
 * well and when answers are late, lost or doubled. The usual pattern is to sign up, open the page,
 * set a fault in the gateway, act, and then compare what the page says with `gateway.requests`,
 * the record of what reached the server. Faults must be in place before the click they are meant
 * for. The last two tests let a second user follow the first, on the same page and in another tab.
 */
import { expect, test } from './test'

/**
 * Ends at `/orders`, so a path that goes on to a single order is not counted as placing one.
 */
const ORDERS = /\/accounts\/[^/]+\/orders$/
const TOKEN = 'a-token-that-could-be-genuine'

test('credentials are tested, saved, followed and deleted', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/settings/brokerage')
  const sidebar = page.getByRole('complementary', { name: 'Account' })
  const token = page.getByLabel('API Access Token')
  await expect(sidebar.getByText('Connected to: OANDA')).toBeVisible()

  await token.fill('wrong')
  await page.getByRole('button', { name: 'Test Connection' }).click()
  await expect(page.getByText('Connection Test Failed')).toBeVisible()
  await expect(page.getByText('The access token is not valid')).toBeVisible()

  await token.fill(TOKEN)
  await page.getByLabel('Environment').selectOption('Live Trading')
  await page.getByLabel('Account ID *').fill('001-001-7654321-001')
  await page.getByRole('button', { name: 'Test Connection' }).click()
  await expect(page.getByRole('heading', { name: 'Connection Test Successful' })).toBeVisible()
  await page.getByRole('button', { name: 'Update Credentials' }).click()
  await expect(page.getByText('Credentials saved')).toBeVisible()
  // Once saved, the token must be gone from the form.
  await expect(token).toHaveValue('')
  // An account's id is the broker's name joined to the account number.
  await expect(sidebar.getByLabel('Select Account')).toHaveValue('oanda_001-001-7654321-001')
  await expect(sidebar.getByText('Live', { exact: true })).toBeVisible()

  await page.getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('button', { name: 'Delete Credentials Only' }).click()
  await expect(page.getByText('Credentials deleted')).toBeVisible()
  await expect(sidebar.getByLabel('Select Account')).toHaveValue('demo')
  await expect(sidebar.getByRole('option')).toHaveCount(1)
  // The storage state covers cookies and local storage, so the token must have been left in
  // neither.
  expect(JSON.stringify(await page.context().storageState())).not.toContain(TOKEN)
})

test('an order is placed, seen among the positions and closed', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/trading')
  // A locator searches afresh at each use, so it can be made before the position exists and still
  // prove at the end that it is gone.
  const positions = page.getByRole('row', { name: /AUD_USD/ })
  await expect(page.getByRole('row', { name: /EUR_USD/ })).toBeVisible()

  await page.getByRole('button', { name: 'Bid · Sell' }).click()
  await page.getByLabel('Instrument').fill('AUD_USD')
  await page.getByLabel('Units').fill('2500')
  await page.getByRole('button', { name: 'Place Market Order' }).click()
  await expect(page.getByText('Order placed successfully!')).toBeVisible()
  // A sale shows as negative units: 2500 sold reads -2500.
  await expect(positions.getByRole('cell', { name: '-2500' })).toBeVisible()

  await positions.getByRole('button', { name: 'Close' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Close Position' }).click()
  await expect(positions).toHaveCount(0)
})

test('the ticket is for the pair that the chart shows, and for no old price', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/trading')
  await page.getByRole('button', { name: 'EUR/USD' }).click()
  await page.getByText('USD/JPY', { exact: true }).click()
  await expect(page.getByLabel('Instrument')).toHaveValue('USD_JPY')
  const submit = page.getByRole('button', { name: 'Place Market Order' })
  await submit.click()
  // Yen pairs are quoted to three decimals, which the pattern insists on.
  await expect(page.getByText(/^Buy 1,000 USD\/JPY at \d+\.\d{3}$/)).toBeVisible()
  await expect(page.getByRole('row', { name: /USD_JPY/ })).not.toHaveCount(0)

  // Both ways for a price to arrive are closed, the candle readings and the stream of ticks. New
  // streams are refused before the present one is cut, otherwise the page could reconnect in
  // between.
  gateway.faults.add({ path: /unified/, status: 503 })
  gateway.ticks.refuse(true)
  gateway.ticks.cut()
  // The last price has to age before the page calls it out of date, so this waits longer than
  // usual.
  await expect(page.getByText('The price of USD/JPY is out of date')).toBeVisible({
    timeout: 20_000,
  })
  await expect(submit).toBeDisabled()
})

test('a pending order is cancelled once the user agrees', async ({ page, signUp }) => {
  await signUp()
  await page.goto('/trading')
  const order = page.getByRole('row', { name: /LIMIT/ })
  await order.getByRole('button', { name: 'Cancel' }).click()
  await page.getByRole('button', { name: 'Keep Order' }).click()
  // Keeping the order closes the dialog and gives the focus back to the button that opened it,
  // which matters to keyboard users.
  await expect(order.getByRole('button', { name: 'Cancel' })).toBeFocused()
  await order.getByRole('button', { name: 'Cancel' }).click()
  await page.getByRole('button', { name: 'Cancel Order' }).click()
  await expect(page.getByText('No pending orders.')).toBeVisible()
})

test('a cancellation passes by readings that hang', async ({ page, gateway, signUp }) => {
  await signUp()
  await page.goto('/trading')
  const order = page.getByRole('row', { name: /LIMIT/ })
  // The order must be on the page before the readings hang, because it could not be loaded
  // afterwards.
  await expect(order).toBeVisible()
  gateway.faults.add({ method: 'GET', path: /^\/api\//, hang: true })
  gateway.faults.add({ path: /unified/, hang: true })
  // Browsers open only about six HTTP/1.1 connections to one host. Six changes of timeframe start
  // enough hanging readings to fill them, and the cancellation would then wait in the queue unless
  // the page gives some up.
  for (const timeframe of ['1m', '5m', '15m', '30m', '4h', '1d']) {
    await page.getByRole('button', { name: timeframe, exact: true }).click()
  }
  await order.getByRole('button', { name: 'Cancel' }).click()
  await page.getByRole('button', { name: 'Cancel Order' }).click()
  // Readings under `/api/` still hang, so the row has to go without waiting for a fresh list.
  await expect(order).toHaveCount(0, { timeout: 3000 })
})

test('an order that the margin cannot carry is refused with that reason', async ({
  page,
  signUp,
}) => {
  await signUp()
  await page.goto('/trading')
  await page.getByLabel('Units').fill('50000000')
  await page.getByRole('button', { name: 'Place Market Order' }).click()
  await expect(page.getByText('Order failed: Insufficient margin')).toBeVisible()
  await expect(page.getByText('Order placed successfully!')).toBeHidden()
})

test('an order whose answer gets lost is neither called placed nor failed', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/trading')
  await page.getByLabel('Instrument').fill('AUD_USD')
  // The fault strikes after the gateway has carried the order out: the position exists, but the
  // browser sees a broken connection instead of an answer.
  gateway.faults.add({ method: 'POST', path: ORDERS, afterwards: true, dropConnection: true })
  // Found by its type, so the locator holds whatever the button's label says while the order is
  // uncertain.
  const submit = page.locator('button[type=submit]')
  await submit.click()
  await expect(page.getByText('your account shows the order').first()).toBeVisible()
  await expect(page.getByRole('row', { name: /AUD_USD/ })).toHaveCount(1)
  await expect(submit).toBeEnabled()
  // One request alone may have gone out. Sending the order again to find out what became of it
  // could place it twice.
  expect(gateway.requests.filter(({ path }) => ORDERS.test(path))).toHaveLength(1)
})

test('a double click, a held key, a turn of the wheel and a comma do not change what is ordered', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/trading')
  const orders = () => gateway.requests.filter(({ path }) => ORDERS.test(path)).length
  const submit = page.getByRole('button', { name: 'Place Market Order' })
  await submit.dblclick()
  // The button is enabled again once the order is settled, so a second request from the double
  // click would have been recorded by now.
  await expect(submit).toBeEnabled()
  expect(orders()).toBe(1)

  await page.getByLabel('Units').focus()
  // Playwright marks a repeated `down` without an `up` as a held key. Forty presses 33 ms apart
  // last about 1.3 seconds, and only the first may send an order: one from the double click plus
  // one makes two.
  for (let press = 0; press < 40; press++) {
    await page.keyboard.down('Enter')
    await page.waitForTimeout(33)
  }
  expect(orders()).toBe(2)

  await page.getByLabel('Units').click()
  // Browsers may step a focused number field with the wheel. The field has to lose the focus, and
  // its 1000 units must stay.
  await page.mouse.wheel(0, 300)
  await expect(page.getByLabel('Units')).not.toBeFocused()
  await expect(page.getByLabel('Units')).toHaveValue('1000')

  // A comma followed by three digits separates thousands, as in 12,000, unless the number begins
  // with a lone zero: 0,125 is a decimal fraction like 1,5.
  for (const [typed, value] of [
    ['1,5', '1.5'],
    ['0,125', '0.125'],
    ['12,000', '12000'],
  ] as const) {
    await page.getByLabel('Units').fill('')
    // Typed key by key, because `fill` would set the whole text at once and pass by the handling
    // of single keys.
    await page.getByLabel('Units').pressSequentially(typed)
    await expect(page.getByLabel('Units')).toHaveValue(value)
  }
})

test('a double click on a dialog presses nothing beneath it', async ({ page, gateway, signUp }) => {
  await page.setViewportSize({ width: 800, height: 900 })
  await signUp()
  await page.goto('/trading')
  const submit = page.getByRole('button', { name: 'Place Market Order' })
  await expect(submit).toBeEnabled()
  await page.getByRole('button', { name: 'Close' }).first().click()
  const agree = page.getByRole('dialog').getByRole('button', { name: 'Close Position' })
  const { x, y, width, height } = (await agree.boundingBox())!
  const centre: [number, number] = [x + width / 2, y + height / 2]
  // Puts the order button right beneath the dialog's button. Shifting it 40 px left and 20 px up
  // from the centre makes the pointer fall inside it, so a second click that slips through a
  // closed dialog would place an order.
  await submit.evaluate((button, [left, top]) => {
    Object.assign(button.style, { position: 'fixed', left: `${left - 40}px`, top: `${top - 20}px` })
  }, centre)
  await page.mouse.dblclick(...centre, { delay: 60 })
  await expect(page.getByText('Position Closed')).toBeVisible()
  // Closing a position does not use the orders path, so the list stays empty unless the click went
  // through.
  expect(gateway.requests.filter(({ path }) => ORDERS.test(path))).toEqual([])
})

test('an order that the browser has sent twice is not called placed', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/trading')
  const submit = page.getByRole('button', { name: 'Place Market Order' })
  await submit.click()
  await expect(submit).toBeEnabled()
  // The connection has served before, so the browser tries again by itself.
  gateway.faults.add({
    method: 'POST',
    path: ORDERS,
    afterwards: true,
    dropConnection: true,
    times: 1,
  })
  await submit.click()
  // The fault counts once, so the browser's own second attempt is carried out and answered
  // normally. One click has then led to two orders.
  await expect(page.getByText('seems to have been placed twice').first()).toBeVisible()
})

test('the next user on the page sees and touches nothing of the one before', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp({ name: 'Anna' })
  await page.goto('/trading')
  await expect(page.getByRole('row', { name: /EUR_USD/ })).toBeVisible()
  // Anna's account number serves below as the trace to look for in Ben's page and requests.
  const number = (await page.getByText(/^\d{3}-\d{3}-\d{7}-\d{3}$/).textContent())!

  // Takes over the promise's `resolve`, so the test decides when the answer may go on. The empty
  // function only holds the place until then.
  let letAnswerPass = () => {}
  const isBenIn = new Promise<void>((resolve) => (letAnswerPass = resolve))
  await page.route(ORDERS, async (order) => {
    // The order is fetched at once and really placed for Anna. Just its answer is held back until
    // Ben has signed in.
    const response = await order.fetch()
    await isBenIn
    await order.fulfill({ response })
  })
  await page.getByRole('button', { name: 'Place Market Order' }).click()

  await page.getByRole('button', { name: 'Anna' }).click()
  await page.getByRole('menuitem', { name: 'Logout' }).click()
  await page.getByRole('link', { name: 'Register' }).click()
  // Taken after Anna has left, so that her own earlier requests do not count against the page.
  const signedOut = Date.now()
  await page.getByLabel('First Name').fill('Ben')
  await page.getByLabel('Email').fill('ben@example.com')
  await page.getByLabel('Password').fill('another password')
  await page.getByRole('button', { name: 'Register' }).click()
  await expect(page.getByText('Connected to: OANDA')).toBeVisible()

  // Waiting begins before the answer is released, or it might slip past.
  const lateAnswer = page.waitForResponse(ORDERS)
  letAnswerPass()
  await (await lateAnswer).finished()
  // `toBeHidden` passes at once if the message is not there yet, so the page first gets time to
  // react to the late answer.
  await page.waitForTimeout(300)
  await expect(page.getByText('Order placed successfully!')).toBeHidden()
  await expect(page.locator('body')).not.toContainText(number)
  const later = gateway.requests.filter(({ time }) => time > signedOut)
  expect(later.filter(({ path }) => path.includes(number))).toEqual([])
})

test('a tab shows and trades nothing once somebody else has signed in', async ({
  page,
  context,
  signUp,
}) => {
  await signUp({ name: 'Anna' })
  await page.goto('/trading')
  await expect(page.getByRole('row', { name: /EUR_USD/ })).toBeVisible()
  // With this answer the browser stays on the old page, as it does while a reload is slow.
  await page.route('**/trading', (reload) => reload.fulfill({ status: 204 }))
  // Pages of one context share cookies and storage, so signing out here also ends what the first
  // tab relies on.
  const second = await context.newPage()
  await second.goto('/')
  await second.getByRole('button', { name: 'Anna' }).click()
  await second.getByRole('menuitem', { name: 'Logout' }).click()
  await signUp({ page: second, name: 'Ben' })
  // Locators would wait for the reload.
  const text = () => page.evaluate(() => document.body.innerText)
  // The first tab has to clear itself of Anna's name, her positions and the buttons to close them,
  // without being touched.
  await expect.poll(text).not.toMatch(/Anna|EUR_USD|Close/)
})
