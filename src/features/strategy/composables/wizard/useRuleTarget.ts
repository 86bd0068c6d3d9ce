import { shallowReactive } from 'vue'
import type { RuleRow, RuleType, StrategyEditorForm } from '../../utils/wizard/editorForm'
import type { Presets } from './usePresets'

/**
 * The rule that inserted and suggested formulas go to, one for entries and one for exits. Only the
 * user moves it, by a focus or by an assistant button; what happens to other rules never does.
 */
export function useRuleTarget(form: StrategyEditorForm, presets: Presets) {
  const chosen = shallowReactive<Partial<Record<RuleType, Pick<RuleRow, 'key' | 'action'>>>>({})

  /** Should the rule be gone, the first of its direction takes its place, else the first there is. */
  function targetRule(type: RuleType): RuleRow | undefined {
    const rules = form.parameters.conditions.filter((rule) => rule.type === type)
    const { key, action } = chosen[type] ?? {}
    return (
      rules.find((rule) => rule.key === key) ??
      rules.find((rule) => rule.action === action) ??
      rules[0]
    )
  }

  function moveTarget({ type, key, action }: RuleRow): void {
    chosen[type] = { key, action }
  }

  /** Puts a variable or an operator behind the formula that was worked on last. */
  function appendToTarget(type: RuleType, text: string): RuleRow | undefined {
    const rule = targetRule(type)
    if (rule) presets.editFormula(rule, [rule.logic.trimEnd(), text].filter(Boolean).join(' '))
    return rule
  }

  return {
    targetRule,
    appendToTarget,
    moveTarget,
    isTarget: (rule: RuleRow) => chosen[rule.type]?.key === rule.key,
  }
}

export type RuleTarget = ReturnType<typeof useRuleTarget>
