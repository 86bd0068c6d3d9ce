/*
 * Runs the page on an installed clock, so that minutes of polling pass quickly, and watches from
 * two sides: the health dot on the page and the list of requests the gateway keeps. The second
 * test counts requests by path on two pages and after signing out. On the pages each count is held
 * against a table of limits, after signing out against nothing at all.
 */
import { expect, test } from './test'

test('the health dot turns when the gateway fails, and back when it recovers', async ({
  page,
  gateway,
  signUp,
}) => {
  // Installed before signUp opens the page, so the timers the page sets while loading obey this
  // clock too.
  await page.clock.install()
  await signUp()
  const dot = page.getByRole('button', { name: 'System health' })
  await expect(dot).toHaveAccessibleName(/All systems operational/)

  gateway.faults.add({ path: /health$/, status: 503 })
  await page.clock.runFor(30_000)
  await expect(dot).toHaveAccessibleName(/Some systems degraded/)
  await dot.hover()
  await expect(page.getByText('Backend: Disconnected')).toBeVisible()
  // New connections are refused before the open ones are cut; the other way round the page could
  // reconnect in between.
  gateway.ticks.refuse(true)
  gateway.ticks.cut()
  await expect(dot).toHaveAccessibleName(/System outage detected/)

  gateway.faults.clear()
  gateway.ticks.refuse(false)
  await page.clock.runFor(30_000)
  await expect(dot).toHaveAccessibleName(/All systems operational/)
})

/** How often two minutes may ask for each thing, whatever page is open. */
const everywhere = {
  // Whether a session trades by itself stands beside every page.
  'auto-trading/sessions': 5,
  'user/accounts/#/data': 25,
  'brokers/oanda/accounts/#/open-trades': 25,
  'system/health': 5,
  'market/health': 5,
  // The panel of signals lists them beside every page.
  'signals/executable': 6,
  'iss/realtime/latest': 5,
  'iss/signals/generate_strategy_based': 1,
  'signals/pipeline/health': 2,
}
const dashboard = {
  ...everywhere,
  'dashboard/summary': 5,
  'dashboard/health': 5,
  'market/movers': 2,
  // Only while the tick stream is silent.
  'analysis/unified/EUR_USD': 25,
}

test('each page refreshes what it shows, and nobody refreshes after signing out', async ({
  page,
  gateway,
  signUp,
}) => {
  // Holds the request objects themselves, so two requests for one address count apart. Failed ones
  // must leave it too, or the wait for an empty set would not end.
  const underWay = new Set<unknown>()
  page.on('request', (request) => underWay.add(request))
  page.on('requestfinished', (request) => underWay.delete(request))
  page.on('requestfailed', (request) => underWay.delete(request))

  async function passTwentySeconds(): Promise<void> {
    // Answers arrive in real time, which the page's clock does not hurry. Waiting for them after
    // each step lets a poll that restarts after its answer keep its pace.
    await page.clock.runFor(20_000)
    await expect.poll(() => underWay.size, { intervals: [50] }).toBe(0)
  }

  async function requestsInTwoMinutes(): Promise<Record<string, number>> {
    // What a page loads when it opens is no background refresh.
    await passTwentySeconds()
    const first = gateway.requests.length
    for (let part = 0; part < 6; part++) await passTwentySeconds()
    const counts: Record<string, number> = {}
    for (const { path } of gateway.requests.slice(first)) {
      // Account numbers become "#", so one limit fits any account:
      // "/api/v1/user/accounts/101-001-1-001/data" counts as "user/accounts/#/data".
      const name = path.replace('/api/v1/', '').replace(/(oanda_)?\d{3}-[\d-]+/, '#')
      if (name !== 'logs/frontend') counts[name] = (counts[name] ?? 0) + 1
    }
    return counts
  }

  function expectWithin(counts: Record<string, number>, limits: Record<string, number>): void {
    // An empty count would keep within all limits, so one known poll has to be there as proof that
    // refreshing went on.
    expect(Object.keys(counts)).toContain('system/health')
    for (const [name, count] of Object.entries(counts)) {
      // A path without a limit may not be asked for even once.
      expect(count, name).toBeLessThanOrEqual(limits[name] ?? 0)
    }
  }

  await page.clock.install()
  await signUp()
  await expect(page).toHaveURL(/dashboard/)
  expectWithin(await requestsInTwoMinutes(), dashboard)

  const menu = page.getByRole('button', { name: 'Ada', exact: true })
  await menu.click()
  await page.getByRole('menuitem', { name: 'Profile' }).click()
  await expect(page).toHaveURL(/profile/)
  expectWithin(await requestsInTwoMinutes(), everywhere)

  await menu.click()
  await page.getByRole('menuitem', { name: 'Logout' }).click()
  await expect(page).toHaveURL(/login/)
  expect(await requestsInTwoMinutes()).toEqual({})
})
