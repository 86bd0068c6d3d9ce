/*
 * Holds the choices for one optimization run and starts the job. The chosen id picks a record from
 * the shared library, the record fills the form, and the form yields the `problem` that blocks a
 * start. Strategies have to be loaded before an id finds anything; after that the user may edit
 * `form`, and `initializeOptimization` sends it as it then stands.
 */
import { computed, reactive, shallowRef, watch } from 'vue'
import { createLogger } from '@/core/utils/logger'
import { useOptimizerStore } from '@/features/optimizer/stores/optimizerStore'
import { optimizeDirective } from '@/features/optimizer/utils/optimizerDirective'
import {
  emptyForm,
  formProblem,
  marketChoices,
  runOf,
  windowFor,
} from '@/features/strategy/utils/optimizationForm'
import { strategyIdOf } from '@/features/strategy/utils/strategyRecord'
import { useStrategies } from './useStrategies'

export type OptimizationFormState = ReturnType<typeof useOptimizationForm>

const log = createLogger('useOptimizationForm')

/** Which strategy is to be optimized, and how. */
export function useOptimizationForm() {
  const optimizer = useOptimizerStore()
  const { strategies, loading, loadAllStrategies } = useStrategies()
  const strategyId = shallowRef('')
  const form = reactive(emptyForm())

  // Both sides are compared as text, so a record with the id 7 is found by '7'.
  const strategy = computed(() =>
    strategies.value.find((entry) => String(strategyIdOf(entry)) === strategyId.value),
  )
  const choices = computed(() => strategy.value && marketChoices(strategy.value))
  const problem = computed(() => formProblem(form))

  // A refresh of the library brings the same strategy anew; what the user typed stays.
  watch(
    () => strategy.value && strategyId.value,
    () => strategy.value && Object.assign(form, runOf(strategy.value)),
  )

  // The window depends on the timeframe and the strategy, so it is laid over the form anew.
  // Without a strategy just the timeframe changes.
  function setTimeframe(timeframe: string): void {
    form.timeframe = timeframe
    if (strategy.value) Object.assign(form, windowFor(timeframe, strategy.value))
  }

  async function initializeOptimization(): Promise<void> {
    if (!strategy.value || problem.value || optimizer.isRunning) return
    // `maxIterations` and `strategyId` come after the spread, so that they win over fields of the
    // same name in the form.
    const directive = optimizeDirective({
      ...form,
      strategyId: strategyId.value,
      maxIterations: Number(form.maxIterations),
    })
    try {
      await optimizer.startOptimizeJob(directive, { strategy_name: strategy.value.name })
    } catch (cause) {
      // The failed job stands among the results.
      log.error('AI strategy optimization failed', cause)
    }
  }

  return {
    strategies,
    loading,
    loadAllStrategies,
    strategyId,
    strategy,
    form,
    choices,
    problem,
    setTimeframe,
    initializeOptimization,
  }
}
