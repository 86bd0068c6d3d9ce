/*
 * Turns the editor's form into the body that is saved. Rules are split by type into entry and exit
 * conditions, emptied indicator parameters get their defaults, and only the amounts of the stop
 * method in force are kept. Those stop fields are worked out once and used twice: among the risk
 * settings and, in part, at the top level of the parameters for the backtest engine.
 */
import type { StrategySaveBody } from '@/core/types/strategies'
import { withoutGaps } from '../withoutGaps'
import type { RuleRow, StrategyEditorForm } from './editorForm'
import { usesStops } from './exitStyles'
import { filledParameters } from './indicatorParameters'
import { stopMethodInForce, type RiskSettings } from './stopMethods'

type Fields = Record<string, unknown>

/** What is saved of the form. Pair, timeframe and what else it doesn't know is its host's to add. */
export function mapFormDataToBackend(form: StrategyEditorForm): StrategySaveBody {
  // `rest` is only read from and never spread into the result, so a new form parameter isn't saved
  // until it is named below.
  const { indicators, conditions, combo_logic, min_agree, ...rest } = form.parameters
  const { risk_management: risk, exit_strategy, trade_rules, ai_review_meta } = rest
  // One indicator has nothing to be combined with, so `combo_logic` and `min_agree` are saved only
  // from two upwards.
  const isCombined = indicators.length > 1
  const stopType = stopMethodInForce(risk)
  // If the exit style doesn't use stops, this starts from an empty record, and amounts still in
  // the form reach neither the risk settings nor the engine's fields.
  const stops = withoutGaps(usesStops(exit_strategy) ? stopFields(risk) : {})
  return {
    name: form.name,
    description: form.description,
    type: form.type,
    parameters: {
      indicators: indicators.map(({ key: _, name, parameters, ...others }) => ({
        ...others,
        name: name.toLowerCase(),
        parameters: filledParameters(name, parameters),
      })),
      entry_conditions: conditions.filter(({ type }) => type === 'entry').map(toStoredRule),
      // Where stops alone close a position, an exit may have been left unwritten.
      exit_conditions: conditions
        .filter(({ type, logic }) => type === 'exit' && logic.trim())
        .map(toStoredRule),
      exit_strategy: exit_strategy || 'hybrid',
      risk_management: withoutGaps({
        max_risk_per_trade: risk.max_risk_per_trade,
        max_open_trades: risk.max_open_trades,
        ...stops,
      }),
      ...(ai_review_meta && { ai_review_meta }),
      ...engineFields(stops),
      trade_rules: {
        ...trade_rules,
        ...(stopType && { stop_loss_type: stopType, take_profit_type: stopType }),
      },
      ...(isCombined && { combo_logic: combo_logic || 'AND' }),
      ...(isCombined && combo_logic === 'MIN_AGREE' && { min_agree: min_agree || 2 }),
    },
  }
}

/**
 * `key` and `type` belong to the form's rows; the type is already expressed by the list a rule
 * ends up in.
 */
const toStoredRule = ({ key: _, type: _type, ...rule }: RuleRow) => rule

function stopFields(risk: RiskSettings): Fields {
  const method = stopMethodInForce(risk)
  // A method name that isn't recognized is passed on as it stands, without amounts; a blank one
  // adds nothing.
  if (method === '') return risk.stop_method ? { stop_method: risk.stop_method } : {}
  if (method === 'fixed_pips') {
    const { stop_loss_pips, take_profit_pips } = risk
    return { use_atr_stops: false, stop_method: method, stop_loss_pips, take_profit_pips }
  }
  const { stop_loss_atr_multiple, take_profit_atr_multiple, atr_period } = risk
  // Shared by both ATR methods, which differ in what they add to it.
  const inAtr = { use_atr_stops: true, stop_method: method, stop_loss_atr_multiple, atr_period }
  if (method === 'atr_multiplier') return { ...inAtr, take_profit_atr_multiple }
  const { trailing_trigger_atr_multiple, trailing_distance_atr_multiple } = risk
  // The take profit is optional here, so an emptied one is saved as 0. The trigger and distance
  // are written twice, flat and inside `trailing_stop`, and only the nested form is among the
  // names `engineFields` copies.
  return {
    ...inAtr,
    take_profit_atr_multiple: take_profit_atr_multiple ?? 0,
    trailing_trigger_atr_multiple,
    trailing_distance_atr_multiple,
    trailing_stop: withoutGaps({
      enabled: true,
      trigger_atr_multiple: trailing_trigger_atr_multiple,
      distance_atr_multiple: trailing_distance_atr_multiple,
    }),
  }
}

/** The backtest engine reads these beside the rules, not among the risk settings. */
function engineFields(stops: Fields): Fields {
  const names = [
    'trailing_stop',
    'stop_loss_atr_multiple',
    'take_profit_atr_multiple',
    'atr_period',
  ]
  // Picks from what `stopFields` produced, so fixed pips yield an empty record: none of their
  // names is in the list.
  return Object.fromEntries(Object.entries(stops).filter(([name]) => names.includes(name)))
}
