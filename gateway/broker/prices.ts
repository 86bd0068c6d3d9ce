import type { Market } from '../market/createMarket'
import { findInstrument, type Instrument } from '../market/instruments'
import { TICK_MS } from '../market/minutes'

const MINUTE_MS = 60_000
/** Part of a position's worth that has to lie on the account. */
const MARGIN_RATE = 0.02

/** The moment at which a price is reached: bid or ask, coming from below or from above. */
export interface Trigger {
  side: 'bid' | 'ask'
  rising: boolean
  price: number
}

export function createPrices(market: Market) {
  function instrumentOf(code: string): Instrument {
    return findInstrument(code)!
  }

  /** Dollars for one unit of a currency. */
  function dollars(currency: string, at: number): number {
    if (currency === 'USD') return 1
    const direct = findInstrument(`${currency}_USD`)
    return direct ? market.quote(direct.code, at).mid : 1 / market.quote(`USD_${currency}`, at).mid
  }

  /** Where a position of so many units would be closed. */
  function closing(code: string, units: number, at: number): number {
    return market.quote(code, at)[units > 0 ? 'bid' : 'ask']
  }

  function profit(code: string, units: number, from: number, to: number, at: number): number {
    return units * (to - from) * dollars(instrumentOf(code).quote, at)
  }

  function margin(code: string, units: number, at: number): number {
    return Math.abs(units) * dollars(instrumentOf(code).base, at) * MARGIN_RATE
  }

  /** When a price was reached after `from`, up to and including `to`. */
  function findTouch(code: string, trigger: Trigger, from: number, to: number): number | undefined {
    const { spread, digits } = instrumentOf(code)
    const { side, rising, price } = trigger
    const reach = (spread * 2) / 10 ** digits
    const minutes = Math.floor(to / MINUTE_MS) - Math.floor(from / MINUTE_MS) + 1
    for (const bar of market.candles(code, 'M1', minutes, to)) {
      // The bars tell which minutes are worth a look at their ticks.
      if (rising ? bar.high + reach < price : bar.low - reach > price) continue
      const end = Math.min(to, bar.time + MINUTE_MS - 1)
      const start = Math.max(bar.time, Math.floor(from / TICK_MS) * TICK_MS + TICK_MS)
      for (let at = start; at <= end; at += TICK_MS) {
        const now = market.quote(code, at)[side]
        if (rising ? now >= price : now <= price) return at
      }
    }
    return undefined
  }

  return { quote: market.quote, closing, profit, margin, findTouch }
}

export type Prices = ReturnType<typeof createPrices>
