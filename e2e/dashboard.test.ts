/*
 * Drives the dashboard in a browser right after sign-up, once for its prices and its pair picker
 * and once for its menus on a small screen. The first test silences the gateway's own ticks and
 * sends prices by hand, so that the figures on the page can be compared with known ones.
 */
import { expect, test } from './test'

test('a trader starts before a live quote and changes the pair by keyboard', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await expect(page).toHaveURL(/\/dashboard$/)
  const bid = page.getByText('Bid · Sell').locator('..')
  const ask = page.getByText('Ask · Buy').locator('..')
  await expect(bid).toContainText(/\d/)
  await expect(page.getByRole('button', { name: 'Bid · Sell' })).toHaveCount(0)

  gateway.ticks.silence(true)
  const tick = (bidPrice: number, askPrice: number) => ({
    type: 'tick',
    bid: bidPrice,
    ask: askPrice,
    time: new Date().toISOString(),
  })
  gateway.ticks.send('EUR_USD', tick(1.2345, 1.23468))
  await expect(bid).toContainText('1.23450')
  await expect(ask).toContainText('1.23468')
  // 1.23468 − 1.2345 is 0.00018, or 1.8 in steps of 0.0001. The yen pair below counts in steps of
  // 0.01, so 0.027 gives 2.7.
  await expect(page.getByText('1.8Spread')).toBeVisible()

  // The wait is set up before the keys are pressed; a request sent earlier than that would be
  // missed.
  const summary = page.waitForRequest(/dashboard\/summary\?symbol=GBP_JPY/)
  await page.getByRole('button', { name: 'EUR/USD' }).focus()
  await page.keyboard.press('Enter')
  await page.keyboard.type('gbp/j')
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('button', { name: 'GBP/JPY' })).toBeFocused()
  await summary
  // The old pair's stream must be closed as well, not just the new one opened.
  await expect.poll(() => gateway.ticks.open).toEqual(['GBP_JPY'])
  gateway.ticks.send('GBP_JPY', tick(196.4, 196.427))
  await expect(bid).toContainText('196.400')
  await expect(page.getByText('2.7Spread')).toBeVisible()
})

test('its menus stay within a phone and over the chart', async ({ page, signUp }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await signUp()
  for (const [title, name] of [
    ['Change pair', 'USD/CAD'],
    ['Chart Type', 'Line'],
  ] as const) {
    const opener = page.getByTitle(title)
    await opener.click()
    const choice = page.getByRole('button', { name, exact: true })
    // A ratio of 1 asks for the whole button, so a menu cut off at the edge fails.
    await expect(choice).toBeInViewport({ ratio: 1 })
    await choice.click()
    await expect(opener).toHaveAttribute('aria-expanded', 'false')
  }
})
