import { computed, shallowRef, watch, type Ref } from 'vue'
import type { StrategyEditorForm } from '../../utils/wizard/editorForm'
import { validateStrategyForm, type FormProblem } from '../../utils/wizard/validateStrategyForm'
import type { FormulaChecks } from './useFormulaChecks'
import type { WizardSteps } from './useWizardSteps'

/**
 * What keeps the form from being saved. The list follows the form, yet the user is told only once
 * something has asked for it, until the last problem is mended, and in the wizard no sooner than he
 * comes to the step.
 */
export function useProblems(
  form: StrategyEditorForm,
  checks: FormulaChecks,
  steps: WizardSteps,
  stored: Ref<StrategyEditorForm | null>,
) {
  const told = shallowRef<'nothing' | 'reached steps' | 'everything'>('nothing')

  const problems = computed(() =>
    validateStrategyForm(form, { formulaError: checks.formulaError, stored: stored.value }),
  )
  const validationErrors = computed<FormProblem[]>(() => {
    if (told.value === 'everything' || steps.isPreviewVisible.value) return problems.value
    if (told.value === 'nothing') return []
    return problems.value.filter(
      ({ step }) => !steps.wizardMode.value || step <= steps.currentStep.value,
    )
  })

  function tell(what: 'reached steps' | 'everything'): void {
    if (told.value !== 'everything') told.value = what
    forgetWhenMended()
  }

  function forgetWhenMended(): void {
    if (!validationErrors.value.length) told.value = 'nothing'
  }

  watch(() => validationErrors.value.length, forgetWhenMended, { flush: 'sync' })

  return {
    problems,
    validationErrors,
    getFieldError: (field: string) =>
      validationErrors.value.find((problem) => problem.field === field)?.message,
    validateForm: () => tell('reached steps'),
    validateWholeForm: () => tell('everything'),
  }
}
