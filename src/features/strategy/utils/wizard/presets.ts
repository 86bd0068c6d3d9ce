import type { ComboLogic, FormIndicator, RuleAction, RuleType } from './editorForm'
import { formatIndicatorName, indicatorOutputs, normalizeIndicatorKey } from './indicatorCatalogue'

/** An exit's action names the order that closes: SELL closes a long position, BUY a short one. */
interface ActionExpressions {
  entry: Record<RuleAction, string>
  exit: Record<RuleAction, string>
}

export interface PresetPart {
  key: number
  /** "RSI #0" */
  label: string
  logic: string
}

/** More clauses than anybody would read; such a combination is left to the user. */
const MOST_GROUPS = 100

/** What an indicator suggests for either direction; most signals end a trade of the other one. */
export function getIndicatorActionExpressions(name: string, position: number): ActionExpressions {
  const [first = '', second = '', third = ''] = indicatorOutputs(name).map(
    (output) => `${output}_${position}`,
  )
  const both = (BUY: string, SELL: string): ActionExpressions => ({
    entry: { BUY, SELL },
    exit: { BUY, SELL },
  })
  switch (normalizeIndicatorKey(name)) {
    case 'rsi':
      return both(`${first} < 30`, `${first} > 70`)
    case 'stoch':
      return both(`${first} < 20`, `${first} > 80`)
    case 'sma':
    case 'ema':
      return both(`crosses_above(close, ${first})`, `crosses_below(close, ${first})`)
    case 'macd':
      return both(`crosses_above(${first}, ${second})`, `crosses_below(${first}, ${second})`)
    case 'bbands':
      return {
        entry: { BUY: `close <= ${third}`, SELL: `close >= ${first}` },
        exit: { BUY: `close <= ${second}`, SELL: `close >= ${second}` },
      }
    case 'adx':
      return {
        entry: { BUY: `${first} > 25`, SELL: `${first} > 25` },
        exit: { BUY: `${first} < 20`, SELL: `${first} < 20` },
      }
    default:
      return both(`${first} > prev(${first})`, `${first} < prev(${first})`)
  }
}

export function getIndicatorPresetParts(
  indicators: readonly FormIndicator[],
  action: RuleAction | undefined,
  type: RuleType = 'entry',
): PresetPart[] {
  if (!action) return []
  return indicators.map(({ key, name }, position) => ({
    key,
    label: `${formatIndicatorName(name)} #${position}`,
    logic: getIndicatorActionExpressions(name, position)[type][action],
  }))
}

const wrapExprIfNeeded = (formula: string) =>
  /\b(?:AND|OR)\b/i.test(formula) ? `(${formula})` : formula

export function joinPresetExpressions(formulas: readonly string[], operator: 'AND' | 'OR'): string {
  const filled = formulas.filter((formula) => formula.trim())
  return filled.length > 1 ? filled.map(wrapExprIfNeeded).join(` ${operator} `) : (filled[0] ?? '')
}

/** The formula of all indicators together; empty without any. */
export function buildCombinedPresetLogic(
  indicators: readonly FormIndicator[],
  action: RuleAction | undefined,
  type: RuleType,
  combination: { combo_logic: ComboLogic; min_agree?: number },
): string {
  const formulas = getIndicatorPresetParts(indicators, action, type).map(({ logic }) => logic)
  if (combination.combo_logic !== 'MIN_AGREE') {
    return joinPresetExpressions(formulas, combination.combo_logic === 'OR' ? 'OR' : 'AND')
  }
  const groups = groupsOf(formulas, Math.max(1, combination.min_agree || 2))
  if (groups.length > MOST_GROUPS) return ''
  return joinPresetExpressions(
    groups.map((group) => joinPresetExpressions(group, 'AND')),
    'OR',
  )
}

/** Every choice of `size` formulas, in their order; all of them when there are no more. */
function groupsOf(formulas: readonly string[], size: number): string[][] {
  if (formulas.length <= size) return formulas.length ? [[...formulas]] : []
  let groups: string[][] = [[]]
  for (const [index, formula] of formulas.entries()) {
    const left = formulas.length - index - 1
    groups = groups
      .flatMap((group) => (group.length < size ? [[...group, formula], group] : [group]))
      .filter((group) => group.length + left >= size)
    if (groups.length > MOST_GROUPS * size) return groups
  }
  return groups
}
