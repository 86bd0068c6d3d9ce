/*
 * Keeps the exit rules in line with the entries and offers formulas for them. The required closing
 * orders are computed from the conditions, and the shown rows, their completeness and the
 * suggestions follow from those. `ensureExitConditions` is where rows are replaced; the methods
 * that fill a row call it first and then read `exitSideEditors`, which by then reflects the new
 * rows. It acts under the exit strategy 'hybrid' and leaves the rows alone under others.
 */
import { computed, shallowRef } from 'vue'
import { useAlert } from '@/core/composables/useAlert'
import type { RuleAction, RuleRow, StrategyEditorForm } from '../../utils/wizard/editorForm'
import { alignExitRows, requiredExitActions } from '../../utils/wizard/exitRows'
import { findExitStyle } from '../../utils/wizard/exitStyles'
import { formatIndicatorName } from '../../utils/wizard/indicatorCatalogue'
import { variablesOf } from '../../utils/wizard/indicatorVariables'
import { getIndicatorActionExpressions } from '../../utils/wizard/presets'
import type { FormulaChecks } from './useFormulaChecks'
import type { Presets } from './usePresets'

/**
 * An indicator gives one suggestion per required order, so with both orders required the limit
 * covers the first four indicators.
 */
const MOST_SUGGESTIONS = 8

/**
 * The action is the closing order, not the direction of the entry: a SELL ends a long position.
 */
export const closedSide = (action: RuleAction | undefined): string =>
  action === 'SELL' ? 'Close Long' : 'Close Short'

export interface ExitSuggestion {
  action: RuleAction
  logic: string
  description: string
  sideLabel: string
}

export function useExitRules(form: StrategyEditorForm, presets: Presets, checks: FormulaChecks) {
  const { showAlert } = useAlert()
  /** Formulas of the user that went with their exit rule, so that he can take them up again. */
  const droppedExits = shallowRef<readonly RuleRow[]>([])

  const exitRules = computed(() => form.parameters.conditions.filter(({ type }) => type === 'exit'))
  const requiredActions = computed(() => requiredExitActions(form.parameters.conditions))
  /** One rule per closing order, in the order in which they are shown. */
  const exitSideEditors = computed(() =>
    requiredActions.value.flatMap(
      (action) => exitRules.value.find((rule) => rule.action === action) ?? [],
    ),
  )
  // Comparing the lengths matters because a required order without a row is simply missing from
  // the editors. With SELL and BUY required and just SELL present, one row stands against two and
  // the formulas are incomplete. If nothing is required, they are complete.
  const areExitFormulasComplete = computed(
    () =>
      exitSideEditors.value.length === requiredActions.value.length &&
      exitSideEditors.value.every(({ logic }) => logic.trim()),
  )

  const filteredExitSuggestions = computed<ExitSuggestion[]>(() =>
    form.parameters.indicators
      .flatMap(({ name }, position) => {
        // The position is the indicator's place in the form, taken before any filtering, so that
        // the formula and its label point at the same indicator.
        const { exit } = getIndicatorActionExpressions(name, position)
        return (['SELL', 'BUY'] as const).map((action) => ({
          action,
          logic: exit[action],
          description: `Exit ${action === 'SELL' ? 'long' : 'short'} via ${formatIndicatorName(name)} (#${position})`,
          sideLabel: closedSide(action),
        }))
      })
      .filter(({ action }) => requiredActions.value.includes(action))
      .slice(0, MOST_SUGGESTIONS),
  )

  /** The indicator whose variables the guide offers. */
  const selectedExitIndicatorIdx = shallowRef(0)
  // Limited on reading, because indicators can be removed after the choice. Choice 3 with two
  // indicators gives 1. With no indicators the upper bound is -1, the result is 0, and the
  // variables below come out empty.
  const exitIndicatorPosition = computed(() =>
    Math.max(0, Math.min(selectedExitIndicatorIdx.value, form.parameters.indicators.length - 1)),
  )
  const selectedExitIndicatorVariables = computed(() => {
    const indicator = form.parameters.indicators[exitIndicatorPosition.value]
    if (!indicator) return []
    return [...variablesOf(indicator.name, exitIndicatorPosition.value), 'close', 'high', 'low']
  })

  /** Brings the exit rules in line with the directions of the entries. */
  function ensureExitConditions({ applyPreset = false } = {}): void {
    if (form.parameters.exit_strategy !== 'hybrid') return
    const { rules, dropped } = alignExitRows(form.parameters.conditions)
    // Formulas the user wrote are set aside before the rows are replaced; dropped rows with a
    // preset formula are let go.
    const written = dropped.filter((rule) => presets.belongsToUser(rule))
    if (written.length) droppedExits.value = [...droppedExits.value, ...written]
    form.parameters.conditions = rules
    if (applyPreset) {
      // Read after the new rows are in the form, so that rows just made are included. Rows that
      // already have a formula keep it.
      exitSideEditors.value
        .filter(({ logic }) => !logic.trim())
        .forEach((rule) => presets.applyPresetLogic(rule, true))
    }
  }

  function applyExitSuggestion({ action, logic }: ExitSuggestion): RuleRow | undefined {
    ensureExitConditions()
    // No row is found when the entries do not call for this order; then nothing is placed and the
    // result is `undefined`.
    const rule = exitSideEditors.value.find((candidate) => candidate.action === action)
    if (rule) presets.place(rule, logic)
    return rule
  }

  function placeAllExitSuggestions(): void {
    for (const action of requiredActions.value) {
      // The first match wins, so each order gets the formula of the earliest indicator that offers
      // one.
      const suggestion = filteredExitSuggestions.value.find((one) => one.action === action)
      if (suggestion) applyExitSuggestion(suggestion)
    }
  }

  function chooseExitStyle(style: string): void {
    const isComingSoon = findExitStyle(style)?.comingSoon
    // 'signal_based' and styles that are still to come are both stored as 'hybrid'; other styles
    // are stored as they are.
    form.parameters.exit_strategy = isComingSoon || style === 'signal_based' ? 'hybrid' : style
    if (isComingSoon) {
      showAlert('This feature is coming soon! Please select a currently available exit strategy.')
    }
    // Has to follow the assignment above, since it does nothing unless the stored strategy is
    // 'hybrid'.
    ensureExitConditions({ applyPreset: true })
    // The checks are started without waiting for them, after the presets have filled the empty
    // rows.
    exitRules.value.forEach((rule) => void checks.checkAtGateway(rule))
  }

  return {
    exitRules,
    exitSideEditors,
    areExitFormulasComplete,
    filteredExitSuggestions,
    droppedExits,
    exitIndicatorPosition,
    selectedExitIndicatorVariables,
    selectExitIndicator: (position: number) => void (selectedExitIndicatorIdx.value = position),
    ensureExitConditions,
    // Wrapped so that no argument of a caller is taken for options: a sync aligns the rows but
    // fills in no presets.
    syncExitActionsToEntry: () => ensureExitConditions(),
    applyExitSuggestion,
    placeAllExitSuggestions,
    chooseExitStyle,
    isBidirectionalEntry: computed(() => requiredActions.value.length > 1),
  }
}

export type ExitRules = ReturnType<typeof useExitRules>
