import type { Decimal, Price } from '@/core/types/market'
import { toNumber } from '@/core/utils/numbers'

export interface Quote {
  /** The mid price, or the one side that is known. */
  currentPrice: number | null
  bidPrice: number | null
  askPrice: number | null
  midPrice: number | null
  spread: number | null
}

export type PriceDirection = 'up' | 'down' | 'unchanged'

/** A message of the tick stream. */
export interface TickMessage {
  /** A message without a type is a tick. */
  type?: string
  bid?: Decimal
  ask?: Decimal
  mid?: Decimal
  /** ISO 8601. */
  time?: string
  /** The gateway's explanation of an error. */
  message?: string
}

export const EMPTY_QUOTE: Quote = Object.freeze({
  currentPrice: null,
  bidPrice: null,
  askPrice: null,
  midPrice: null,
  spread: null,
})

export function quoteOfPrice(price: Price): Quote {
  const { bid, ask } = price
  const mid = price.mid ?? price.price
  return { currentPrice: mid, bidPrice: bid, askPrice: ask, midPrice: mid, spread: ask - bid }
}

/** The quote after a tick, which may bring one side only; null when it brings no price. */
export function quoteAfterTick(quote: Quote, tick: TickMessage): Quote | null {
  const bid = toNumber(tick.bid)
  const ask = toNumber(tick.ask)
  const middle = bid !== null && ask !== null ? (bid + ask) / 2 : null
  const mid = toNumber(tick.mid)
  const currentPrice = mid ?? middle ?? bid ?? ask
  if (currentPrice === null) return null
  return {
    currentPrice,
    bidPrice: bid ?? quote.bidPrice,
    askPrice: ask ?? quote.askPrice,
    midPrice: middle ?? mid ?? quote.midPrice,
    spread: bid !== null && ask !== null ? ask - bid : quote.spread,
  }
}

export function directionOf(
  previous: number | null,
  current: number | null,
): PriceDirection | null {
  if (previous === null || current === null) return null
  if (current === previous) return 'unchanged'
  return current > previous ? 'up' : 'down'
}
