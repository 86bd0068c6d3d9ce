/*
 * Fills a fresh account with a made-up history by sending trades through the real broker
 * functions, so that balance, profits and closed trades agree with the market's quotes. A random
 * sequence seeded by the key decides instruments, sizes and durations; adding or moving a draw
 * changes the trades that follow.
 */
import { findInstrument } from '../market/instruments'
import { hash, randomFrom } from '../market/random'
import type { Account } from './account'
import type { Broker } from './createBroker'

const HOUR_MS = 3_600_000
const TRADED = ['EUR_USD', 'GBP_USD', 'USD_JPY', 'AUD_USD', 'EUR_JPY', 'USD_CAD']
const CLOSED_TRADES = 150
const HOURS_BETWEEN = 18
/** How often the sample trader is on the right side of the market. */
const SKILL = 0.62

export function sampleAccountNumber(key: string): string {
  // Padding keeps the middle group at seven digits: 1234 becomes 0001234.
  const digits = String(hash(key, 'account') % 10_000_000).padStart(7, '0')
  return `101-001-${digits}-001`
}

/** Some months of trading at the market's real prices, with some trades still open. */
export function addSampleTrades(
  account: Account,
  broker: Broker,
  key: string,
  now: number,
  nextId: () => string,
): void {
  const random = randomFrom(hash(key, 'trades'))
  const pick = () => TRADED[Math.floor(random() * TRADED.length)]!
  const size = () => 10_000 * (2 + Math.floor(random() * 11))

  for (let left = CLOSED_TRADES; left > 0; left--) {
    const opened = now - Math.round((left + random()) * HOURS_BETWEEN * HOUR_MS)
    const closed = opened + Math.round((0.5 + random() * 18) * HOUR_MS)
    const instrument = pick()
    // The comparison with `SKILL` binds tighter than `===`. A draw of 0.3 follows the market, long
    // if it rises and short if it falls; a draw of 0.8 does the opposite.
    const rises = broker.quote(instrument, closed).mid > broker.quote(instrument, opened).mid
    const units = size() * (rises === random() < SKILL ? 1 : -1)
    const opening = broker.fill(account, { instrument, units }, opened, nextId)
    // A refused order comes back as text and is skipped. Closing at once, before the next fill,
    // keeps earlier samples from being netted against later ones.
    if (typeof opening === 'object' && opening.opened) broker.close(account, opening.opened, closed)
  }

  // Trades were closed in the order of their opening, but durations overlap, so the newest-first
  // order has to be restored.
  account.closed.sort((one, other) => other.closed - one.closed)

  const open = [
    { instrument: 'EUR_USD', units: 80_000, hoursAgo: 6 },
    { instrument: 'USD_JPY', units: -50_000, hoursAgo: 2 },
  ]
  for (const { instrument, units, hoursAgo } of open) {
    broker.fill(
      account,
      { instrument, units, ...exits(instrument, units) },
      now - hoursAgo * HOUR_MS,
      nextId,
    )
  }
  account.orders.push({
    id: nextId(),
    instrument: 'GBP_USD',
    type: 'LIMIT',
    units: 40_000,
    price: priceAway('GBP_USD', -35),
    placed: now - HOUR_MS,
  })

  function exits(instrument: string, units: number) {
    const side = Math.sign(units)
    return {
      takeProfit: priceAway(instrument, 120 * side),
      stopLoss: priceAway(instrument, -80 * side),
    }
  }

  // Measures from the mid price at `now`, even for trades opened hours ago. For a short at 150.00
  // with a pip of 0.01, the exits lie at 148.80 and 150.80.
  function priceAway(instrument: string, pips: number): number {
    const { pip, digits } = findInstrument(instrument)!
    return Number((broker.quote(instrument, now).mid + pips * pip).toFixed(digits))
  }
}
