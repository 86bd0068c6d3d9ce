/*
 * Replays a past day on the hourly chart in Backtest Mode and compares what is drawn, as readChart
 * reports it, with values noted before each step. One long test carries its state along: the
 * newest bar and the room noted before the replay are the marks for the way back, and the bar and
 * line positions noted after playing are the marks for the cancelled and the finished drag. Each
 * step starts where the last one ended, so their order matters.
 */
import { readChart } from './drawnChart'
import { fingerOn } from './handOnChart'
import { expect, test } from './test'

test.use({ hasTouch: true })

test('a day is replayed and scrubbed unseen by live prices, which are back after it', async ({
  page,
  gateway,
  signUp,
}) => {
  await signUp()
  await page.goto('/chart?timeframe=H1')
  await page.getByRole('button', { name: 'Backtest Mode' }).click()
  const quote = page.locator('.quote-tile.buy')

  // The keys of closes are bar times in seconds, so the largest one is the newest bar drawn.
  const newestBar = async () =>
    Math.max(...Object.keys((await readChart(page))!.closes).map(Number))
  const room = async () => (await readChart(page))!.room
  await expect.poll(room).toBe(36)
  // Stepping back first gives a room other than the initial 36, so the check after "Back to live"
  // can tell a restored view from a reset one.
  await page.getByRole('button', { name: 'Previous Bar' }).click()
  await expect.poll(room).toBeLessThan(36)
  const view = await room()
  const today = await newestBar()
  // Thirty days before the newest bar, cut to a date in UTC. A date without a time also parses as
  // UTC, so midnight is the first second of that day.
  const day = new Date((today - 30 * 86_400) * 1000).toISOString().slice(0, 10)
  const midnight = Date.parse(day) / 1000

  await page.getByRole('button', { name: 'Playback Settings' }).click()
  await page.getByLabel('Go to Date').fill(day)
  await expect.poll(newestBar).toBeLessThanOrEqual(midnight)
  const start = await newestBar()
  await expect(quote).toContainText('N/A')
  await page.getByLabel('Playback Speed').fill('5')
  await page.getByRole('button', { name: 'Play/Pause' }).click()
  await expect.poll(newestBar).toBeGreaterThan(start + 4 * 3600)
  await page.getByRole('button', { name: 'Play/Pause' }).click()

  const line = page.getByTitle('Drag to another time')
  const placeOfLine = async () => Math.round((await line.boundingBox())!.x)
  const before = [await newestBar(), await placeOfLine()]
  const { x, y, width } = (await line.boundingBox())!
  const middle = x + width / 2

  const finger = await fingerOn(page)
  await finger.move(middle, y + 20)
  await finger.down()
  await finger.move(middle - 90, y + 20, { steps: 3 })
  // The line has to follow the finger by more than 60 of the 90 pixels first, or its return after
  // the cancel would prove nothing.
  await expect.poll(placeOfLine).toBeLessThan(before[1]! - 60)
  await finger.cancel()
  await expect.poll(placeOfLine).toBe(before[1])
  // A pointer that moves after the cancel must no longer drag the line.
  await page.mouse.move(middle - 200, y + 100)
  expect([await newestBar(), await placeOfLine()]).toEqual(before)

  await page.mouse.move(middle, y + 20)
  await page.mouse.down()
  await page.mouse.move(middle - 90, y + 20, { steps: 3 })
  await page.mouse.up()
  await expect.poll(newestBar).toBeLessThan(before[0]! - 10 * 3600)
  await expect.poll(async () => Math.abs((await placeOfLine()) - (before[1]! - 90))).toBeLessThan(7)

  await page.getByRole('button', { name: 'Back to live' }).click()
  await expect.poll(newestBar).toBeGreaterThanOrEqual(today)
  expect(await room()).toBe(view)

  await page.getByRole('button', { name: 'Rewind' }).click()
  await expect.poll(newestBar).toBeLessThan(today)
  await page.getByRole('button', { name: 'Play/Pause' }).click()
  await expect.poll(newestBar).toBeGreaterThanOrEqual(today)
  // A second close that differs from this one shows that prices are moving again, not just that
  // the last bar is back.
  const { lastClose } = (await readChart(page))!
  await expect.poll(async () => (await readChart(page))!.lastClose).not.toBe(lastClose)
  await expect(quote).not.toContainText('N/A')

  // The answer takes 1.5 seconds, so "Skip to Start" is pressed while the run is still under way
  // and the results arrive during a replay.
  gateway.faults.add({ path: '/api/v1/backtest', delayMs: 1500 })
  await page.getByRole('button', { name: 'Run', exact: true }).click()
  await page.getByRole('button', { name: 'Skip to Start' }).click()
  await expect.poll(newestBar).toBeLessThan(today)
  await expect(page.getByRole('region', { name: 'Backtest Results' })).toBeVisible()
  // The trades are in sight, with less room beside them than the newest candle gets.
  await expect.poll(room).toBeLessThan(5)
  expect(await newestBar()).toBeGreaterThanOrEqual(today)

  // As it was before the mode began.
  await page.getByRole('button', { name: 'Backtest Mode' }).click()
  await expect.poll(room).toBe(36)
})
