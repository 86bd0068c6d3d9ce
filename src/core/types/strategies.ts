import type { InstrumentCode } from '@/core/utils/pairs'

/** A backtest that the gateway runs at once and answers with the result. */
export interface BacktestRequest {
  strategy_id: string
  instrument: InstrumentCode
  timeframe: string
  /** YYYY-MM-DD. */
  start_date: string
  end_date: string
  initial_capital: number
  parameters: Record<string, unknown>
  risk_management?: unknown
  /** From a chart: the list that the strategy was picked from, and who runs it. */
  strategy_origin?: string
  user_id?: string
}

export interface StrategyIndicator {
  name: string
  parameters?: Record<string, unknown>
  [field: string]: unknown
}

export interface StrategyCondition {
  /** Absent where the list that holds the rule says it. */
  type?: 'entry' | 'exit'
  action?: 'BUY' | 'SELL'
  logic?: string
  [field: string]: unknown
}

/** What a strategy trades by. Records carry more than any one reader knows. */
export interface StrategyParameters {
  indicators?: StrategyIndicator[]
  entry_conditions?: StrategyCondition[]
  exit_conditions?: StrategyCondition[]
  /** Entry and exit rules in one list, as older records have them. */
  conditions?: StrategyCondition[]
  exit_strategy?: string
  combo_logic?: string
  min_agree?: number
  risk_management?: Record<string, unknown>
  trade_rules?: Record<string, unknown>
  ai_review_meta?: Record<string, unknown>
  [field: string]: unknown
}

/**
 * A strategy of the library, kept as it arrived: the gateway names some fields in either way and
 * sends more than are named here. `utils/strategyRecord.ts` of the library reads them.
 */
export interface StrategyRecord {
  id?: string | number
  strategy_id?: string | number
  name?: string
  description?: string
  type?: string
  instrument?: InstrumentCode
  timeframe?: string
  instruments?: InstrumentCode[]
  timeframes?: string[]
  isActive?: boolean
  /** Comes from the registry of ready strategies, as `isRegistry` does. */
  isTemplate?: boolean
  isRegistry?: boolean
  createdAt?: string
  updatedAt?: string
  /** "system" for ready strategies. */
  userId?: string | number
  parameters?: StrategyParameters
  rules?: unknown[]
  strategySource?: string | null
  aiMetadata?: unknown
  [field: string]: unknown
}

/** What the strategy editor saves. Pair, timeframe and id are its host's business. */
export interface StrategySaveBody extends StrategyRecord {
  name: string
  description: string
  type: string
  parameters: StrategyParameters
}

/** A ready strategy as the platform's registry describes it. */
export interface IssStrategy {
  strategy_id?: string
  id?: string
  name?: string
  description?: string
  category?: string
  status?: string
  indicator?: string
  instrument?: InstrumentCode
  instruments?: InstrumentCode[]
  timeframe?: string
  timeframes?: string[]
  runtime_slices?: { timeframe: string; instruments: InstrumentCode[] }[]
  parameters?: StrategyParameters
  risk_management?: Record<string, unknown>
  version?: string
  [field: string]: unknown
}

/** A strategy as editors, the assistant and older records describe it before it is saved. */
export interface StrategyDraft {
  name?: string
  description?: string
  strategy_type?: string
  type?: string
  instrument?: InstrumentCode
  instruments?: InstrumentCode[]
  timeframe?: string
  timeframes?: string[]
  parameters?: unknown
  is_active?: boolean
  isActive?: boolean
  rules?: unknown
  risk_management?: unknown
  strategySource?: string | null
  aiMetadata?: unknown
}
