/*
 * Turns the gateway's loosely named fields into typed figures, and trades into a summary by
 * instrument. Each figure is looked up under several names, and what is missing stays null instead
 * of becoming zero. The curve and the metrics come from replies, while the instrument summary is
 * worked out from trades that were read before.
 */
import { toMilliseconds } from '@/core/utils/chartTime'
import { toNumber } from '@/core/utils/numbers'
import { firstPresent, type Fields } from '@/features/auto-trading/utils/fields'
import type { TradeRecord } from '@/features/auto-trading/utils/tradeRecord'
import { statsOf } from '@/features/auto-trading/utils/tradingStats'

/** How an account has done in a period; null for what the gateway doesn't tell. */
export interface PortfolioMetrics {
  /** Percent, like the drawdown. */
  winRate: number | null
  profitFactor: number | null
  drawdown: number | null
  sharpeRatio: number | null
  avgTrade: number | null
  totalTrades: number | null
  totalPnL: number | null
}

export interface EquityPoint {
  /**
   * In milliseconds.
   */
  time: number
  equity: number
}

export interface InstrumentPerformance {
  instrument: string
  totalTrades: number
  /**
   * Text, as statsOf gives it, unlike the number in the metrics.
   */
  winRate: string
  pnl: number
}

/**
 * The average is derived when the gateway leaves it out: a total of 120 over 4 trades gives 30.
 * With no trades or an unknown total it stays null, which also avoids a division by zero.
 */
export function readMetrics(figures: Fields): PortfolioMetrics {
  const figure = (...names: string[]) => toNumber(firstPresent(figures, ...names))
  const totalTrades = figure('total_trades', 'totalTrades')
  const totalPnL = figure('total_pnl', 'totalPnL')
  return {
    winRate: figure('win_rate', 'winRate'),
    profitFactor: figure('profit_factor', 'profitFactor'),
    drawdown: figure('drawdown', 'max_drawdown', 'maxDrawdown'),
    sharpeRatio: figure('sharpe_ratio', 'sharpeRatio'),
    avgTrade:
      figure('avg_trade', 'avgTrade') ??
      (totalTrades && totalPnL !== null ? totalPnL / totalTrades : null),
    totalTrades,
    totalPnL,
  }
}

/** In the order of time; a point without its time or amount is none. */
export function readEquityCurve(rows: readonly Fields[]): EquityPoint[] {
  // flatMap drops an unusable row by giving an empty list; the sort then works on that new array
  // and leaves the caller's rows alone.
  return rows
    .flatMap((row) => {
      const time = toMilliseconds(firstPresent(row, 'timestamp', 'date'))
      const equity = toNumber(firstPresent(row, 'equity', 'balance'))
      return time === null || equity === null ? [] : [{ time, equity }]
    })
    .sort((one, other) => one.time - other.time)
}

/**
 * Instruments come in the order in which they first appear among the trades, since a Map keeps the
 * order of insertion.
 */
export function performanceByInstrument(trades: readonly TradeRecord[]): InstrumentPerformance[] {
  const groups = new Map<string, TradeRecord[]>()
  for (const trade of trades) {
    groups.set(trade.instrument, [...(groups.get(trade.instrument) ?? []), trade])
  }
  return [...groups].map(([instrument, own]) => {
    const { totalTrades, winRate, totalPnL } = statsOf(own)
    return { instrument, totalTrades, winRate, pnl: totalPnL }
  })
}
