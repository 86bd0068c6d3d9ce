import { toMilliseconds } from '@/core/utils/chartTime'
import { toNumber } from '@/core/utils/numbers'
import { firstFilled, firstPresent, type Fields } from './fields'
import { timeOfTrade, type TradeRecord } from './tradeRecord'

/** The first answer wins; the other list fills in what it doesn't tell. */
function complete(trade: TradeRecord, other: TradeRecord | undefined): TradeRecord {
  if (!other) return trade
  const known = Object.entries(trade).filter(([, value]) => value !== null)
  return { ...other, ...(Object.fromEntries(known) as Partial<TradeRecord>) }
}

/** A trade can be open while a part of it is closed already; both go by the same id. */
const identityOf = ({ tradeId, state }: TradeRecord) =>
  tradeId && `${tradeId} ${state === 'open' ? 'open' : 'over'}`

/** Several parts of one trade can be closed one after another. */
export function withOwnKeys(trades: readonly TradeRecord[]): TradeRecord[] {
  const taken = new Set<string>()
  return trades.map((trade) => {
    const key = taken.has(trade.key) ? `${trade.key}-${trade.closeTime}` : trade.key
    taken.add(key)
    return key === trade.key ? trade : { ...trade, key }
  })
}

/**
 * Every trade once, newest first: the history, completed by what the broker says about the same
 * trades, and the broker's others.
 */
export function mergeTrades(
  history: readonly TradeRecord[],
  broker: readonly TradeRecord[],
): TradeRecord[] {
  const known = new Map(broker.map((trade) => [identityOf(trade), trade]))
  const told = new Set(history.map(identityOf))
  const trades = history.map((trade) => {
    const same = trade.tradeId ? known.get(identityOf(trade)) : undefined
    if (same || trade.state !== 'open') return complete(trade, same)
    // The broker knows first that a trade is closed.
    const ended = known.get(`${trade.tradeId} over`)
    if (!ended) return trade
    told.add(identityOf(ended))
    return complete(ended, trade)
  })
  const others = broker.filter((trade) => !trade.tradeId || !told.has(identityOf(trade)))
  return withOwnKeys(
    [...trades, ...others].sort(
      (one, other) => (timeOfTrade(other) ?? 0) - (timeOfTrade(one) ?? 0),
    ),
  )
}

const DAY_MS = 86_400_000
const periodDays: Record<string, number> = {
  '1d': 1,
  '1w': 7,
  '1m': 30,
  '30d': 30,
  '3m': 90,
  '1y': 365,
}

/** Any period that isn't listed is no limit. */
const startOf = (period: string, now: number) =>
  period in periodDays ? now - periodDays[period]! * DAY_MS : -Infinity

/** Trades of the last day, week, month …, the days counted back from now. */
export function tradesOfPeriod(
  trades: readonly TradeRecord[],
  period: string,
  now = Date.now(),
): readonly TradeRecord[] {
  const start = startOf(period, now)
  if (start === -Infinity) return trades
  return trades.filter((trade) => (timeOfTrade(trade) ?? -Infinity) >= start)
}

export interface DailyPnlPoint {
  /** YYYY-MM-DD, in UTC. */
  date: string
  pnl: number
  timestamp: string
}

export function dailyResults(trades: readonly TradeRecord[]): DailyPnlPoint[] {
  return sumOfDays(trades.map((trade) => ({ time: timeOfTrade(trade), pnl: trade.pnl })))
}

/** The gateway's own points of a period, several of one day among them. */
export function readDailyResults(
  rows: readonly Fields[],
  period: string,
  now = Date.now(),
): DailyPnlPoint[] {
  const start = startOf(period, now) - DAY_MS
  const results = rows.map((row) => ({
    time: toMilliseconds(firstFilled(row, 'date', 'timestamp')),
    pnl: toNumber(firstPresent(row, 'pnl', 'total_pnl')),
  }))
  return sumOfDays(results.filter(({ time }) => time !== null && time > start))
}

function sumOfDays(
  results: readonly { time: number | null; pnl: number | null }[],
): DailyPnlPoint[] {
  const days = new Map<string, number>()
  for (const { time, pnl } of results) {
    if (time === null || pnl === null) continue
    const date = new Date(time).toISOString().slice(0, 10)
    days.set(date, (days.get(date) ?? 0) + pnl)
  }
  return [...days]
    .map(([date, pnl]) => ({ date, pnl, timestamp: `${date}T00:00:00.000Z` }))
    .sort((one, other) => one.date.localeCompare(other.date))
}
