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
