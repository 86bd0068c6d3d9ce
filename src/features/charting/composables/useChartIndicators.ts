/*
 * Draws the configured indicators over the candles on show and keeps them up to date. A replaced
 * series or new configurations lead to a full pass through drawAll, whereas a change at the end of
 * the candles sends only the newest values through drawEnd. The planner lives as long as the
 * composable, while the plot belongs to one chart and is made anew with it. Nothing is drawn
 * during setup; the first pass waits for onReplaced or a change of the configurations.
 */
import { computed, shallowRef, watch, type Ref } from 'vue'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import { findIndicator, newestIndicatorLines } from '../utils/indicatorCatalogue'
import { lookSettings } from '../utils/indicatorLook'
import { createIndicatorPlot } from '../utils/indicatorPlot'
import { isSameChart } from '../utils/isSameChart'
import type { ScaleBand } from '../utils/scaleBands'
import { createSeriesPlanner } from '../utils/wantedSeries'
import type { ChartSurface } from './useChartSurface'

export interface ChartIndicatorsOptions extends Pick<
  ChartSurface,
  'chart' | 'mainSeries' | 'candleSeries' | 'onReplaced' | 'onEndChanged' | 'paneSize'
> {
  /** The indicators of the selected pair and timeframe. */
  configs: Readonly<Ref<readonly IndicatorConfig[]>>
}

/** Keeps indicators on a chart as they are configured, over the candles on show. */
export function useChartIndicators(options: ChartIndicatorsOptions) {
  const { chart, mainSeries, candleSeries, configs } = options
  const market = useMarketStore()
  const wantedSeries = createSeriesPlanner()
  // The main series is passed as a function, so that the plot can ask for the current one after it
  // has been replaced.
  const plot = computed(
    () => chart.value && createIndicatorPlot(chart.value, () => mainSeries.value),
  )
  const bands = shallowRef<ReadonlyMap<string, ScaleBand>>(new Map())

  function drawAll(): void {
    // The configurations follow the selection at once, the candles on show can lag behind. Drawing
    // waits until both mean the same chart; the replacement of the candles then calls this again.
    if (!plot.value || !isSameChart(candleSeries.value, market.series)) return
    plot.value.draw(wantedSeries(configs.value, candleSeries.value))
    arrange()
    // Values that were kept know nothing of the prices since.
    drawEnd(1)
  }

  function arrange(): void {
    if (plot.value) bands.value = plot.value.arrange(options.paneSize.value.height)
  }

  function drawEnd(count: number): void {
    const { candles } = candleSeries.value
    plot.value?.drawEnd(
      configs.value.flatMap((config) => newestIndicatorLines(config, candles, count)),
    )
  }

  options.onReplaced(drawAll)
  options.onEndChanged(drawEnd)
  // Compares by reference, so a change needs a new array.
  watch(configs, drawAll)
  watch(() => options.paneSize.value.height, arrange)

  /** The band of the MACD on show, and its colours. */
  const macdLegend = computed(() => {
    const band = bands.value.get('macd')
    const config = configs.value.find((entry) => findIndicator(entry)?.idPrefix === 'macd')
    // Null as long as either is absent, for instance before the first arrangement.
    return band && config ? { band, ...lookSettings(config) } : null
  })

  return { macdLegend }
}
