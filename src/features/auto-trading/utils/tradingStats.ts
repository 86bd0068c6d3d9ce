/*
 * Gives the performance figures of trading in one shape from two sources. readStats takes figures
 * already worked out, under camel or snake case names, and fills gaps with neutral values. statsOf
 * works out some of them from trade records, without sessions, Sharpe ratio and drawdown.
 */
import { firstFilled, type Fields } from './fields'
import { toNumber } from '@/core/utils/numbers'
import { timeOfTrade, type TradeRecord } from './tradeRecord'

export interface TradingStats {
  activeSessions: number
  totalTrades: number
  /** As 67%. */
  winRate: string
  /** Of trades closed since the user's midnight. */
  todayPnL: number
  totalPnL: number
  sharpeRatio: number | string
  maxDrawdown: number
  /** 999 for gains without a loss. */
  profitFactor: number
}

export const emptyStats: Readonly<TradingStats> = Object.freeze({
  activeSessions: 0,
  totalTrades: 0,
  winRate: '0%',
  todayPnL: 0,
  totalPnL: 0,
  sharpeRatio: 'N/A',
  maxDrawdown: 0,
  profitFactor: 0,
})

/**
 * A text with its percent sign passes unchanged; a bare 67 becomes 67%, and what toNumber gives
 * null for becomes 0%.
 */
const percentText = (value: unknown) =>
  typeof value === 'string' && value.includes('%') ? value : `${toNumber(value) ?? 0}%`

export function readStats(figures: Fields): TradingStats {
  const amount = (...names: string[]) => toNumber(firstFilled(figures, ...names)) ?? 0
  return {
    activeSessions: amount('activeSessions', 'active_sessions'),
    totalTrades: amount('totalTrades', 'total_trades'),
    winRate: percentText(firstFilled(figures, 'winRate', 'win_rate')),
    todayPnL: amount('todayPnL', 'today_pnl'),
    totalPnL: amount('totalPnL', 'total_pnl'),
    sharpeRatio: (firstFilled(figures, 'sharpeRatio', 'sharpe_ratio') ?? 'N/A') as number | string,
    maxDrawdown: amount('maxDrawdown', 'max_drawdown'),
    profitFactor: amount('profitFactor', 'profit_factor'),
  }
}

type Derived = Pick<
  TradingStats,
  'totalTrades' | 'totalPnL' | 'todayPnL' | 'winRate' | 'profitFactor'
>

/** The figures of exactly the trades that are listed, so that both always agree. */
export function statsOf(trades: readonly TradeRecord[], now = new Date()): Derived {
  // Copies now first, because setHours changes the date it is called on.
  const midnight = new Date(now).setHours(0, 0, 0, 0)
  // In whole cents, so that gains and losses that cancel out leave nothing behind.
  const sum = (rows: readonly TradeRecord[]) =>
    Math.round(rows.reduce((total, { pnl }) => total + (pnl ?? 0), 0) * 100) / 100
  const wins = trades.filter(({ pnl }) => (pnl ?? 0) > 0)
  const gained = sum(wins)
  // The losses as a positive sum: gains of 30 in a total of 10 mean 20 lost. Without a losing
  // trade both sums are equal and this is exactly 0.
  const lost = gained - sum(trades)
  // A trade without a time counts as -Infinity, so it never falls into today. Trades with a null
  // result stay in the divisor of the win rate: 2 wins among 3 trades give 67%.
  return {
    totalTrades: trades.length,
    totalPnL: sum(trades),
    todayPnL: sum(trades.filter((trade) => (timeOfTrade(trade) ?? -Infinity) >= midnight)),
    winRate: `${trades.length > 0 ? Math.round((wins.length / trades.length) * 100) : 0}%`,
    profitFactor: profitFactorOf(gained, lost),
  }
}

function profitFactorOf(gained: number, lost: number): number {
  if (lost > 0) return gained / lost
  return gained > 0 ? 999 : 0
}
