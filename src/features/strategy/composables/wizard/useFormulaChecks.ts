import { useTimeoutFn } from '@vueuse/core'
import { reactive, shallowRef } from 'vue'
import { strategiesService } from '@/core/services/api/strategies'
import { sanitizeLogicExpression } from '@/core/utils/conditionLanguage/sanitizeLogicExpression'
import { validateLogicLocally } from '@/core/utils/conditionLanguage/validateLogicLocally'
import type { RuleRow, StrategyEditorForm } from '../../utils/wizard/editorForm'
import { missingVariable } from '../../utils/wizard/indicatorVariables'

const TYPING_PAUSE_MS = 400

/**
 * Whether the rules' formulas hold. What can be told here is told at once; the gateway's answer is
 * kept beside the formula it is about, so that a late one never judges another text.
 */
export function useFormulaChecks(form: StrategyEditorForm) {
  const refusals = reactive(new Map<string, string>())
  /** Nobody wants to be corrected in the middle of a word. */
  const typedIn = shallowRef<RuleRow | null>(null)
  const typingPause = useTimeoutFn(finishTyping, TYPING_PAUSE_MS, { immediate: false })

  function formulaError({ logic }: Pick<RuleRow, 'logic'>): string | undefined {
    const formula = sanitizeLogicExpression(logic)
    const { error } = validateLogicLocally(formula)
    if (error) return error
    const missing = missingVariable(formula, form.parameters.indicators)
    return missing ? `No indicator of this strategy gives “${missing}”` : refusals.get(formula)
  }

  async function checkAtGateway({ logic }: Pick<RuleRow, 'logic'>): Promise<void> {
    const formula = sanitizeLogicExpression(logic)
    if (!validateLogicLocally(formula).valid) return
    try {
      const { valid, error } = await strategiesService.validateLogic(formula)
      if (valid === true) refusals.delete(formula)
      else refusals.set(formula, error || 'Invalid logic expression')
    } catch (error) {
      console.warn('Gateway logic validation unavailable; using local result', error)
      refusals.delete(formula)
    }
  }

  /** Cleans the formula as well, which would take words away from someone who is still typing. */
  async function validateRule(rule: RuleRow): Promise<void> {
    const formula = sanitizeLogicExpression(rule.logic)
    if (formula !== rule.logic.trim()) rule.logic = formula
    await checkAtGateway(rule)
  }

  function noteTyping(rule: RuleRow): void {
    typedIn.value = rule
    typingPause.start()
  }

  function finishTyping(): void {
    const rule = typedIn.value
    typedIn.value = null
    typingPause.stop()
    if (rule) void checkAtGateway(rule)
  }

  return {
    formulaError,
    checkAtGateway,
    validateRule,
    noteTyping,
    finishTyping,
    isTypingIn: (rule: RuleRow) => typedIn.value?.key === rule.key,
  }
}

export type FormulaChecks = ReturnType<typeof useFormulaChecks>
