import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { notify } from '@/core/composables/useNotification'
import { bindToSession, sessionUserId } from '@/core/session'
import type { BacktestResultCard } from '@/features/strategy/utils/backtest/backtestResult'
import { performBacktest } from '@/features/strategy/utils/backtest/performBacktest'
import { useBacktestJobs } from '../composables/useBacktestJobs'
import { readTradeRows } from '../utils/backtestTrades'
import { toChartBacktestRequest, type ChartBacktestRun } from '../utils/chartBacktestRun'

export { emitter } from '@/core/utils/emitter'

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

  const jobs = useBacktestJobs({ began, ended })

  async function runBacktest(run: ChartBacktestRun): Promise<void> {
    began(run)
    const request = toChartBacktestRequest(run, sessionUserId.value)
    ended(run, await performBacktest(run, request))
  }

  function began(run: ChartBacktestRun): void {
    runsInFlight.value = [...runsInFlight.value, run]
    backtestFailure.value = null
  }

  function ended(run: ChartBacktestRun, result: BacktestResultCard | null): void {
    // Those of a former session are no longer waited for.
    if (!runsInFlight.value.includes(run)) return
    runsInFlight.value = runsInFlight.value.filter((other) => other !== run)
    if (!result) return
    const card = { ...run, ...result }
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
    stop() {
      jobs.disconnectWebSocket()
      runsInFlight.value = []
    },
    clear() {
      backtestResults.value = null
      backtestFailure.value = null
    },
  })

  return { runsInFlight, backtestResults, backtestFailure, tradeHistory, runBacktest, ...jobs }
})
