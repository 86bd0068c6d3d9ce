/*
 * Tracks where the user stands in the strategy dialog and derives from the form what is complete,
 * reachable and visible. Completeness is computed per section, the step gates build on it, and
 * visibility follows from the three refs for mode, step and confirmation. Moves end in goTo, which
 * checks nothing itself; a caller that jumps has to ask the gates first.
 */
import { computed, shallowRef, type ComputedRef, type Ref } from 'vue'
import type { StrategyEditorForm } from '../../utils/wizard/editorForm'
import { isRiskComplete } from '../../utils/wizard/isRiskComplete'

export const wizardSteps = [
  { key: 'basic', label: 'Basics' },
  { key: 'indicators', label: 'Indicators' },
  { key: 'conditions', label: 'Entry' },
  { key: 'risk', label: 'Exit & Risk' },
  { key: 'preview', label: 'Preview' },
] as const

export type SectionKey = (typeof wizardSteps)[number]['key']

export const PREVIEW_STEP_INDEX = 4

/** Where the user is in the dialog, and how far the form lets him go. */
export function useWizardSteps(
  form: StrategyEditorForm,
  startsAsWizard: boolean,
  stored: Ref<StrategyEditorForm | null>,
) {
  const wizardMode = shallowRef(startsAsWizard)
  const currentStep = shallowRef(0)
  const previewConfirmMode = shallowRef(false)

  const completed: ComputedRef<Record<SectionKey, boolean>> = computed(() => ({
    basic: form.name.trim() !== '',
    indicators: form.parameters.indicators.length > 0,
    conditions: form.parameters.conditions.some(
      ({ type, action, logic }) => type === 'entry' && action && logic,
    ),
    risk: isRiskComplete(form, stored.value?.parameters.risk_management),
    preview: false,
  }))
  const isSectionCompleted = (key: SectionKey) => completed.value[key]
  // Looks only at the section just before: step 2 needs 'indicators'. Step 0 is always open, and a
  // step past the end falls back to 'preview', which is never complete.
  const canProceedToStep = (step: number) =>
    step < 1 || isSectionCompleted(wizardSteps[step - 1]?.key ?? 'preview')
  // Every step up to this one must be open, so step 4 needs all four sections before it, while
  // canProceedToStep(4) asks for 'risk' alone.
  const isWizardStepUnlocked = (step: number) =>
    wizardSteps.every((_, index) => index > step || canProceedToStep(index))

  const isPreviewVisible = computed(() =>
    wizardMode.value ? currentStep.value === PREVIEW_STEP_INDEX : previewConfirmMode.value,
  )

  function goTo(step: number): void {
    previewConfirmMode.value = step === PREVIEW_STEP_INDEX
    if (wizardMode.value) currentStep.value = step
  }

  function nextStep(): void {
    const next = currentStep.value + 1
    // Stops at step 3; the preview opens through goTo or showPreview.
    if (next < PREVIEW_STEP_INDEX && canProceedToStep(next)) goTo(next)
  }

  function prevStep(): void {
    if (currentStep.value > 0) goTo(currentStep.value - 1)
  }

  return {
    wizardMode,
    currentStep,
    isSectionCompleted,
    canProceedToStep,
    isWizardStepUnlocked,
    isPreviewVisible,
    isSectionVisible: (step: number) =>
      !isPreviewVisible.value && (!wizardMode.value || currentStep.value === step),
    canOpenPreview: computed(() => isWizardStepUnlocked(PREVIEW_STEP_INDEX)),
    goTo,
    nextStep,
    prevStep,
    showPreview: () => goTo(PREVIEW_STEP_INDEX),
    exitPreviewStep: () => goTo(PREVIEW_STEP_INDEX - 1),
  }
}

export type WizardSteps = ReturnType<typeof useWizardSteps>
