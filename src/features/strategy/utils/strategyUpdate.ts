import type { StrategyParameters, StrategyRecord } from '@/core/types/strategies'
import { isRecord } from '@/core/utils/records'
import { strategyTypeOf } from './strategyRecord'

/** What the editor decides about: without one of these in an update, the strategy has none. */
const EDITED_PARAMETERS = [
  'indicators',
  'conditions',
  'entry_conditions',
  'exit_conditions',
  'exit_strategy',
  'combo_logic',
  'min_agree',
  'trailing_stop',
  'stop_loss_atr_multiple',
  'take_profit_atr_multiple',
  'atr_period',
  'ai_review_meta',
]
const EDITED_RISKS = [
  'use_atr_stops',
  'stop_method',
  'stop_loss_pips',
  'take_profit_pips',
  'stop_loss_atr_multiple',
  'take_profit_atr_multiple',
  'atr_period',
  'trailing_trigger_atr_multiple',
  'trailing_distance_atr_multiple',
  'trailing_stop',
  'max_risk_per_trade',
  'max_open_trades',
]

/**
 * An update with everything the stored strategy holds and the editor doesn't know, its pairs and
 * timeframes among it: the gateway replaces the parameters as a whole. Whether the strategy is
 * switched on stays out of it, because that may have changed since it was opened.
 */
export function toStrategyUpdate(stored: StrategyRecord, updates: StrategyRecord): StrategyRecord {
  const kept = without(stored, ['isActive', 'is_active'])
  const update: StrategyRecord = { ...kept, ...updates }
  if (updates.parameters) {
    update.parameters = withUnknownParameters(stored.parameters, updates.parameters)
    // Some records repeat the risk beside the parameters, where it would go out of date.
    for (const copy of ['risk_management', 'riskManagement'].filter((key) => isRecord(kept[key]))) {
      update[copy] = update.parameters.risk_management
    }
  }
  for (const name of ['strategy_type', 'strategyType'].filter((key) => key in kept)) {
    update[name] = strategyTypeOf(update)
  }
  return update
}

function withUnknownParameters(
  stored: StrategyParameters = {},
  edited: StrategyParameters,
): StrategyParameters {
  const parameters = { ...without(stored, EDITED_PARAMETERS), ...edited }
  if (edited.risk_management && stored.risk_management) {
    const others = without(stored.risk_management, EDITED_RISKS)
    parameters.risk_management = { ...others, ...edited.risk_management }
  }
  if (edited.trade_rules) {
    parameters.trade_rules = { ...stored.trade_rules, ...edited.trade_rules }
  }
  return parameters
}

function without(record: Record<string, unknown>, keys: string[]): Record<string, unknown> {
  return Object.fromEntries(Object.entries(record).filter(([key]) => !keys.includes(key)))
}
