/*
 * Gathers what keeps a strategy form from being saved into one flat list, each problem with its
 * input and wizard step. Small checks return arrays of problems, which are grouped by step, and
 * the place of a group becomes the step number. Many of the checks also look at the stored form
 * and let a value pass that would be refused if it were new. The form itself is only read.
 */
import { sanitizeLogicExpression } from '@/core/utils/conditionLanguage/sanitizeLogicExpression'
import type { RuleRow, RuleType, StrategyEditorForm } from './editorForm'
import { findExitStyle, usesStops } from './exitStyles'
import { formatIndicatorName } from './indicatorCatalogue'
import { getIndicatorParamsConfig } from './indicatorParameters'
import { missingVariable } from './indicatorVariables'
import {
  isStoredAmount,
  riskRewardRatio,
  stopMethodInForce,
  type RiskAmount,
  type RiskSettings,
} from './stopMethods'

export interface FormProblem {
  /** The `data-field` of the input that mends it. */
  field: string
  message: string
  /** The wizard's step that shows the input. */
  step: number
}

/**
 * The checks leave the step out, since it follows from the group they are called in.
 */
type Problem = Omit<FormProblem, 'step'>

export interface ValidationContext {
  /** What is wrong with a rule's formula, an empty one included. */
  formulaError: (rule: RuleRow) => string | undefined
  /** The strategy as it was stored. What the gateway runs already is no reason to refuse an edit. */
  stored: StrategyEditorForm | null
}

/** Every reason why the strategy can't be saved as it stands, in the order of the form. */
export function validateStrategyForm(
  form: StrategyEditorForm,
  context: ValidationContext,
): FormProblem[] {
  const { indicators, conditions, exit_strategy: exitStyle } = form.parameters
  const { risk_management: risk } = form.parameters
  const storedRisk = context.stored?.parameters.risk_management
  const hasEntry = conditions.some(({ type }) => type === 'entry')
  // The index of each group is its step: 0 for the name, 1 for the indicators, 2 for the entries,
  // 3 for exits and risk. Adding or moving a group renumbers the ones after it.
  const steps: Problem[][] = [
    missing(!form.name.trim(), 'name', 'Strategy name is required'),
    [
      ...missing(!indicators.length, 'indicators', 'At least one indicator is required'),
      ...agreementProblems(form, context.stored),
      ...parameterProblems(form, context.stored),
    ],
    [
      ...missing(!hasEntry, 'conditions', 'At least one entry condition is required'),
      ...ruleProblems(form, 'entry', context),
    ],
    [
      ...exitStyleProblems(exitStyle),
      ...(exitStyle === 'hybrid' ? exitRuleProblems(form, context) : []),
      ...(usesStops(exitStyle) ? stopProblems(risk, storedRisk) : []),
      ...limitProblems(risk, storedRisk),
    ],
  ]
  return steps.flatMap((problems, step) => problems.map((problem) => ({ ...problem, step })))
}

/**
 * Returns a list rather than a single problem, so that callers can spread it whether or not
 * something is missing.
 */
const missing = (isMissing: boolean, field: string, message: string): Problem[] =>
  isMissing ? [{ field, message }] : []

/**
 * An empty style is reported as missing. A style for which `findExitStyle` returns nothing raises
 * no problem here.
 */
function exitStyleProblems(exitStyle: string): Problem[] {
  return [
    ...missing(!exitStyle, 'exit_strategy', 'Exit strategy type is required'),
    ...missing(
      !!findExitStyle(exitStyle)?.comingSoon,
      'exit_strategy',
      'This exit strategy is coming soon. Please select an available option.',
    ),
  ]
}

/**
 * Called for the hybrid style only; with other styles the exit rules are not checked.
 */
function exitRuleProblems(form: StrategyEditorForm, context: ValidationContext): Problem[] {
  return [
    ...missing(
      !form.parameters.conditions.some(({ type }) => type === 'exit'),
      'exit_conditions',
      'At least one exit condition is required for hybrid exit strategy',
    ),
    ...ruleProblems(form, 'exit', context),
  ]
}

function ruleProblems(
  { parameters: { conditions, indicators } }: StrategyEditorForm,
  type: RuleType,
  { formulaError, stored }: ValidationContext,
): Problem[] {
  const before = stored?.parameters
  // Stored and current formulas go through the same clean-up, so differences that it removes don't
  // count as an edit. Without a stored form the set is empty and nothing is excused.
  const accepted = new Set(before?.conditions.map(({ logic }) => sanitizeLogicExpression(logic)))
  // A stored formula is excused only while it lacks the same variable, or none, as it did with the
  // stored indicators. If an indicator that it uses is removed, the two results differ and the
  // error is shown after all.
  const isAccepted = (formula: string) =>
    formula !== '' &&
    accepted.has(formula) &&
    missingVariable(formula, indicators) === missingVariable(formula, before?.indicators ?? [])
  // Numbers the rules before filtering, because the field needs the position among all conditions
  // while the title counts within the type. In the order entry, exit, exit, entry, the last rule
  // is `condition-3` but "Entry Condition 2".
  const rules = [...conditions.entries()].filter(([, rule]) => rule.type === type)
  return rules.flatMap(([position, rule], index) => {
    // A missing direction takes precedence over a formula error, and a stored formula doesn't
    // excuse it.
    const isUndirected = type === 'entry' && !rule.action
    const error = isUndirected ? 'Choose Buy or Sell' : formulaError(rule)
    if (!error || (!isUndirected && isAccepted(sanitizeLogicExpression(rule.logic)))) return []
    const title = `${type === 'entry' ? 'Entry' : 'Exit'} Condition ${index + 1}`
    return [{ field: `condition-${position}`, message: `${title}: ${error}` }]
  })
}

/** More than there are indicators could never agree, and the strategy would never trade. */
function agreementProblems(
  { parameters: { indicators, combo_logic, min_agree } }: StrategyEditorForm,
  stored: StrategyEditorForm | null,
): Problem[] {
  const most = indicators.length
  // An empty or zero agreement counts as 2.
  const count = min_agree || 2
  // A whole number below 2 passes only if it was stored like that. The upper limit, checked
  // separately below, has no such exception.
  const isAllowed =
    Number.isInteger(count) && (count >= 2 || min_agree === stored?.parameters.min_agree)
  // With fewer than two indicators there is nothing to agree on. With exactly two, the only value
  // left is 2, which is why the message then names no range.
  if (combo_logic !== 'MIN_AGREE' || most < 2 || (isAllowed && count <= most)) return []
  const range = most > 2 ? `between 2 and ${most}` : '2'
  return [{ field: 'min_agree', message: `Minimum agreement must be ${range}` }]
}

function parameterProblems(
  { parameters: { indicators } }: StrategyEditorForm,
  stored: StrategyEditorForm | null,
): Problem[] {
  return indicators.flatMap(({ key, name, parameters }, position) => {
    // Looks the indicator up by key rather than by position, so it is still compared with its own
    // stored values after others were added or removed before it.
    const before = stored?.parameters.indicators.find((indicator) => indicator.key === key)
    return getIndicatorParamsConfig(name).flatMap(({ key: parameter, label, min, max, step }) => {
      const value = parameters[parameter]
      // Empty parameters raise no problem here. They are tested on their own because `Number('')`
      // and `Number(null)` are 0 and would otherwise be judged as a typed zero.
      const isEmpty = value === undefined || value === null || value === ''
      const isInRange = Number(value) >= min && Number(value) <= max
      // A parameter whose configuration gives no `step` takes whole numbers only: a period of 14.5
      // lies between 1 and 200 and is still refused.
      const isWhole = step !== undefined || Number.isInteger(Number(value))
      if (isEmpty || (isInRange && isWhole) || value === before?.parameters[parameter]) return []
      const title = `${formatIndicatorName(name)} #${position}`
      const range = `${isWhole ? '' : 'a whole number '}between ${min} and ${max}`
      const message = `${title}: ${label} must be ${range}`
      return [{ field: `indicator-${key}-${parameter}`, message }]
    })
  })
}

/**
 * Checks only the amounts that the method in force uses, so leftovers of another method don't
 * block saving.
 */
function stopProblems(risk: RiskSettings, stored: RiskSettings | undefined): Problem[] {
  const problems: Problem[] = []
  const isKept = (field: RiskAmount) => isStoredAmount(risk, stored, field)
  const positive = (field: RiskAmount, name: string) => {
    // Written as a negation so that NaN is caught along with zero, negative and empty amounts.
    if (!(Number(risk[field]) > 0) && !isKept(field)) {
      problems.push({ field, message: `${name} must be greater than 0` })
    }
  }
  // Compares the two distances through their ratio: a stop of 50 pips with a target of 40 gives
  // 0.8 and is reported at the target. A ratio of 0 is skipped, as `positive` already reports
  // missing amounts. Both amounts must be as stored to be excused, since changing either one
  // changes the ratio.
  const noNearerThan = (stop: RiskAmount, target: RiskAmount, message: string) => {
    const ratio = riskRewardRatio(risk)
    const areKept = isKept(stop) && isKept(target)
    if (ratio > 0 && ratio < 1 && !areKept) problems.push({ field: target, message })
  }
  switch (stopMethodInForce(risk)) {
    // The take profit isn't checked here: a trailing stop may go without a target.
    case 'trailing_atr':
      positive('atr_period', 'ATR period')
      positive('stop_loss_atr_multiple', 'Initial stop (ATR multiple)')
      positive('trailing_trigger_atr_multiple', 'Trail activation (ATR multiple)')
      positive('trailing_distance_atr_multiple', 'Trail distance (ATR multiple)')
      break
    case 'atr_multiplier':
      if (!isAtrPeriod(risk.atr_period) && !isKept('atr_period')) {
        problems.push({ field: 'atr_period', message: 'ATR period must be between 5 and 50' })
      }
      positive('stop_loss_atr_multiple', 'Stop loss ATR multiple')
      positive('take_profit_atr_multiple', 'Take profit ATR multiple')
      noNearerThan(
        'stop_loss_atr_multiple',
        'take_profit_atr_multiple',
        'Take profit ATR multiple should be at least equal to stop loss ATR multiple',
      )
      break
    case 'fixed_pips':
      positive('stop_loss_pips', 'Stop loss (pips)')
      positive('take_profit_pips', 'Take profit (pips)')
      noNearerThan(
        'stop_loss_pips',
        'take_profit_pips',
        'Take profit should be at least equal to stop loss',
      )
      break
    // A method that none of the cases covers passes as long as it is the stored one.
    default:
      if (risk.stop_method !== stored?.stop_method) {
        problems.push({
          field: 'stop_method',
          message: 'Stop loss method is required when ATR is disabled',
        })
      }
  }
  return problems
}

/**
 * An emptied period is null, which `Number` turns into 0, so it falls below the range.
 */
const isAtrPeriod = (period: number | null) => Number(period) >= 5 && Number(period) <= 50

/** 20 typed for 2.0 would stake a fifth of the account on one trade. */
const RISK_LIMITS = [
  { field: 'max_risk_per_trade', name: 'Max risk per trade', max: 10 },
  { field: 'max_open_trades', name: 'Max open trades', max: 10 },
] as const

/**
 * Yields at most one problem per field, the first that applies. An unchanged value is let through
 * before any limit is looked at.
 */
function limitProblems(risk: RiskSettings, stored: RiskSettings | undefined): Problem[] {
  return RISK_LIMITS.flatMap(({ field, name, max }) => {
    const value = Number(risk[field])
    if (risk[field] === stored?.[field]) return []
    if (!(value > 0)) return [{ field, message: `${name} must be greater than 0` }]
    if (value > max) return [{ field, message: `${name} must not be greater than ${max}` }]
    // Only the number of trades has to be whole; a risk of 0.5 per trade is fine.
    const isBroken = field === 'max_open_trades' && !Number.isInteger(value)
    return isBroken ? [{ field, message: `${name} must be a whole number` }] : []
  })
}
