/*
 * Turns a strategy record, stored or suggested, into the complete form that the editor works on.
 * Parameters and risk are first gathered from the places where records keep them, then indicators,
 * rules and risk are each brought into the form's shape. The stop method is settled before the
 * amounts, because it decides which of them count. Whether the strategy is stored runs through the
 * risk part: a stored one keeps its gaps, a suggestion has them filled.
 */
import type { StrategyParameters, StrategyRecord } from '@/core/types/strategies'
import { toNumber } from '@/core/utils/numbers'
import { isRecord, recordIn, recordsIn } from '@/core/utils/records'
import { firstAmount } from '../firstAmount'
import {
  createEmptyForm,
  createIndicator,
  newKey,
  type ComboLogic,
  type FormIndicator,
  type RuleRow,
  type RuleType,
  type StrategyEditorForm,
} from './editorForm'
import { isTrailingMethod, type RiskSettings, type StopMethod } from './stopMethods'

type Fields = Record<string, unknown>

/**
 * An empty string counts as missing, as does anything that isn't text.
 */
const textOr = (value: unknown, fallback: string) =>
  typeof value === 'string' && value ? value : fallback

/**
 * The editor's form for a strategy, which isn't touched. What a suggestion leaves open gets the usual
 * value; a stored strategy trades as it is, so nothing that it goes without is added to it.
 */
export function formFromStrategy(
  strategy: StrategyRecord,
  { isStored = false } = {},
): StrategyEditorForm {
  // If both places hold a risk record, the one among the parameters replaces the other as a whole;
  // the two aren't merged.
  const stored: StrategyParameters = {
    // Some records keep it beside the parameters only.
    risk_management: recordIn(strategy.risk_management ?? strategy.riskManagement),
    ...recordIn(strategy.parameters),
  }
  const empty = createEmptyForm()
  // 'signal_based' is not a style the editor offers, so it is opened as 'hybrid' further down.
  const exitStyle = textOr(stored.exit_strategy, 'hybrid')
  return {
    name: textOr(strategy.name, ''),
    description: textOr(strategy.description, ''),
    type: textOr(strategy.type || strategy.strategy_type || strategy.strategyType, empty.type),
    parameters: {
      indicators: indicatorsIn(stored.indicators).map(toFormIndicator),
      conditions: toRules(stored),
      combo_logic: textOr(stored.combo_logic, 'AND') as ComboLogic,
      min_agree: firstAmount(2, stored.min_agree),
      exit_strategy: exitStyle === 'signal_based' ? 'hybrid' : exitStyle,
      risk_management: toRiskSettings(stored, isStored),
      ...(isRecord(stored.trade_rules) && { trade_rules: { ...stored.trade_rules } }),
      ...(isRecord(stored.ai_review_meta) && { ai_review_meta: stored.ai_review_meta }),
    },
  }
}

/** Some records only name them. */
function indicatorsIn(list: unknown): Fields[] {
  // Names become records here, so "RSI" turns into an indicator of that name with no parameters.
  if (!Array.isArray(list)) return []
  return recordsIn(list.map((one: unknown) => (typeof one === 'string' ? { name: one } : one)))
}

function toFormIndicator({ name, parameters, ...settings }: Fields): FormIndicator {
  // The rest pattern made a new object, so this leaves the strategy alone. Without it, a key left
  // on a flat record would end up among the indicator's parameters.
  delete settings.key
  // A flat record such as `{ name: 'RSI', period: 14 }` has its settings moved into the
  // parameters. With a proper parameters record, the other fields stay beside it.
  if (!isRecord(parameters)) return createIndicator(textOr(name, ''), settings)
  return { ...settings, ...createIndicator(textOr(name, ''), parameters) }
}

function toRules({ conditions, entry_conditions, exit_conditions }: StrategyParameters): RuleRow[] {
  const mixed = recordsIn(conditions)
  // The mixed list wins outright: the separate entry and exit lists are read only if it has no
  // usable row. A row in it without a known type becomes an entry.
  if (mixed.length) return mixed.map((row) => toRule(row, 'entry'))
  return [
    ...recordsIn(entry_conditions).map((row) => toRule(row, 'entry')),
    ...recordsIn(exit_conditions).map((row) => toRule(row, 'exit')),
  ]
}

/** Some records use `type` for something else; then the list that holds the rule tells. */
function toRule(row: Fields, listed: RuleType): RuleRow {
  // Makes "buy" pass as "BUY". Any other word leaves the action undefined, which `alignExitRows`
  // takes on an exit rule as closing every side.
  const action = textOr(row.action, '').toUpperCase()
  return {
    ...row,
    key: newKey(),
    type: row.type === 'entry' || row.type === 'exit' ? row.type : listed,
    action: action === 'BUY' || action === 'SELL' ? action : undefined,
    logic: textOr(row.logic, ''),
  }
}

function toRiskSettings(stored: StrategyParameters, isStored: boolean): RiskSettings {
  const { stop_loss_atr_multiple, take_profit_atr_multiple, atr_period } = stored
  // The engine's copies of them are all that some records have.
  const copies = { stop_loss_atr_multiple, take_profit_atr_multiple, atr_period }
  // The copies go in first, so a value in the risk settings overrides the one beside them.
  const risk: Fields = { ...copies, ...recordIn(stored.risk_management) }
  const trailing = recordIn(stored.trailing_stop ?? risk.trailing_stop)
  const known = knownStopMethod(risk, trailing)
  // A stored method that the editor doesn't know is kept by its name, or as an empty string if
  // there is none; a suggestion falls back to fixed pips.
  const method = known || (isStored ? textOr(risk.stop_method, '') : 'fixed_pips')
  const isPips = method === 'fixed_pips'
  // Covers the trailing method too. With an unknown stored method neither flag is set, so pips and
  // multiples all become 0.
  const isAtr = known !== '' && !isPips
  /** A stored 0 or gap stays; elsewhere the usual value takes its place. */
  const amountOr = (usual: number, ...values: unknown[]) =>
    isStored
      ? (values.map(toNumber).find((value) => value !== null) ?? null)
      : firstAmount(usual, ...values)
  // Amounts of a method that isn't in force are set to 0, even if the record holds some: under an
  // ATR method, 50 stored pips come out as 0.
  const inPips = (value: unknown, fallback: number) => (isPips ? amountOr(fallback, value) : 0)
  const inAtr = (value: unknown, fallback: number) => (isAtr ? amountOr(fallback, value) : 0)
  return {
    use_atr_stops: isAtr,
    stop_method: method,
    stop_loss_pips: inPips(risk.stop_loss_pips, 50),
    take_profit_pips: inPips(risk.take_profit_pips, 100),
    stop_loss_atr_multiple: inAtr(risk.stop_loss_atr_multiple, 2),
    take_profit_atr_multiple: inAtr(
      risk.take_profit_atr_multiple,
      method === 'trailing_atr' ? 0 : 3,
    ),
    atr_period: amountOr(14, risk.atr_period),
    trailing_trigger_atr_multiple: amountOr(
      1,
      risk.trailing_trigger_atr_multiple,
      trailing.trigger_atr_multiple,
    ),
    trailing_distance_atr_multiple: amountOr(
      0.5,
      risk.trailing_distance_atr_multiple,
      trailing.distance_atr_multiple,
    ),
    max_risk_per_trade: amountOr(2, risk.max_risk_per_trade),
    max_open_trades: amountOr(3, risk.max_open_trades),
  }
}

/** Empty when nothing tells of one that the editor knows. */
function knownStopMethod(risk: Fields, trailing: Fields): StopMethod | '' {
  // The order of the checks settles records that contradict themselves: trailing goes before ATR,
  // and ATR before pips.
  const method = risk.stop_method
  if (isTrailingMethod(method) || trailing.enabled === true) return 'trailing_atr'
  // A missing amount becomes NaN, which fails the comparison just as 0 does.
  const hasPips = Number(risk.stop_loss_pips) > 0 || Number(risk.take_profit_pips) > 0
  const hasMultiples =
    Number(risk.stop_loss_atr_multiple) > 0 || Number(risk.take_profit_atr_multiple) > 0
  // Multiples alone are enough only without pips: a multiple of 2 means ATR, but with 50 pips
  // beside it the result is fixed pips, unless the flag or the method says ATR.
  const isAtr =
    risk.use_atr_stops === true || method === 'atr_multiplier' || (hasMultiples && !hasPips)
  if (isAtr) return 'atr_multiplier'
  return hasPips || method === 'fixed_pips' ? 'fixed_pips' : ''
}
