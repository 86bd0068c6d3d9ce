/*
 * Connects the assistant's sidebar with the rules of the strategy editor. The mode says whether
 * the talk is about indicators, entries or exits, and `target` says which rule of that type is
 * meant. The context for the assistant is computed from both and from the form, so it follows the
 * user's edits. A formula that comes back is cleaned, written into the targeted rule and sent to
 * be checked.
 */
import { computed, shallowRef } from 'vue'
import { sanitizeLogicExpression } from '@/core/utils/conditionLanguage/sanitizeLogicExpression'
import type { RuleRow, RuleType, StrategyEditorForm } from '../../utils/wizard/editorForm'
import { indicatorVariables, PRICE_VARIABLES } from '../../utils/wizard/indicatorVariables'
import { getIndicatorPresetParts } from '../../utils/wizard/presets'
import type { EntryRules } from './useEntryRules'
import { closedSide, type ExitRules } from './useExitRules'
import type { FormulaChecks } from './useFormulaChecks'
import type { RuleTarget } from './useRuleTarget'

export type CopilotMode = 'indicators' | RuleType

const TASKS: Record<CopilotMode, string> = {
  indicators: 'Help choose and configure indicators for this strategy.',
  entry:
    'Help write a boolean ENTRY formula. Action (BUY/SELL) is chosen separately — do not put BUY/SELL in the formula.',
  exit: 'Help write a boolean EXIT formula to close positions. Action closes long (SELL) or short (BUY) — do not put BUY/SELL in the formula.',
}

/** The editor's side of the assistant: what it is told about, and where its formulas go. */
export function useCopilot(
  form: StrategyEditorForm,
  target: RuleTarget,
  entries: EntryRules,
  exits: ExitRules,
  checks: FormulaChecks,
) {
  const showAISidebar = shallowRef(false)
  const aiSidebarMode = shallowRef<CopilotMode>('indicators')

  // The mode 'indicators' counts as entry here, so a formula applied from there lands in an entry
  // rule.
  const ruleType = (): RuleType => (aiSidebarMode.value === 'exit' ? 'exit' : 'entry')

  // Without a rule the mode alone decides. With one, the targeted row must have the same `key`
  // too.
  const isOpenOn = (mode: CopilotMode, rule?: RuleRow) =>
    showAISidebar.value &&
    aiSidebarMode.value === mode &&
    (!rule || target.targetRule(rule.type)?.key === rule.key)

  /** Opens the assistant on a rule, or closes it when it is open there already. */
  function toggleAISidebar(mode: CopilotMode, rule?: RuleRow): void {
    // Has to be read before the target and the mode move. When the sidebar is open on the first
    // entry and the second is clicked, this is false and the sidebar stays open; read after the
    // move it would be true and the sidebar would close.
    const wasOpen = isOpenOn(mode, rule)
    if (rule) target.moveTarget(rule)
    aiSidebarMode.value = mode
    showAISidebar.value = !wasOpen
  }

  function openExitAIAssistant(): void {
    // The exit rows are brought up to date before the first one is picked. If there is still none,
    // the sidebar stays as it was.
    exits.ensureExitConditions()
    const rule = exits.exitSideEditors.value[0]
    if (rule) toggleAISidebar('exit', rule)
  }

  /** An open assistant follows the user from one formula to the next. */
  function focusRule(rule: RuleRow): void {
    target.moveTarget(rule)
    if (aiSidebarMode.value !== 'indicators') aiSidebarMode.value = rule.type
  }

  // Returns the row that took the formula, or `undefined` when the text was empty after cleaning
  // or no row could take it.
  function handleApplyExpression(text: string): RuleRow | undefined {
    const formula = sanitizeLogicExpression(text)
    if (!formula) {
      console.warn('[StrategyModal] Apply Rule ignored — empty expression')
      return undefined
    }
    const type = ruleType()
    if (type === 'exit') exits.ensureExitConditions()
    // An entry can be appended on the spot. An exit cannot, since exit rows follow from the
    // directions of the entries.
    const rule = target.targetRule(type) ?? (type === 'entry' ? entries.appendEntry() : undefined)
    if (!rule) {
      console.warn('[StrategyModal] Apply Rule failed — no exit condition available')
      return undefined
    }
    focusRule(rule)
    // `focusRule` leaves the mode 'indicators' alone, so the switch is made here. 'entry' is
    // right, because `ruleType` chose an entry rule for that mode.
    if (aiSidebarMode.value === 'indicators') aiSidebarMode.value = 'entry'
    rule.logic = formula
    // An entry appended above may call for an exit row that is not there yet.
    exits.syncExitActionsToEntry()
    // Not awaited: the caller gets the row at once, and the check ends later.
    void checks.checkAtGateway(rule)
    return rule
  }

  // In the mode 'indicators' the last spread is of `false`, which adds no keys, so the formula
  // fields are absent rather than empty.
  const aiSectionContext = computed(() => {
    const mode = aiSidebarMode.value
    const { indicators, exit_strategy, combo_logic } = form.parameters
    return {
      section: mode,
      task: TASKS[mode],
      exit_strategy,
      combo_logic,
      available_variables: [...PRICE_VARIABLES, ...indicatorVariables(indicators)],
      indicators: indicators.map(({ name, parameters }, index) => ({ index, name, parameters })),
      ...(mode !== 'indicators' && formulaContext(mode)),
    }
  })

  function formulaContext(type: RuleType) {
    const { indicators } = form.parameters
    const rule = target.targetRule(type)
    // Stays `undefined` when no rule is targeted; both branches below turn that into `null`, so
    // the key is present either way.
    const focused = rule && { type, action: rule.action, logic: rule.logic }
    if (type === 'entry') {
      // An entry without a direction gets the clauses for BUY.
      const clauses = getIndicatorPresetParts(indicators, rule?.action ?? 'BUY')
      return {
        focused_condition: focused ?? null,
        suggested_clauses: clauses.map(({ logic }) => logic),
      }
    }
    return {
      focused_condition: focused ? { ...focused, side_label: closedSide(rule.action) } : null,
      suggested_clauses: exits.filteredExitSuggestions.value.map(
        ({ action, sideLabel: side, logic: expression }) => ({ action, side, expression }),
      ),
      insertable_variables: exits.selectedExitIndicatorVariables.value,
    }
  }

  return {
    showAISidebar,
    aiSidebarMode,
    aiSectionContext,
    isOpenOn,
    toggleAISidebar,
    openExitAIAssistant,
    focusRule,
    handleApplyExpression,
  }
}
