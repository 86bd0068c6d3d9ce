/*
 * Turns account data from a gateway into groups of figures with defaults filled in, and
 * performance figures into display texts. Account data go through readFigures, where a ready-made
 * group takes precedence over the summary. Performance takes a path of its own: toPerformance
 * makes numbers of an unchecked source, and performanceTexts formats them.
 */
import type { AccountData, AccountSummary } from '@/core/types/accounts'
import { isRecord } from '@/core/utils/records'

export interface AccountBalance {
  balance?: number
  currency?: string
}

export interface AccountEquity {
  equity?: number
  unrealized_pnl?: number
}

export interface AccountMargin {
  margin_used?: number
  margin_available?: number
}

/** Win rate and drawdown are fractions. */
export interface TradingPerformance {
  win_rate: number
  profit_factor: number
  max_drawdown: number
  total_trades: number
}

/** Some gateways send ready-made groups of figures beside the summary. */
export type DetailedAccountData = Partial<AccountData> & {
  balance?: AccountBalance
  equity?: AccountEquity
  margin?: AccountMargin
  performance?: TradingPerformance
  risk?: Record<string, unknown>
}

export interface AccountFigures {
  summary: Partial<AccountSummary>
  balance: AccountBalance
  equity: AccountEquity
  margin: AccountMargin
}

/**
 * A ready-made group replaces the one built from the summary as a whole; the two are not merged. A
 * balance group without a currency therefore stays without one, even if the summary names it.
 */
export function readFigures(data: DetailedAccountData): AccountFigures {
  const summary: Partial<AccountSummary> = data.summary ?? {}
  // These defaults stand in for undefined; a null in the summary would pass through.
  const { balance = 0, currency = 'USD', equity = 0, unrealized_pnl = 0 } = summary
  const { margin_used = 0, margin_available = 0 } = summary
  return {
    summary,
    balance: data.balance ?? { balance, currency },
    equity: data.equity ?? { equity, unrealized_pnl },
    margin: data.margin ?? { margin_used, margin_available },
  }
}

export function toPerformance(source: unknown): TradingPerformance {
  const record = isRecord(source) ? source : {}
  // Numeric text counts as well: "0.55" becomes 0.55. What is missing or no number gives NaN,
  // which ends as 0.
  const read = (name: keyof TradingPerformance) => Number(record[name]) || 0
  return {
    win_rate: read('win_rate'),
    profit_factor: read('profit_factor'),
    max_drawdown: read('max_drawdown'),
    total_trades: read('total_trades'),
  }
}

/** The performance figures as the metrics grid shows them. */
export function performanceTexts(performance: TradingPerformance) {
  // Rounds to whole percents: 0.556 reads as 56%.
  const percent = (fraction: number) => `${Math.round(fraction * 100)}%`
  return {
    win_rate: percent(performance.win_rate),
    profit_factor: performance.profit_factor.toFixed(1),
    drawdown: percent(performance.max_drawdown),
    trades: String(performance.total_trades),
  }
}
