import type { StrategyParameters, StrategyRecord } from '@/core/types/strategies'
import { toNumber } from '@/core/utils/numbers'
import { isRecord } from '@/core/utils/storage'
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
import type { RiskSettings, StopMethod } from './stopMethods'

type Fields = Record<string, unknown>

const textOr = (value: unknown, fallback: string) =>
  typeof value === 'string' && value ? value : fallback

/** The first of the values that is a number and not 0. */
const usableAmount = (fallback: number, ...values: unknown[]) =>
  values.map(toNumber).find(Boolean) ?? fallback

const firstAmount = (_fallback: number, ...values: unknown[]) =>
  values.map(toNumber).find((value) => value !== null) ?? null

const recordIn = (value: unknown): Fields => (isRecord(value) ? value : {})
const recordsIn = (value: unknown): Fields[] => (Array.isArray(value) ? value.filter(isRecord) : [])

/** Some records only name them. */
const indicatorsIn = (value: unknown): Fields[] =>
  recordsIn(
    Array.isArray(value) &&
      value.map((one: unknown) => (typeof one === 'string' ? { name: one } : one)),
  )

/**
 * The editor's form for a strategy, which isn't touched. What a suggestion leaves open gets the usual
 * value; a stored strategy trades as it is, so nothing that it goes without is added to it.
 */
export function formFromStrategy(strategy: StrategyRecord, isStored = false): StrategyEditorForm {
  const stored: StrategyParameters = {
    // Some records keep it beside the parameters only.
    risk_management: recordIn(strategy.risk_management ?? strategy.riskManagement),
    ...recordIn(strategy.parameters),
  }
  const empty = createEmptyForm()
  const exitStyle = textOr(stored.exit_strategy, 'hybrid')
  return {
    name: textOr(strategy.name, ''),
    description: textOr(strategy.description, ''),
    type: textOr(strategy.type || strategy.strategy_type || strategy.strategyType, empty.type),
    parameters: {
      indicators: indicatorsIn(stored.indicators).map(toFormIndicator),
      conditions: toRules(stored),
      combo_logic: textOr(stored.combo_logic, 'AND') as ComboLogic,
      min_agree: usableAmount(2, stored.min_agree),
      exit_strategy: exitStyle === 'signal_based' ? 'hybrid' : exitStyle,
      risk_management: toRiskSettings(stored, isStored),
      ...(isRecord(stored.trade_rules) && { trade_rules: { ...stored.trade_rules } }),
      ...(isRecord(stored.ai_review_meta) && { ai_review_meta: stored.ai_review_meta }),
    },
  }
}

export function toFormIndicator({ name, parameters, ...settings }: Fields): FormIndicator {
  delete settings.key
  if (!isRecord(parameters)) return createIndicator(textOr(name, ''), settings)
  return { ...settings, ...createIndicator(textOr(name, ''), parameters) }
}

function toRules({ conditions, entry_conditions, exit_conditions }: StrategyParameters): RuleRow[] {
  const mixed = recordsIn(conditions)
  const rows: Fields[] = mixed.length
    ? mixed
    : [
        ...recordsIn(entry_conditions).map(withType('entry')),
        ...recordsIn(exit_conditions).map(withType('exit')),
      ]
  return rows.map((row) => {
    const action = textOr(row.action, '').toUpperCase()
    return {
      ...row,
      key: newKey(),
      type: row.type === 'exit' ? 'exit' : 'entry',
      action: action === 'BUY' || action === 'SELL' ? action : undefined,
      logic: textOr(row.logic, ''),
    }
  })
}

/** Records may use the word for something else; then the list that holds the rule tells. */
const withType =
  (type: RuleType) =>
  (row: Fields): Fields => ({ ...row, type: isRuleType(row.type) ? row.type : type })

const isRuleType = (type: unknown): type is RuleType => type === 'entry' || type === 'exit'

function toRiskSettings(stored: StrategyParameters, isStored: boolean): RiskSettings {
  const { stop_loss_atr_multiple, take_profit_atr_multiple, atr_period } = stored
  // The engine's copies of them are all that some records have.
  const copies = { stop_loss_atr_multiple, take_profit_atr_multiple, atr_period }
  const risk: Fields = { ...copies, ...recordIn(stored.risk_management) }
  const trailing = recordIn(stored.trailing_stop ?? risk.trailing_stop)
  const known = knownStopMethod(risk, trailing)
  const method = known || (isStored ? textOr(risk.stop_method, '') : 'fixed_pips')
  const isPips = method === 'fixed_pips'
  const isAtr = known !== '' && !isPips
  const amountOr = isStored ? firstAmount : usableAmount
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
  const method = risk.stop_method
  if (method === 'trailing_atr' || method === 'preventative' || trailing.enabled === true) {
    return 'trailing_atr'
  }
  const hasPips = Number(risk.stop_loss_pips) > 0 || Number(risk.take_profit_pips) > 0
  const hasMultiples =
    Number(risk.stop_loss_atr_multiple) > 0 || Number(risk.take_profit_atr_multiple) > 0
  const isAtr =
    risk.use_atr_stops === true || method === 'atr_multiplier' || (hasMultiples && !hasPips)
  if (isAtr) return 'atr_multiplier'
  return hasPips || method === 'fixed_pips' ? 'fixed_pips' : ''
}
