import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { notify } from '@/core/composables/useNotification'
import { bindToSession, rememberSession, sessionUserId } from '@/core/session'
import type { BacktestResultCard } from '@/features/strategy/utils/backtest/backtestResult'
import { performBacktest } from '@/features/strategy/utils/backtest/performBacktest'
import { readTradeRows } from '../utils/backtestTrades'
import { toChartBacktestRequest, type ChartBacktestRun } from '../utils/chartBacktestRun'

/** How a run ended, with all that it went by. */
export type BacktestResults = BacktestResultCard & ChartBacktestRun

/**
 * The tests that were started on charts. A run belongs to no panel: it goes on when its chart has
 * gone, and its strategy, market and settings arrive together with its result.
 */
export const useBacktestDataAndLogic = defineStore('backtest', () => {
  const runsInFlight = shallowRef<readonly ChartBacktestRun[]>([])
  /** Of the last run that succeeded; a later failure leaves it. */
  const backtestResults = shallowRef<BacktestResults | null>(null)
  /** Of the last run, if it failed. */
  const backtestFailure = shallowRef<BacktestResults | null>(null)
  /** The same list for as long as the result is the same. */
  const tradeHistory = computed(() => readTradeRows(backtestResults.value?.rawResult))

  async function runBacktest(run: ChartBacktestRun): Promise<void> {
    const isSameSession = rememberSession()
    runsInFlight.value = [...runsInFlight.value, run]
    backtestFailure.value = null
    const request = toChartBacktestRequest(run, sessionUserId.value)
    const card = { ...run, ...(await performBacktest(run, request)) }
    if (!isSameSession()) return
    runsInFlight.value = runsInFlight.value.filter((other) => other !== run)
    if (card.error) {
      backtestFailure.value = card
      notify({ type: 'error', title: 'Backtest Error', text: card.error })
    } else {
      backtestResults.value = card
      backtestFailure.value = null
      notify({ type: 'success', title: 'Backtest Complete', text: card.strategyName })
    }
  }

  bindToSession('backtest', {
    stop: () => (runsInFlight.value = []),
    clear() {
      backtestResults.value = null
      backtestFailure.value = null
    },
  })

  return { runsInFlight, backtestResults, backtestFailure, tradeHistory, runBacktest }
})
