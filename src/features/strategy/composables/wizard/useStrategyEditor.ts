/*
 * Builds the editor around one reactive form that all its composables share, and hands their
 * members out as one object. The form starts empty; initializeFormData fills it from a stored
 * strategy, a suggestion or a draft, and loadTemplate from a template. Filling also settles the
 * exits. On the way out, openPreviewStep and prepareSave consult the same list of problems, and
 * prepareSave gives the body to send.
 */
import { computed, reactive, shallowRef, type InjectionKey } from 'vue'
import { toStrategyBody } from '@/core/services/api/strategyBody'
import type { StrategyRecord, StrategySaveBody } from '@/core/types/strategies'
import { sanitizeLogicExpression } from '@/core/utils/conditionLanguage/sanitizeLogicExpression'
import { ensureUniqueStrategyName } from '../../utils/strategyNames'
import { marketOf, marketText, strategyIdOf } from '../../utils/strategyRecord'
import { createEmptyForm, type StrategyEditorForm } from '../../utils/wizard/editorForm'
import { formFromStrategy } from '../../utils/wizard/formFromStrategy'
import { mapFormDataToBackend } from '../../utils/wizard/mapFormDataToBackend'
import { switchStopMethod, withRiskPreset, type RiskPreset } from '../../utils/wizard/stopMethods'
import { templateParts, type StrategyTemplate } from '../../utils/wizard/templates'
import { useCopilot } from './useCopilot'
import { useDrafts, type EditorMode } from './useDrafts'
import { useEntryRules } from './useEntryRules'
import { useExitRules } from './useExitRules'
import { useFormulaChecks } from './useFormulaChecks'
import { useHelp } from './useHelp'
import { useIndicatorCatalogue } from './useIndicatorCatalogue'
import { useIndicatorList } from './useIndicatorList'
import { usePresets } from './usePresets'
import { useProblems } from './useProblems'
import { useRuleTarget } from './useRuleTarget'
import { useStoredStrategy } from './useStoredStrategy'
import { useWizardSteps } from './useWizardSteps'

/**
 * The mode is fixed for the editor's life, while the strategies come through functions and are
 * looked up anew whenever they are needed.
 */
export interface EditorHost {
  mode: EditorMode
  /** The strategy to edit, or a suggested one to start from. */
  strategy: () => StrategyRecord | null | undefined
  knownStrategies: () => readonly StrategyRecord[]
}

/**
 * The strategy editor without its looks. Whatever fills the form does so at once and then brings the
 * rules in line itself; nothing here watches the form to change it.
 */
export function useStrategyEditor(host: EditorHost) {
  // The composables hold on to this very object, so it is filled by Object.assign and never
  // replaced. Its `parameters` do get replaced, so they must be read from the form each time.
  const formData = reactive<StrategyEditorForm>(createEmptyForm())
  const nameAutoRenameNotice = shallowRef('')
  const activeRiskPreset = shallowRef('')

  // `fill` is hoisted and can be passed here, but it uses `exits` and `checks` from further down,
  // so nothing may call it before setup is through.
  const { stored, isOutdated, openStored, followStored } = useStoredStrategy(formData, fill)
  const steps = useWizardSteps(formData, host.mode === 'create', stored)
  const checks = useFormulaChecks(formData)
  const presets = usePresets(formData, checks)
  const target = useRuleTarget(formData, presets)
  const exits = useExitRules(formData, presets, checks)
  const entries = useEntryRules(formData, presets, checks, target, exits.syncExitActionsToEntry)
  const indicators = useIndicatorList(formData, presets, { ...entries, ...exits })
  const copilot = useCopilot(formData, target, entries, exits, checks)
  const problems = useProblems(formData, checks, steps, stored)
  const drafts = useDrafts()

  function fill(form: StrategyEditorForm): void {
    Object.assign(formData, form)
    // Emptied first, because ensureExitConditions may put exits into it that match no entry.
    exits.droppedExits.value = []
    exits.ensureExitConditions()
    // Loaded formulas were never typed, so the gateway has to be asked about them here, after the
    // exits are settled.
    formData.parameters.conditions.forEach((rule) => void checks.checkAtGateway(rule))
  }

  function followStoredStrategy(): void {
    const strategy = editedStrategy()
    if (strategy) followStored(strategy)
  }

  async function initializeFormData(): Promise<void> {
    const strategy = host.strategy()
    const isEdit = host.mode === 'edit'
    nameAutoRenameNotice.value = ''
    // A suggestion to start from ends here: no draft is offered that could overwrite it.
    if (strategy && !isEdit) {
      fill(formFromStrategy(strategy))
      nameAutoRenameNotice.value =
        'Form prefilled from AI suggestions — review and save as a new strategy.'
      return
    }
    // Filled before the question about a draft, so the form is usable while that is open. A draft
    // taken afterwards goes through `fill` alone; the stored strategy remains the measure, and the
    // draft counts as the user's change.
    if (strategy) openStored(strategy)
    const draft = await drafts.offerDraft(host.mode, strategy ?? undefined)
    if (!draft) return
    fill(formFromStrategy(draft, { isStored: isEdit }))
    problems.validateForm()
  }

  function loadTemplate(template: StrategyTemplate): void {
    const parts = templateParts(template)
    const { parameters } = formData
    // With “hybrid”, also used when no style is set, the template brings its own exits:
    // rsi-oversold gives two entries and two exits. With another style its entries are taken
    // alone, and ensureExitConditions below sees to the exits.
    const exitStyle = parameters.exit_strategy || 'hybrid'
    Object.assign(formData, {
      type: template.type,
      name: `${template.name} Strategy`,
      description: template.description,
      parameters: {
        ...parameters,
        indicators: parts.indicators,
        conditions: exitStyle === 'hybrid' ? [...parts.entries, ...parts.exits] : parts.entries,
        exit_strategy: exitStyle,
      },
    })
    exits.droppedExits.value = []
    exits.ensureExitConditions({ applyPreset: true })
    applyUniqueStrategyName()
    problems.validateForm()
  }

  // Outside edit mode the host's strategy is merely a suggestion, so this gives undefined.
  const editedStrategy = () => (host.mode === 'edit' && host.strategy()) || undefined

  function applyUniqueStrategyName(): void {
    const edited = editedStrategy()
    const { name, message } = ensureUniqueStrategyName(
      formData.name,
      formData,
      host.knownStrategies(),
      edited && strategyIdOf(edited),
    )
    formData.name = name
    // Replaces any earlier notice, also the one about a prefilled form.
    nameAutoRenameNotice.value = message
  }

  function applyExclusiveStopMethod(method: string): void {
    formData.parameters.risk_management = switchStopMethod(
      formData.parameters.risk_management,
      method,
    )
    problems.validateForm()
  }

  function applyRiskPreset(preset: RiskPreset): void {
    // Kept beside the form, so the preset's name is not saved with the strategy.
    activeRiskPreset.value = preset.name
    formData.parameters.risk_management = withRiskPreset(
      formData.parameters.risk_management,
      preset,
    )
    problems.validateForm()
  }

  /** Whether the preview is on screen now. Directions and loose ends leave the formulas before it. */
  function openPreviewStep(): boolean {
    for (const rule of formData.parameters.conditions) {
      const formula = sanitizeLogicExpression(rule.logic)
      // Through presets, so that a placed formula remains a placed one after cleaning.
      if (formula !== rule.logic) presets.rewrite(rule, formula)
      // Not awaited: the preview is decided by the refusals known so far. One that arrives later
      // still enters the problems and turns canConfirmCreate false.
      void checks.checkAtGateway(rule)
    }
    problems.validateWholeForm()
    // Looks at the full list, not at validationErrors, which may hold some back. The name is
    // changed only once this has passed.
    if (!steps.canOpenPreview.value || problems.problems.value.length) return false
    applyUniqueStrategyName()
    steps.showPreview()
    return true
  }

  /** No part of the form, yet nobody should confirm a strategy without knowing where it trades. */
  const tradingNote = computed(() => {
    const edited = editedStrategy()
    if (edited) return `Trades ${marketText(edited) || 'its market'} while it is active.`
    // Without a suggestion the market is read from what toStrategyBody makes of an empty record.
    const market = marketText(toStrategyBody(marketOf(host.strategy() ?? {})))
    return `Trades ${market} as soon as it is created.`
  })

  const canConfirmCreate = computed(
    () => steps.canOpenPreview.value && problems.problems.value.length === 0,
  )

  function prepareSave(): StrategySaveBody | null {
    if (!canConfirmCreate.value) return null
    // Done again, as the name or the known strategies may have changed since the preview opened.
    applyUniqueStrategyName()
    return mapFormDataToBackend(formData)
  }

  // Where two parts share a member name, the later spread wins silently, so names must stay
  // distinct across the composables.
  return {
    mode: host.mode,
    formData,
    nameAutoRenameNotice,
    activeRiskPreset,
    ...useHelp(),
    ...useIndicatorCatalogue(),
    ...steps,
    ...checks,
    ...presets,
    ...entries,
    ...exits,
    ...indicators,
    ...copilot,
    ...problems,
    ...target,
    canConfirmCreate,
    tradingNote,
    isOutdated,
    initializeFormData,
    followStoredStrategy,
    loadTemplate,
    applyUniqueStrategyName,
    applyExclusiveStopMethod,
    applyRiskPreset,
    openPreviewStep,
    prepareSave,
    saveDraft: () => drafts.saveDraft(formData, host.mode, editedStrategy()),
  }
}

export type StrategyEditor = ReturnType<typeof useStrategyEditor>

/**
 * Components must provide and inject with this same constant, since every Symbol is unique even
 * with an equal description.
 */
export const strategyEditorKey: InjectionKey<StrategyEditor> = Symbol('strategyEditor')
