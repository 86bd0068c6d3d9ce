/*
 * Cuts the tick stream and fails the prices fetched over HTTP, then lets the clock run until the
 * ask price empties and its button locks, and checks that both recover.
 */
import { readChart } from './drawnChart'
import { expect, test } from './test'

test('no old price looks live while the gateway is away, and the ticks come back with it', async ({
  page,
  gateway,
  signUp,
}) => {
  await page.clock.install()
  await signUp()
  await page.goto('/trading')
  const ask = page.getByTitle('Buy at Ask — start MOM')
  await expect(ask).toContainText(/\d{3}/)
  await expect.poll(() => gateway.ticks.open).toContain('EUR_USD')

  gateway.faults.add({ path: /unified/, status: 503 })
  // Refused first, so that the page cannot reconnect right after the cut.
  gateway.ticks.refuse(true)
  gateway.ticks.cut()
  await page.clock.runFor(20_000)
  await expect(ask).not.toContainText(/\d/)
  await expect(ask).toBeDisabled()

  gateway.faults.clear()
  gateway.ticks.refuse(false)
  await page.clock.runFor(30_000)
  await expect.poll(() => gateway.ticks.open).toContain('EUR_USD')
  await expect(ask).toBeEnabled()
  await expect
    .poll(async () => {
      // The quote is read anew at each try because it moves. With 1.0850 and 1.0852 a close
      // between 1.0848 and 1.0854 passes.
      const { bid, ask: offer } = gateway.market.quote('EUR_USD')
      const chart = await readChart(page)
      return chart && chart.lastClose > bid - 0.0002 && chart.lastClose < offer + 0.0002
    })
    .toBe(true)
})
