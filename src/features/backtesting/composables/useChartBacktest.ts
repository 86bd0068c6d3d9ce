import { computed, watch } from 'vue'
import { useChartSurface } from '@/features/charting/composables/useChartSurface'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import { useBacktestDataAndLogic, type BacktestResults } from '../stores/backtestStore'
import type { BacktestTrade } from '../utils/backtestTrades'
import type { ChartBacktestRun } from '../utils/chartBacktestRun'

const NO_TRADES: readonly BacktestTrade[] = []

/** The tests of the pair that the chart around shows; those of other pairs wait for theirs. */
export function useChartBacktest() {
  const { candleSeries } = useChartSurface()
  const market = useMarketStore()
  const store = useBacktestDataAndLogic()
  const instrument = computed(() => candleSeries.value.instrument)
  const isShown = (run: ChartBacktestRun) => run.retestConfig.instrument === instrument.value

  const backtestResults = computed(() => store.backtestResults.find(isShown) ?? null)

  /** A replay ends with the result, so by then the chart shows all candles again. */
  function onNewResults(react: (results: BacktestResults) => void): void {
    watch(
      () => store.backtestResults.at(-1),
      (newest) => {
        if (newest && newest === backtestResults.value) react(newest)
      },
      { flush: 'post' },
    )
  }

  return {
    instrument,
    timeframe: computed(() => candleSeries.value.timeframe),
    isReplay: computed(() => candleSeries.value !== market.series),
    backtestResults,
    onNewResults,
    backtestFailure: computed(() => store.backtestFailures.find(isShown) ?? null),
    tradeHistory: computed(() => backtestResults.value?.trades ?? NO_TRADES),
    /** The run that the user waits for: the one started last. */
    currentRun: computed(() => store.runsInFlight.filter(isShown).at(-1) ?? null),
  }
}
