import { readonly, shallowRef } from 'vue'
import { appLogger } from '@/core/utils/logger'
import type { BacktestResultCard } from '@/features/strategy/utils/backtest/backtestResult'
import { inconsistenciesIn } from '@/features/strategy/utils/backtest/inconsistencies'
import { performBacktest } from '@/features/strategy/utils/backtest/performBacktest'
import type { BacktestSettings } from './useBacktestSettings'

/** Runs one backtest at a time; how each one went stands in a card, the newest first. */
export function useBacktestRuns(settings: BacktestSettings) {
  const backtestResults = shallowRef<readonly BacktestResultCard[]>([])
  const isBacktestRunning = shallowRef(false)

  /** Resolves with the card, once it is in the list. */
  async function runBacktest(): Promise<BacktestResultCard | undefined> {
    if (isBacktestRunning.value || !settings.canRunBacktest.value) return
    isBacktestRunning.value = true
    const card = await performBacktest(settings.captureBacktestRunSettings())
    isBacktestRunning.value = false
    inconsistenciesIn(card).forEach((text) => appLogger.warning(`[Metrics Integrity] ${text}`))
    backtestResults.value = [card, ...backtestResults.value]
    return card
  }

  return {
    backtestResults,
    isBacktestRunning: readonly(isBacktestRunning),
    runBacktest,
    clearResults: () => (backtestResults.value = []),
  }
}
