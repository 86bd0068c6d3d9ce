import { readonly, shallowRef } from 'vue'
import { strategyServiceApi } from '@/core/services/api/strategyServiceClient'
import { requireAccepted } from '@/core/services/api/strategyReplies'
import { appLogger } from '@/core/utils/logger'
import { failureText } from '@/core/utils/requestError'
import { isRecord } from '@/core/utils/storage'
import { toBacktestRequest } from '@/features/strategy/utils/backtest/backtestRequest'
import {
  completedCard,
  failedCard,
  type BacktestResultCard,
} from '@/features/strategy/utils/backtest/backtestResult'
import { inconsistenciesIn } from '@/features/strategy/utils/backtest/inconsistencies'
import type { BacktestSettings } from './useBacktestSettings'

/** Runs one backtest at a time; how each one went stands in a card, the newest first. */
export function useBacktestRuns(settings: BacktestSettings) {
  const backtestResults = shallowRef<readonly BacktestResultCard[]>([])
  const isBacktestRunning = shallowRef(false)

  /** Resolves with the card, once it is in the list. */
  async function runBacktest(): Promise<BacktestResultCard | undefined> {
    if (isBacktestRunning.value || !settings.canRunBacktest.value) return
    isBacktestRunning.value = true
    const run = settings.captureBacktestRunSettings()
    let card: BacktestResultCard
    try {
      const reply = await strategyServiceApi.submitBacktest(toBacktestRequest(run))
      requireAccepted(reply)
      if (!isRecord(reply)) throw new Error('The gateway answered without a result.')
      card = completedCard(run, reply)
      inconsistenciesIn(card).forEach((text) => appLogger.warning(`[Metrics Integrity] ${text}`))
    } catch (cause) {
      appLogger.error('Backtest failed:', cause)
      card = failedCard(run, failureText(cause, 'The backtest failed.'))
    } finally {
      isBacktestRunning.value = false
    }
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

export type BacktestRuns = ReturnType<typeof useBacktestRuns>
