import { timeOfTrade, type TradeRecord } from './tradeRecord'

/** The first answer wins; the other list fills in what it doesn't tell. */
function complete(trade: TradeRecord, other: TradeRecord | undefined): TradeRecord {
  if (!other) return trade
  const known = Object.entries(trade).filter(([, value]) => value !== null)
  return { ...other, ...(Object.fromEntries(known) as Partial<TradeRecord>) }
}

/**
 * Every trade once, newest first: the history, completed by what the broker says about the same
 * trades, and the broker's others.
 */
export function mergeTrades(
  history: readonly TradeRecord[],
  broker: readonly TradeRecord[],
): TradeRecord[] {
  const byId = new Map(broker.flatMap((trade) => (trade.tradeId ? [[trade.tradeId, trade]] : [])))
  const told = new Set(history.map(({ tradeId }) => tradeId))
  return [
    // The broker knows first that a trade is closed.
    ...history.map((trade) => {
      const other = byId.get(trade.tradeId ?? '')
      const isNewer = trade.state === 'open' && other?.state === 'closed'
      return isNewer ? complete(other, trade) : complete(trade, other)
    }),
    ...broker.filter(({ tradeId }) => tradeId === null || !told.has(tradeId)),
  ].sort((one, other) => (timeOfTrade(other) ?? 0) - (timeOfTrade(one) ?? 0))
}

const HOUR_MS = 3_600_000
const periodHours: Record<string, number> = {
  '1d': 24,
  '1w': 7 * 24,
  '1m': 30 * 24,
  '3m': 90 * 24,
  '1y': 365 * 24,
}

/** Trades of the last day, week, month …; any other period is no limit. */
export function tradesOfPeriod(
  trades: readonly TradeRecord[],
  period: string,
  now = Date.now(),
): readonly TradeRecord[] {
  const hours = periodHours[period]
  if (hours === undefined) return trades
  const start = now - hours * HOUR_MS
  return trades.filter((trade) => (timeOfTrade(trade) ?? -Infinity) >= start)
}

export interface DailyPnlPoint {
  /** YYYY-MM-DD, in UTC. */
  date: string
  pnl: number
  timestamp: string
}

export function dailyResults(trades: readonly TradeRecord[]): DailyPnlPoint[] {
  const days = new Map<string, number>()
  for (const trade of trades) {
    const time = timeOfTrade(trade)
    if (time === null || trade.pnl === null) continue
    const date = new Date(time).toISOString().slice(0, 10)
    days.set(date, (days.get(date) ?? 0) + trade.pnl)
  }
  return [...days]
    .map(([date, pnl]) => ({ date, pnl, timestamp: `${date}T00:00:00.000Z` }))
    .sort((one, other) => one.date.localeCompare(other.date))
}
