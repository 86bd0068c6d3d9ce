import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { notify, useNotification } from '@/core/composables/useNotification'
import { bindToSession, sessionUserId } from '@/core/session'
import { toPairName } from '@/core/utils/pairs'
import type { BacktestResultCard } from '@/features/strategy/utils/backtest/backtestResult'
import { performBacktest } from '@/features/strategy/utils/backtest/performBacktest'
import { useBacktestJobs } from '../composables/useBacktestJobs'
import { readTradeRows, type BacktestTrade } from '../utils/backtestTrades'
import { toChartBacktestRequest, type ChartBacktestRun } from '../utils/chartBacktestRun'

export { emitter } from '@/core/utils/emitter'

export const BACKTEST_NOTICE = 'backtest_complete'

/** How a run ended, with all that it went by. */
export type BacktestResults = BacktestResultCard &
  ChartBacktestRun & { trades: readonly BacktestTrade[] }

type Results = readonly BacktestResults[]

const withoutPairOf = (run: ChartBacktestRun, results: Results): Results =>
  results.filter(({ retestConfig }) => retestConfig.instrument !== run.retestConfig.instrument)

/**
 * The tests that were started on charts. A run belongs to no panel: it goes on when its chart has
 * gone, and its strategy, market and settings arrive together with its result.
 */
export const useBacktestDataAndLogic = defineStore('backtest', () => {
  const runsInFlight = shallowRef<readonly ChartBacktestRun[]>([])
  /** The last success of each pair, the newest one at the end; a later failure leaves it. */
  const backtestResults = shallowRef<Results>([])
  /** The last run of each pair where that failed. */
  const backtestFailures = shallowRef<Results>([])

  const jobs = useBacktestJobs({ began, ended })

  async function runBacktest(run: ChartBacktestRun): Promise<void> {
    began(run)
    const request = toChartBacktestRequest(run, sessionUserId.value)
    ended(run, await performBacktest(run, request))
  }

  function began(run: ChartBacktestRun): void {
    runsInFlight.value = [...runsInFlight.value, run]
    backtestFailures.value = withoutPairOf(run, backtestFailures.value)
  }

  function ended(run: ChartBacktestRun, result: BacktestResultCard | null): void {
    // Those of a former session are no longer waited for.
    if (!runsInFlight.value.includes(run)) return
    runsInFlight.value = runsInFlight.value.filter((other) => other !== run)
    if (!result) return
    const card = { ...run, ...result, trades: readTradeRows(result.rawResult) }
    backtestFailures.value = withoutPairOf(run, backtestFailures.value)
    if (card.error) {
      backtestFailures.value = [...backtestFailures.value, card]
      notify({ type: 'error', title: 'Backtest Error', text: card.error })
    } else {
      backtestResults.value = [...withoutPairOf(run, backtestResults.value), card]
      // By now another pair can be on show.
      const text = `${card.strategyName} · ${toPairName(run.retestConfig.instrument)}`
      const notice = { actionKey: BACKTEST_NOTICE }
      useNotification().showSuccess(text, 'Backtest Complete', undefined, notice)
    }
  }

  bindToSession('backtest', {
    stop() {
      jobs.disconnectWebSocket()
      runsInFlight.value = []
    },
    clear() {
      backtestResults.value = []
      backtestFailures.value = []
    },
  })

  return { runsInFlight, backtestResults, backtestFailures, runBacktest, ...jobs }
})
