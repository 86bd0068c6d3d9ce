// @vitest-environment node
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createGateway, type Gateway } from '../createGateway'

/**
 * The fields that the checks below read. Replies are only cast to this, so a missing field shows
 * up as a failed expectation and not as a type error.
 */
interface Signal {
  signal_id: string
  signal_type: 'BUY' | 'SELL'
  symbol: string
  entry_price: number
  take_profit: number
  stop_loss: number
  created_at: string
}

/**
 * The clock stands still, so separate requests look at the same moment. At 18:02 UTC the two hours
 * of the live feed lie wholly within the day, which the comparison with the daily list depends on.
 */
const NOW = Date.parse('2026-03-04T18:02:00Z')
let gateway: Gateway
let headers: Record<string, string>

beforeAll(async () => {
  gateway = await createGateway({ now: () => NOW })
  const user = await gateway.users.add({ email: 'a@b.c', first_name: 'A', last_name: '' }, 'secret')
  const token = gateway.users.issueToken('access', user!, 60_000, 'session')
  headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
})
afterAll(() => gateway.close())

/**
 * Posts when there is a body and gets otherwise. The HTTP status isn't looked at: a reply without
 * signals comes back as undefined and fails where it is used.
 */
async function ask(path: string, body?: object): Promise<Signal[]> {
  const reply = await fetch(`${gateway.url}/api/v1/${path}`, {
    headers,
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  })
  return ((await reply.json()) as { signals: Signal[] }).signals
}

it('gives signals with exits on the right sides, in the past, and the same in every feed', async () => {
  const daily = await ask('iss/signals/generate_strategy_based', { symbol: 'ALL' })
  const executable = await ask('signals/executable?limit=200')
  const live = await ask('iss/realtime/latest?symbol=ALL&timeframe=ALL')
  for (const signal of [...daily, ...executable]) {
    // The sign lets one pair of checks serve both sides: a SELL at 1.1000 with its take profit at
    // 1.0950 gives -0.0050 * -1, which is above zero.
    const direction = signal.signal_type === 'BUY' ? 1 : -1
    expect((signal.take_profit - signal.entry_price) * direction).toBeGreaterThan(0)
    expect((signal.entry_price - signal.stop_loss) * direction).toBeGreaterThan(0)
    expect(Date.parse(signal.created_at)).toBeLessThanOrEqual(NOW)
  }
  expect(executable.length).toBeGreaterThan(20)
  expect(live.length).toBeGreaterThan(0)
  for (const signal of live) expect(daily).toContainEqual(signal)

  const euro = await ask('signals/executable?symbol=EUR_USD')
  expect(new Set(euro.map(({ symbol }) => symbol))).toEqual(new Set(['EUR_USD']))
  // The live feed runs from oldest to newest, so its last entry has the latest time; nothing is
  // later than that, hence the empty reply.
  const newest = live.at(-1)!.created_at
  expect(await ask(`iss/realtime/latest?since=${newest}`)).toEqual([])
})
