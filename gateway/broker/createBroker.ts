import type { Market } from '../market/createMarket'
import type { Account, Exits, Order, Trade } from './account'
import { createPrices, type Trigger } from './prices'

const CLOSED_TRADES_KEPT = 500

export interface Fill {
  price: number
  profit: number
  /** The trade that the order opened; an order can also do no more than close others. */
  opened?: Trade
  closed: { id: string; units: number }[]
}

type Deal = Pick<Order, 'instrument' | 'units'> & Exits

/** Why the broker cancels an order instead of filling it, in its own words. */
export type Refusal = 'INSUFFICIENT_MARGIN' | 'LOSING_TAKE_PROFIT' | 'STOP_LOSS_ON_FILL_LOSS'

const opposes = (trade: Trade, { instrument, units }: Deal) =>
  trade.instrument === instrument && trade.units > 0 !== units > 0

/** Trades on accounts at the market's prices. */
export function createBroker(market: Market) {
  const prices = createPrices(market)

  function figures(account: Account, at: number) {
    let unrealized = 0
    let margin = 0
    for (const trade of account.trades) {
      unrealized += floating(trade, at)
      margin += prices.margin(trade.instrument, trade.units, at)
    }
    const equity = account.balance + unrealized
    return { balance: account.balance, unrealized, equity, margin, free: equity - margin }
  }

  function floating({ instrument, units, price }: Trade, at: number): number {
    return prices.profit(instrument, units, price, prices.closing(instrument, units, at), at)
  }

  /** Closes a trade, or as much of it as `units` says. */
  function close(account: Account, trade: Trade, at: number, units = trade.units): Fill {
    const { id, instrument, price, opened } = trade
    const closePrice = prices.closing(instrument, units, at)
    // Booked in cents, so that the trades of an account add up to its balance.
    const profit = Math.round(prices.profit(instrument, units, price, closePrice, at) * 100) / 100
    account.balance += profit
    trade.units -= units
    trade.realized += profit
    if (trade.units === 0) account.trades.splice(account.trades.indexOf(trade), 1)
    account.closed.unshift({
      id,
      instrument,
      units,
      price,
      closePrice,
      opened,
      closed: at,
      profit,
    })
    account.closed.length = Math.min(account.closed.length, CLOSED_TRADES_KEPT)
    return { price: closePrice, profit, closed: [{ id, units }] }
  }

  /** An exit on the wrong side of the market would end the trade as soon as it begins. */
  function refusedExit({ instrument, units, takeProfit, stopLoss }: Deal, at: number) {
    const price = prices.closing(instrument, units, at)
    const direction = Math.sign(units)
    if (takeProfit && (takeProfit - price) * direction <= 0) return 'LOSING_TAKE_PROFIT'
    if (stopLoss && (price - stopLoss) * direction <= 0) return 'STOP_LOSS_ON_FILL_LOSS'
    return undefined
  }

  /** Whether the market already stands where the order waits for it. */
  function isReached(order: Pick<Order, 'instrument' | 'type' | 'units' | 'price'>, at: number) {
    const { side, rising, price } = entryOf(order)
    const current = prices.quote(order.instrument, at)[side]
    return rising ? current >= price : current <= price
  }

  /** Fills an order as a whole: first against opposite trades, oldest first, then as a new one. */
  function fill(account: Account, deal: Deal, at: number, nextId: () => string): Fill | Refusal {
    const { instrument, units, takeProfit, stopLoss } = deal
    const opposite = account.trades.filter((trade) => opposes(trade, deal))
    let rest = units
    const closings = opposite.flatMap((trade) => {
      const part = Math.sign(trade.units) * Math.min(Math.abs(trade.units), Math.abs(rest))
      rest += part
      return part === 0 ? [] : [{ trade, part }]
    })
    if (rest !== 0) {
      const refusal = refusedExit(deal, at)
      if (refusal) return refusal
      const margin = (size: number) => prices.margin(instrument, size, at)
      const released = closings.reduce((sum, { part }) => sum + margin(part), 0)
      if (margin(rest) > figures(account, at).free + released) return 'INSUFFICIENT_MARGIN'
    }

    const closed = closings.map(({ trade, part }) => close(account, trade, at, part))
    const price = prices.closing(instrument, -units, at)
    const result: Fill = {
      price,
      profit: closed.reduce((sum, { profit }) => sum + profit, 0),
      closed: closed.flatMap((part) => part.closed),
    }
    if (rest !== 0) {
      const id = nextId()
      result.opened = {
        id,
        instrument,
        units: rest,
        price,
        opened: at,
        realized: 0,
        takeProfit,
        stopLoss,
      }
      account.trades.push(result.opened)
    }
    return result
  }

  /** Does what prices have brought about since the account was last looked at, in their order. */
  function settle(account: Account, now: number, nextId: () => string): void {
    for (;;) {
      const events = [
        ...account.orders.map((order) => ({ trigger: entryOf(order), order, trade: undefined })),
        ...account.trades.flatMap((trade) =>
          exitsOf(trade).map((trigger) => ({ trigger, trade, order: undefined })),
        ),
      ].flatMap((event) => {
        const { instrument } = event.order ?? event.trade
        const at = prices.findTouch(instrument, event.trigger, account.settled, now)
        return at === undefined ? [] : [{ ...event, at }]
      })
      const [first] = events.sort((one, other) => one.at - other.at)
      if (!first) break
      if (first.order) {
        account.orders.splice(account.orders.indexOf(first.order), 1)
        fill(account, first.order, first.at, nextId)
      } else {
        close(account, first.trade, first.at)
      }
      account.settled = first.at
    }
    account.settled = Math.max(account.settled, now)
  }

  return {
    figures,
    floating,
    margin: prices.margin,
    quote: prices.quote,
    closing: prices.closing,
    refusedExit,
    isReached,
    close,
    fill,
    settle,
  }
}

export type Broker = ReturnType<typeof createBroker>

function entryOf({ type, units, price }: Pick<Order, 'type' | 'units' | 'price'>): Trigger {
  const buys = units > 0
  // A limit waits for a better price, a stop for a worse one.
  return { side: buys ? 'ask' : 'bid', rising: buys === (type === 'STOP'), price }
}

function exitsOf({ units, takeProfit, stopLoss }: Trade): Trigger[] {
  const isLong = units > 0
  const side = isLong ? 'bid' : 'ask'
  return [
    ...(stopLoss ? [{ side, rising: !isLong, price: stopLoss } as const] : []),
    ...(takeProfit ? [{ side, rising: isLong, price: takeProfit } as const] : []),
  ]
}
