/*
 * Looks at what the pages with a chart have in common: the height they give it, the candles they
 * load and the choices they restore after a reload. Layout is measured in the browser at several
 * window sizes, while one test intercepts candle requests to tell a short read from a full
 * history.
 */
import { expect, test } from './test'

test('a chart takes the height that is left, and its time axis stays in sight', async ({
  page,
  signUp,
}) => {
  await signUp()
  // The trading page has more around its chart, so its share is lower. In a window 900 pixels
  // high, the plot must exceed 450 pixels on the dashboard and 315 on the trading page.
  for (const { path, smallestShare } of [
    { path: '/dashboard', smallestShare: 0.5 },
    { path: '/chart', smallestShare: 0.5 },
    { path: '/trading', smallestShare: 0.35 },
  ]) {
    await page.goto(path)
    for (const [width, height] of [
      [2560, 1440],
      [1440, 900],
      [1024, 768],
    ] as const) {
      // The window shrinks on a page that is already loaded, so the chart has to follow the resize
      // without a reload. The height is polled because that takes a moment.
      await page.setViewportSize({ width, height })
      const timeframes = page.getByRole('button', { name: '1d' })
      await expect(timeframes, `${path} at ${width}`).toBeInViewport({ ratio: 1 })
      const plot = page.locator('canvas').first()
      await expect
        .poll(async () => (await plot.boundingBox())!.height, `${path} at ${width}`)
        .toBeGreaterThan(height * smallestShare)
    }
  }
})

test('what the trading page reads of the day never passes for the history of a chart', async ({
  page,
  signUp,
}) => {
  await signUp()
  await page.goto('/trading')
  // The day's change has to be on screen first, so that its short read of daily candles has
  // already been answered when the route is set.
  await expect(page.getByText(/Today: [+-]/)).toBeVisible()
  await page.route('**/analysis/unified/EUR_USD', async (route) => {
    const { timeframe, candles_required: count } = route.request().postDataJSON() as {
      timeframe: string
      candles_required: number
    }
    // Requests for one or two daily candles pass, while a request for more is refused with 503.
    if (timeframe === 'D1' && count > 2) await route.fulfill({ status: 503, json: {} })
    else await route.continue()
  })
  await page.getByRole('button', { name: '1d' }).click()
  // The error must show. If the few candles read for the day were taken as the chart's history,
  // the chart would appear without one.
  await expect(page.getByRole('button', { name: 'Retry Connection' })).toBeVisible()
  await page.unroute('**/analysis/unified/EUR_USD')
  await page.getByRole('button', { name: 'Retry Connection' }).click()
  await expect(page.getByRole('button', { name: 'Retry Connection' })).toBeHidden()
})

test('a reload brings back the pair and the timeframe on show', async ({ page, signUp }) => {
  await signUp()
  await page.getByRole('button', { name: 'EUR/USD' }).click()
  await page.getByRole('button', { name: 'GBP/JPY' }).click()
  await page.getByRole('button', { name: '15m' }).click()
  await page.reload()
  await expect(page.getByRole('button', { name: 'GBP/JPY' })).toBeVisible()
  // The timeframe button may be visible whichever is chosen, so its pressed state is what proves
  // that 15m was restored.
  await expect(page.getByRole('button', { name: '15m' })).toHaveAttribute('aria-pressed', 'true')
})
