import { computed } from 'vue'
import { useChartSurface } from '@/features/charting/composables/useChartSurface'
import { useBacktestDataAndLogic } from '../stores/backtestStore'
import type { BacktestTrade } from '../utils/backtestTrades'
import type { ChartBacktestRun } from '../utils/chartBacktestRun'

const NO_TRADES: readonly BacktestTrade[] = []

/** The tests of the pair that the chart around shows; those of other pairs wait for theirs. */
export function useChartBacktest() {
  const { candleSeries } = useChartSurface()
  const store = useBacktestDataAndLogic()
  const instrument = computed(() => candleSeries.value.instrument)
  const isShown = (run: ChartBacktestRun) => run.retestConfig.instrument === instrument.value
  const shown = <T extends ChartBacktestRun>(run: T | null) => (run && isShown(run) ? run : null)

  const backtestResults = computed(() => shown(store.backtestResults))
  return {
    instrument,
    timeframe: computed(() => candleSeries.value.timeframe),
    backtestResults,
    backtestFailure: computed(() => shown(store.backtestFailure)),
    tradeHistory: computed(() => (backtestResults.value ? store.tradeHistory : NO_TRADES)),
    /** The run that the user waits for: the one started last. */
    currentRun: computed(() => store.runsInFlight.filter(isShown).at(-1) ?? null),
  }
}
