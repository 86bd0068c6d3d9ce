/*
 * Compares what the chart really draws with the candles the gateway's market holds, through ticks,
 * switches of pair, zooming, failures and leaving the page. readChart supplies the drawn closes,
 * the price axis and the room to the right of the newest bar, and expectCandlesOf polls it until
 * the bars agree with the market. Tests that depend on exact prices or positions first silence the
 * tick stream, since a stray tick would move what they measure.
 */
import type { Page } from '@playwright/test'
import type { Gateway } from '../gateway/createGateway'
import type { Timeframe } from '../gateway/market/createMarket'
import { readChart } from './drawnChart'
import { expect, test } from './test'

const HISTORY = 300

const candleRequests = (instrument: string) => `/api/v1/analysis/unified/${instrument}`

/** Every bar has to be one of this pair and timeframe; the forming one follows the ticks. */
async function expectCandlesOf(
  { page, gateway }: { page: Page; gateway: Gateway },
  instrument: string,
  timeframe: Timeframe,
): Promise<void> {
  // The two newest bars are left out, so 298 of 300 are compared. That spares the forming candle
  // and the one before it, which may have closed only a moment ago.
  const past = gateway.market.candles(instrument, timeframe, HISTORY).slice(0, -2)
  const countWrongBars = async () => {
    // A chart that is not drawn yet counts as having no closes, so all bars are wrong and the poll
    // goes on. Market times are in milliseconds and the chart's keys in seconds, hence the
    // division by 1000.
    const closes = (await readChart(page))?.closes ?? {}
    return past.filter(({ time, close }) => closes[time / 1000] !== close).length
  }
  await expect.poll(countWrongBars, `bars that are not of ${instrument} ${timeframe}`).toBe(0)
}

async function choosePair(page: Page, pair: string): Promise<void> {
  await page.getByTitle('Change pair').click()
  // The pair's name can also stand on a button outside the picker; the last match is the entry in
  // the opened list.
  await page.getByRole('button', { name: pair, exact: true }).last().click()
}

test('the last bar and the price axis follow the ticks, and the view stays', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  // Of four hours, so that hardly ever a candle ends while this runs.
  await page.goto('/chart?timeframe=H4')
  await expectCandlesOf({ page, gateway }, 'EUR_USD', 'H4')
  // The stream must be open before the test sends its own tick, or nobody would receive it.
  await expect.poll(() => gateway.ticks.open).toEqual(['EUR_USD'])
  // From here on only this test makes prices.
  gateway.ticks.silence(true)
  // With candle requests failing, a new last price can have come only through the tick.
  gateway.faults.add({ path: candleRequests('EUR_USD'), status: 503 })
  const before = (await readChart(page))!
  // The price is put one percent above the top of the axis, so the axis has to grow to show it. A
  // top of 1.1 gives 1.111, rounded to five decimals.
  const mid = Math.round(before.axis.to * 1.01 * 1e5) / 1e5
  gateway.ticks.send('EUR_USD', {
    type: 'tick',
    instrument: 'EUR_USD',
    bid: mid - 0.0001,
    ask: mid + 0.0001,
    mid,
    time: new Date().toISOString(),
  })
  await expect.poll(async () => (await readChart(page))?.lastClose).toBe(mid)
  await expect.poll(async () => (await readChart(page))?.axis.to).toBeGreaterThanOrEqual(mid)
  // The axis may stretch for the new price, but the position along the time axis has to remain
  // where it was.
  expect((await readChart(page))?.room).toBe(before.room)
  // For a mid price of 1.111 the ask is 1.1111, shown with five decimals as 1.11110.
  await expect(page.getByText('Ask · Buy').locator('..')).toContainText((mid + 0.0001).toFixed(5))
})

test('a switch replaces every bar, also from the cache, and no late answer comes between', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/chart?instrument=GBP/USD&timeframe=H1&chartType=line')
  await expectCandlesOf({ page, gateway }, 'GBP_USD', 'H1')
  await choosePair(page, 'EUR/USD')
  await expectCandlesOf({ page, gateway }, 'EUR_USD', 'H1')
  // This pair was loaded a moment ago, so its bars may come from the cache and must replace the
  // others just as completely.
  await choosePair(page, 'GBP/USD')
  await expectCandlesOf({ page, gateway }, 'GBP_USD', 'H1')
  await expect(page).toHaveURL(/instrument=GBP/)

  // The AUD/USD answer is held back until USD/JPY has been chosen, so it arrives for a pair that
  // is no longer on show.
  gateway.faults.add({ path: candleRequests('AUD_USD'), delayMs: 1500 })
  const lateAnswer = page.waitForResponse((response) => response.url().includes('AUD_USD'))
  await choosePair(page, 'AUD/USD')
  await choosePair(page, 'USD/JPY')
  await expectCandlesOf({ page, gateway }, 'USD_JPY', 'H1')
  await lateAnswer
  // The page gets a moment to draw the late answer if it were going to. Checking at once could
  // pass before the mistake became visible.
  await page.waitForTimeout(300)
  await expectCandlesOf({ page, gateway }, 'USD_JPY', 'H1')
  // USD/JPY is quoted far above 50 and AUD/USD near 1, so this fails if the axis still spans the
  // prices of the earlier pair.
  expect((await readChart(page))!.axis.from).toBeGreaterThan(50)

  await page.getByRole('button', { name: '1d' }).click()
  await expectCandlesOf({ page, gateway }, 'USD_JPY', 'D1')
  await page.getByRole('button', { name: 'Chart Type' }).click()
  await page.getByRole('button', { name: 'Candlestick' }).click()
  await expectCandlesOf({ page, gateway }, 'USD_JPY', 'D1')
  await expect(page).toHaveURL(/instrument=USD\/JPY&timeframe=D1&chartType=candle/)
})

test('zooming and other bars keep what the user looks at in place', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/chart?timeframe=H4')
  await expectCandlesOf({ page, gateway }, 'EUR_USD', 'H4')
  gateway.ticks.silence(true)
  const { room, roomInPixels } = (await readChart(page))!
  const zoomIn = page.getByRole('button', { name: 'Zoom In' })
  for (let press = 0; press < 8; press++) await zoomIn.click()
  // Zooming widens the bars, so the same gap at the right edge holds fewer of them. Room therefore
  // falls below a third while the distance in pixels stays equal.
  await expect.poll(async () => (await readChart(page))!.room).toBeLessThan(room / 3)
  expect((await readChart(page))!.roomInPixels, 'right of the newest candle').toBe(roomInPixels)

  const plot = (await page.locator('.chart-container').boundingBox())!
  await page.mouse.move(plot.x + 100, plot.y + 100)
  await page.mouse.down()
  // Dragging to the right brings older candles into view. Room turns negative once the newest bar
  // has left the right edge.
  await page.mouse.move(plot.x + plot.width - 100, plot.y + 100, { steps: 5 })
  await page.mouse.up()
  await expect.poll(async () => (await readChart(page))!.room).toBeLessThan(0)
  // The chart may glide on after the release, so the reference position is taken once it has come
  // to rest.
  await page.waitForTimeout(500)
  const past = (await readChart(page))!.room
  await page.getByRole('button', { name: 'Zoom Out' }).click()
  await page.waitForTimeout(200)
  expect((await readChart(page))!.room, 'the candle at the right edge').toBeCloseTo(past)

  await page.getByRole('button', { name: 'Chart Type' }).click()
  await page.getByRole('button', { name: 'Line' }).click()
  await page.waitForTimeout(200)
  expect((await readChart(page))!.room, 'with a line instead of candles').toBeCloseTo(past)
})

test('a failed load covers the chart until the candles come, without another press', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  const path = candleRequests('USD_CAD')
  const heal = gateway.faults.add({ path, status: 503, body: { detail: 'Candles are late today' } })
  await page.goto('/chart?instrument=USD_CAD')
  const retry = page.getByRole('button', { name: 'Retry Connection' })
  await expect(page.getByText('Error: Candles are late today')).toBeVisible()
  // The fault is still active, so the press has to end with the error cover in place again.
  await retry.click()
  await expect(retry).toBeVisible()
  heal()
  // Nobody presses the button after the fault is lifted; the chart has to try again on its own
  // within the time allowed.
  await expect(retry).toBeHidden({ timeout: 20_000 })
  // The address names no timeframe, and M5 is what the chart falls back to.
  await expectCandlesOf({ page, gateway }, 'USD_CAD', 'M5')
  await expect(page.getByText('Candles are late today')).toBeHidden()
})

test('a chart that is left while it loads keeps nothing running', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  gateway.faults.add({ path: candleRequests('EUR_USD'), delayMs: 1000 })
  await page.goto('/chart')
  await expect.poll(() => gateway.ticks.open).toEqual(['EUR_USD'])
  const answer = page.waitForResponse(/unified\/EUR_USD/)
  await page.getByRole('button', { name: 'Ada', exact: true }).click()
  await page.getByRole('menuitem', { name: 'Profile' }).click()
  await answer
  // The stream has to close on leaving. It is checked again half a second after the late candles
  // arrived, because handling them could open it anew.
  await expect.poll(() => gateway.ticks.open).toEqual([])
  await page.waitForTimeout(500)
  expect(gateway.ticks.open).toEqual([])
})

test('a visitor is told that the chart needs a sign-in, and led there', async ({ page }) => {
  await page.goto('/chart')
  await expect(page.getByText('Authentication required to access market data')).toBeVisible()
  await page.getByRole('button', { name: 'Sign In' }).click()
  await expect(page).toHaveURL(/\/login$/)
})
