import type { RuleRow, StrategyEditorForm } from '../../utils/wizard/editorForm'
import { buildCombinedPresetLogic } from '../../utils/wizard/presets'
import type { FormulaChecks } from './useFormulaChecks'

/**
 * Writes the indicators' suggestions into rules. A formula that was placed follows its indicators
 * until the user changes it; from then on it is his.
 */
export function usePresets(form: StrategyEditorForm, checks: FormulaChecks) {
  const placed = new Map<number, string>()

  const presetFor = ({ action, type }: Pick<RuleRow, 'action' | 'type'>) =>
    buildCombinedPresetLogic(form.parameters.indicators, action, type, form.parameters)

  const belongsToUser = ({ key, logic }: RuleRow) =>
    logic.trim() !== '' && logic !== placed.get(key)

  function place(rule: RuleRow, formula: string): void {
    placed.set(rule.key, formula)
    if (rule.logic === formula) return
    rule.logic = formula
    void checks.checkAtGateway(rule)
  }

  /** Without any indicator there is nothing to place. */
  function applyPresetLogic(rule: RuleRow, isForced = false): void {
    const formula = presetFor(rule)
    if (formula && (isForced || !belongsToUser(rule))) place(rule, formula)
  }

  /** A placed formula that was rewritten for the user stays a placed one. */
  function rewrite(rule: RuleRow, formula: string): void {
    if (placed.get(rule.key) === rule.logic) placed.set(rule.key, formula)
    rule.logic = formula
  }

  /** Typing makes a rule the user's, also if its text matches a suggestion again later. */
  function editFormula(rule: RuleRow, formula: string): void {
    rule.logic = formula
    if (formula.trim() !== placed.get(rule.key)) placed.delete(rule.key)
    checks.noteTyping(rule)
  }

  return {
    presetFor,
    belongsToUser,
    place,
    applyPresetLogic,
    /** After a change of the indicators or of how they combine. */
    refresh: () => form.parameters.conditions.forEach((rule) => applyPresetLogic(rule)),
    rewrite,
    editFormula,
  }
}

export type Presets = ReturnType<typeof usePresets>
