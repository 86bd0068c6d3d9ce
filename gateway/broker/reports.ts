/*
 * Turns accounts and their trades into plain records for output, with times as ISO text and dollar
 * amounts rounded to cents, while prices stay as they are. The functions only read: they don't
 * settle an account, so it has to be brought up to date beforehand. Current values come from the
 * broker at the given time, past ones from the list of closed trades.
 */
import type { Account, Trade } from './account'
import type { createUserBroker } from './userBroker'

type Broker = ReturnType<typeof createUserBroker>

const iso = (time: number) => new Date(time).toISOString()
export const money = (value: number) => Math.round(value * 100) / 100

export function summaryOf(broker: Broker, account: Account, now: number) {
  const { balance, unrealized, margin } = broker.figures(account, now)
  // Adds the rounded parts, so that the balance and unrealized profit shown add up to the equity
  // shown.
  const equity = money(balance) + money(unrealized)
  return {
    balance: money(balance),
    equity: money(equity),
    margin_used: money(margin),
    margin_available: money(Math.max(0, equity - money(margin))),
    unrealized_pnl: money(unrealized),
    realized_pnl: money(account.closed.reduce((sum, { profit }) => sum + profit, 0)),
    currency: 'USD',
  }
}

export function positionOf(broker: Broker, trade: Trade, now: number) {
  // Exits that aren't set become null, because JSON would drop an undefined field.
  const { id, instrument, units, price, takeProfit = null, stopLoss = null } = trade
  return {
    id,
    trade_id: id,
    instrument,
    side: units > 0 ? 'long' : 'short',
    units,
    average_price: price,
    current_price: broker.closing(instrument, units, now),
    unrealized_pnl: money(broker.floating(trade, now)),
    pl: money(trade.realized),
    margin_used: money(broker.margin(instrument, units, now)),
    take_profit: takeProfit,
    stop_loss: stopLoss,
    open_time: iso(trade.opened),
  }
}

export const pendingOrdersOf = ({ orders }: Account) =>
  orders.map(
    ({ id, instrument, type, units, price, placed, takeProfit = null, stopLoss = null }) => ({
      id,
      instrument,
      type,
      units,
      price,
      take_profit: takeProfit,
      stop_loss: stopLoss,
      time_in_force: 'GTC',
      state: 'PENDING',
      create_time: iso(placed),
    }),
  )

/**
 * The list is newest first, so the cut keeps the latest trades.
 */
export const closedTradesOf = ({ closed }: Account, limit: number) =>
  closed.slice(0, limit).map((trade) => ({
    id: trade.id,
    instrument: trade.instrument,
    units: trade.units,
    price: trade.price,
    averageClosePrice: trade.closePrice,
    realizedPL: money(trade.profit),
    state: 'CLOSED',
    openTime: iso(trade.opened),
    closeTime: iso(trade.closed),
  }))

/** Rates and drawdown as fractions. */
export function performanceOf({ closed, balance }: Account) {
  const gains = closed.filter(({ profit }) => profit > 0)
  const sum = (trades: typeof closed) => trades.reduce((total, { profit }) => total + profit, 0)
  const gained = sum(gains)
  // The losses as a positive number: profits of 100, 50 and -60 give 150 - 90 = 60, and so a
  // profit factor of 2.5.
  const lost = gained - sum(closed)

  // Taking all kept profits off the balance gives the level before the oldest kept trade. From
  // there the loop replays them oldest first: 1000, then +200 and -300, peaks at 1200 and falls to
  // 900, a drawdown of 0.25.
  let level = balance - sum(closed)
  let peak = level
  let drawdown = 0
  for (const { profit } of closed.toReversed()) {
    level += profit
    peak = Math.max(peak, level)
    drawdown = Math.max(drawdown, (peak - level) / peak)
  }
  return {
    win_rate: closed.length ? gains.length / closed.length : 0,
    profit_factor: lost ? money(gained / lost) : gained ? 999 : 0,
    max_drawdown: drawdown,
    total_trades: closed.length,
  }
}
