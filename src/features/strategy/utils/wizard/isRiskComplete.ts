/*
 * Decides whether the risk part of the strategy form is filled in far enough. It checks the exit
 * style first, then the stops if that style uses them, and the two limits last. An amount passes
 * when it is above 0, or when it is unchanged from the stored strategy.
 */
import type { StrategyEditorForm } from './editorForm'
import { usesStops } from './exitStyles'
import {
  isStoredAmount,
  stopMethodInForce,
  type RiskAmount,
  type RiskSettings,
  type StopMethod,
} from './stopMethods'

const LIMITS: readonly RiskAmount[] = ['max_risk_per_trade', 'max_open_trades']
/**
 * A trailing stop's take profit is left out because it is optional there.
 */
const STOPS: Record<StopMethod, readonly RiskAmount[]> = {
  fixed_pips: ['stop_loss_pips', 'take_profit_pips'],
  atr_multiplier: ['stop_loss_atr_multiple', 'take_profit_atr_multiple'],
  trailing_atr: [
    'stop_loss_atr_multiple',
    'trailing_trigger_atr_multiple',
    'trailing_distance_atr_multiple',
  ],
}

/**
 * An emptied input is null, which `Number` turns into 0, so it counts as not set, just as 0 does.
 */
const isSet = (risk: RiskSettings, field: RiskAmount) => Number(risk[field]) > 0

/** Whether exits, stops and limits are all set, or as unset as in the `stored` strategy. */
export function isRiskComplete(
  { parameters }: StrategyEditorForm,
  stored: RiskSettings | undefined,
): boolean {
  const { exit_strategy: exitStyle, conditions, risk_management: risk } = parameters
  if (!exitStyle) return false
  // A hybrid exit needs at least one exit rule in the list; whether its formula is written isn't
  // checked here.
  if (exitStyle === 'hybrid' && !conditions.some(({ type }) => type === 'exit')) return false
  if (usesStops(exitStyle) && !areStopsSet(risk, stored)) return false
  // Limits don't depend on the stop method, so they are compared with the stored ones directly.
  // Without a stored strategy, a null limit differs from undefined and fails.
  return LIMITS.every((field) => isSet(risk, field) || risk[field] === stored?.[field])
}

function areStopsSet(risk: RiskSettings, stored: RiskSettings | undefined): boolean {
  const method = stopMethodInForce(risk)
  // With no recognized method there are no amounts to check; it passes only if the stored strategy
  // has the very same `stop_method`.
  if (!method) return risk.stop_method === stored?.stop_method
  return STOPS[method].every((field) => isSet(risk, field) || isStoredAmount(risk, stored, field))
}
