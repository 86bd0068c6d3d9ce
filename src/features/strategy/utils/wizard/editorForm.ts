import type { StrategyCondition, StrategyIndicator } from '@/core/types/strategies'
import type { RiskSettings } from './stopMethods'

export type RuleAction = 'BUY' | 'SELL'
export type RuleType = 'entry' | 'exit'
export type ComboLogic = 'AND' | 'OR' | 'MIN_AGREE'

/**
 * Rules and indicators carry a key of their own while they are edited. Whatever belongs to one of
 * them hangs on it, because their places in the lists change; it is never saved.
 */
export interface RuleRow extends StrategyCondition {
  key: number
  type: RuleType
  logic: string
}

export interface FormIndicator extends StrategyIndicator {
  key: number
  name: string
  parameters: Record<string, unknown>
}

export interface StrategyEditorForm {
  name: string
  description: string
  type: string
  parameters: {
    /** An indicator's place in the list is the number behind its variables: `rsi_value_0`. */
    indicators: FormIndicator[]
    /** Entry and exit rules. */
    conditions: RuleRow[]
    combo_logic: ComboLogic
    min_agree: number | undefined
    exit_strategy: string
    risk_management: RiskSettings
    trade_rules?: Record<string, unknown>
    ai_review_meta?: Record<string, unknown>
  }
}

let lastKey = 0
export const newKey = (): number => ++lastKey

export const createEmptyForm = (): StrategyEditorForm => ({
  name: '',
  description: '',
  type: 'TECHNICAL',
  parameters: {
    indicators: [],
    conditions: [],
    combo_logic: 'AND',
    min_agree: 2,
    exit_strategy: 'hybrid',
    risk_management: {
      use_atr_stops: false,
      stop_method: 'fixed_pips',
      stop_loss_pips: 50,
      take_profit_pips: 100,
      stop_loss_atr_multiple: 0,
      take_profit_atr_multiple: 0,
      atr_period: 14,
      trailing_trigger_atr_multiple: 1,
      trailing_distance_atr_multiple: 0.5,
      max_risk_per_trade: 2,
      max_open_trades: 3,
    },
  },
})

export const createRule = (type: RuleType, action: RuleAction, logic = ''): RuleRow => ({
  key: newKey(),
  type,
  action,
  logic,
})

export const createIndicator = (
  name: string,
  parameters: Record<string, unknown> = {},
): FormIndicator => ({ key: newKey(), name, parameters: { ...parameters } })
