import type { Timeframe } from '../market/createMarket'
import type { Indicator } from './indicatorSeries'

export interface Rule {
  action?: string
  logic?: string
}

/** Everything that decides how a test goes: the strategy's rules, the market, the money. */
export interface TradePlan {
  instrument: string
  timeframe: Timeframe
  /** Milliseconds since the epoch; bars before it only warm the indicators up. */
  from: number
  to: number
  capital: number
  indicators: readonly Indicator[]
  entryRules: readonly Rule[]
  exitRules: readonly Rule[]
  /** How many entry rules of one direction have to hold together. */
  agreement: 'all' | 'any' | number
  stop: Distance
  /** Without one only the stop or an exit rule ends a trade. */
  target: Distance | null
  /** In multiples of the ATR: the profit from which the stop follows, and how far behind. */
  trailing: { trigger: number; distance: number } | null
  atrPeriod: number
  size: { model: 'fixed' | 'percent_of_equity' | 'risk_per_trade'; value: number }
  /** Whether trades pay the spread. */
  hasSpread: boolean
  /** Part of the margin that each trade costs. */
  commission: number
  /** Part of a position's worth that has to lie on the account. */
  margin: number
}

export interface Distance {
  unit: 'atr' | 'percent' | 'pips'
  value: number
  /** Never nearer than this. */
  leastPips: number
}
