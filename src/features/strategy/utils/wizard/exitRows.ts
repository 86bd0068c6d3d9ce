import { createRule, type RuleAction, type RuleRow } from './editorForm'
import { joinPresetExpressions } from './presets'

/** Closing orders that the entries call for: SELL closes what was bought, BUY what was sold. */
export function requiredExitActions(rules: readonly RuleRow[]): RuleAction[] {
  const entries = rules.filter(({ type }) => type === 'entry')
  const buys = entries.some(({ action }) => action === 'BUY')
  const sells = entries.some(({ action }) => action === 'SELL')
  if (sells) return buys ? ['SELL', 'BUY'] : ['BUY']
  return ['SELL']
}

export interface AlignedRules {
  rules: RuleRow[]
  /** Exit rules that no entry calls for any longer. */
  dropped: RuleRow[]
}

/**
 * One exit rule per required action. Several of one side are joined, and one that names no side
 * closes every side.
 */
export function alignExitRows(rules: readonly RuleRow[]): AlignedRules {
  const required = requiredExitActions(rules)
  const exits = rules.filter(({ type }) => type === 'exit')
  const kept = new Map<RuleRow, RuleRow>()
  const added: RuleRow[] = []
  for (const action of required) {
    const sameSide = exits.filter((rule) => rule.action === action || !rule.action)
    const formulas = [...new Set(sameSide.map(({ logic }) => logic.trim()).filter(Boolean))]
    const own = sameSide.find((rule) => rule.action === action)
    const logic = formulas.length > 1 ? joinPresetExpressions(formulas, 'OR') : formulas[0]
    if (!own) added.push(createRule('exit', action, logic))
    else kept.set(own, logic && logic !== own.logic.trim() ? { ...own, logic } : own)
  }
  return {
    rules: [
      ...rules.flatMap((rule) => (rule.type === 'entry' ? [rule] : (kept.get(rule) ?? []))),
      ...added,
    ],
    dropped: exits.filter(({ action }) => action && !required.includes(action)),
  }
}
