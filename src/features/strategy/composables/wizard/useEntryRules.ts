/*
 * Manages the entry rules, which share one list with the exit rules and differ from them by
 * `type`. Adding, removing or turning an entry ends by syncing the exits, because the directions
 * of the entries decide which exits are needed. `appendEntry` is the bare step without target,
 * preset or sync, which are left to its caller.
 */
import { computed } from 'vue'
import {
  createRule,
  type RuleAction,
  type RuleRow,
  type StrategyEditorForm,
} from '../../utils/wizard/editorForm'
import { formulaExamples, type FormulaExample } from '../../utils/wizard/formulaExamples'
import type { FormulaChecks } from './useFormulaChecks'
import type { Presets } from './usePresets'
import type { RuleTarget } from './useRuleTarget'

export function useEntryRules(
  form: StrategyEditorForm,
  presets: Presets,
  checks: FormulaChecks,
  target: RuleTarget,
  syncExitActionsToEntry: () => void,
) {
  const entryRules = computed(() =>
    form.parameters.conditions.filter(({ type }) => type === 'entry'),
  )

  /** The list's own, reactive row rather than the bare one that was put in. */
  function appendEntry(): RuleRow {
    form.parameters.conditions.push(createRule('entry', 'BUY'))
    return form.parameters.conditions.at(-1) as RuleRow
  }

  function addEntryCondition(): RuleRow {
    const rule = appendEntry()
    target.moveTarget(rule)
    presets.applyPresetLogic(rule, true)
    syncExitActionsToEntry()
    return rule
  }

  function removeCondition({ key }: RuleRow): void {
    // The row is found by its `key`, so the caller's object need not be the very one in the list.
    form.parameters.conditions = form.parameters.conditions.filter((rule) => rule.key !== key)
    syncExitActionsToEntry()
  }

  /** A formula for the other direction would trade the wrong way, whoever wrote it. */
  function onEntryActionChange(rule: RuleRow, action: RuleAction): void {
    // Read before the assignment overwrites it. A first choice of direction is no turn; a change
    // from BUY to SELL is.
    const isTurned = rule.action !== undefined
    rule.action = action
    presets.applyPresetLogic(rule, isTurned)
    syncExitActionsToEntry()
  }

  function loadExample({ logic }: FormulaExample): RuleRow {
    // An example goes into the first entry; a new one is added just when there is none.
    const rule = entryRules.value[0] ?? addEntryCondition()
    presets.place(rule, logic)
    void checks.checkAtGateway(rule)
    return rule
  }

  return {
    entryRules,
    conditionExamples: computed(() => formulaExamples(form.parameters)),
    appendEntry,
    addEntryCondition,
    removeCondition,
    onEntryActionChange,
    loadExample,
  }
}

export type EntryRules = ReturnType<typeof useEntryRules>
