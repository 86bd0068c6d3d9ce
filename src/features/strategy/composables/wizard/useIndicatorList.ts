/*
 * Changes the form's indicators and carries the rules along. Formulas name an indicator by its
 * position, so adding, removing and merging all go through replaceIndicators, which renumbers the
 * formulas before it refreshes exits and presets. A change of the combination leaves the positions
 * alone and needs the refresh only.
 */
import { useConfirm } from '@/core/composables/useConfirm'
import {
  createIndicator,
  type ComboLogic,
  type FormIndicator,
  type StrategyEditorForm,
} from '../../utils/wizard/editorForm'
import { renumberFormula } from '../../utils/wizard/indicatorVariables'
import { mergeSuggestedIndicators } from '../../utils/wizard/suggestedIndicators'
import type { Presets } from './usePresets'

export function useIndicatorList(
  form: StrategyEditorForm,
  presets: Presets,
  rules: { addEntryCondition: () => void; syncExitActionsToEntry: () => void },
) {
  const { confirm } = useConfirm()

  function replaceIndicators(indicators: FormIndicator[]): void {
    // The old list is needed to renumber. With rsi removed from [rsi, ema], ema_value_1 becomes
    // ema_value_0 and rsi_value_0 becomes rsi_value_removed.
    const before = form.parameters.indicators
    form.parameters.indicators = indicators
    for (const rule of form.parameters.conditions) {
      const formula = renumberFormula(rule.logic, before, indicators)
      // Goes through presets, since a plain assignment would make a placed formula look like the
      // user's and stop it from following.
      if (formula !== rule.logic) presets.rewrite(rule, formula)
    }
    refresh()
  }

  function refresh(): void {
    rules.syncExitActionsToEntry()
    presets.refresh()
  }

  function addIndicator(name: string, parameters: Record<string, unknown>): void {
    replaceIndicators([...form.parameters.indicators, createIndicator(name, parameters)])
  }

  function removeIndicator({ key }: FormIndicator): void {
    replaceIndicators(form.parameters.indicators.filter((indicator) => indicator.key !== key))
  }

  /** Places the combination into every rule, once the user agrees to lose what he wrote himself. */
  async function chooseComboLogic(combination: ComboLogic): Promise<void> {
    form.parameters.combo_logic = combination
    // Placed formulas take the new combination here without a question; the rest of the method is
    // about those of the user. Declining keeps his formulas, but combo_logic stays changed.
    refresh()
    const { indicators, conditions } = form.parameters
    if (!indicators.length) return
    if (!conditions.some(({ type }) => type === 'entry')) return rules.addEntryCondition()
    const written = conditions.filter((rule) => rule.action && presets.belongsToUser(rule))
    const mayReplace =
      written.length > 0 &&
      (await confirm({
        text: 'Rules you wrote yourself still combine the indicators in their own way. Replace them with the new combination?',
        action: 'Replace formulas',
        decline: 'Keep mine',
      }))
    if (mayReplace) written.forEach((rule) => presets.applyPresetLogic(rule, true))
  }

  function changeMinAgree(count: number | null): void {
    // A cleared field gives null, which is kept as undefined; 0 would stay 0.
    form.parameters.min_agree = count ?? undefined
    refresh()
  }

  function handleApplyIndicators(suggestions: unknown): void {
    const indicators = mergeSuggestedIndicators(form.parameters.indicators, suggestions)
    if (!indicators) {
      console.warn('[StrategyModal] Apply Indicators ignored — no valid indicator names')
      return
    }
    replaceIndicators(indicators)
  }

  function setParameter(indicator: FormIndicator, parameter: string, value: number | null): void {
    indicator.parameters[parameter] = value
  }

  return {
    setParameter,
    addIndicator,
    removeIndicator,
    chooseComboLogic,
    changeMinAgree,
    handleApplyIndicators,
  }
}
