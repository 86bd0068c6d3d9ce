/*
 * Holds one request for a generated strategy and its outcome in a store, so that both outlive the
 * panel that began it. The session is remembered at the start, and the result, the error and the
 * end of the request are written only while it is still the same.
 */
import { defineStore } from 'pinia'
import { reactive, shallowRef } from 'vue'
import { bindToSession, rememberSession } from '@/core/session'
import type { StrategyRecord } from '@/core/types/strategies'
import { failureText } from '@/core/utils/requestError'
import type { TimeframeCode } from '@/core/utils/timeframes'
import { useStrategyStore } from '@/features/strategy/stores/strategyStore'

const FIRST_TYPE = 'trend_following'

/** The strategy that the optimizer creates for a chart. That takes minutes, so no panel waits. */
export const useAiCreation = defineStore('backtestAiCreation', () => {
  const strategies = useStrategyStore()
  const wanted = reactive({ strategyType: FIRST_TYPE, riskLevel: 'medium' })
  const isGenerating = shallowRef(false)
  const error = shallowRef<string | null>(null)
  const generated = shallowRef<StrategyRecord | null>(null)

  async function generateAIStrategy(symbol: string, timeframe: TimeframeCode): Promise<void> {
    // One request at a time; a second call leaves the running one and its state untouched.
    if (isGenerating.value) return
    const isSameSession = rememberSession()
    clear()
    isGenerating.value = true
    try {
      const optimizationTarget = 'sharpe_ratio'
      // The spread copies the wishes, so later changes to them don't reach this request.
      const config = { ...wanted, symbol, timeframe, optimizationTarget }
      const strategy = await strategies.generateAIStrategy(config)
      if (isSameSession()) generated.value = strategy
    } catch (cause) {
      if (isSameSession()) error.value = failureText(cause, 'Failed to generate AI strategy')
    } finally {
      // A late end must not lower the flag that a request of the next session may have raised.
      if (isSameSession()) isGenerating.value = false
    }
  }

  function clear(): void {
    error.value = null
    generated.value = null
  }

  bindToSession('backtestAiCreation', { stop: () => (isGenerating.value = false), clear })

  return {
    wanted,
    isGenerating,
    error,
    generated,
    generateAIStrategy,
    resetType: () => (wanted.strategyType = FIRST_TYPE),
  }
})
