import { computed, shallowRef, watch, type Ref } from 'vue'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import { useMarketStore, type CandleSeries } from '@/features/market-data/stores/marketStore'
import type { Chart, MainSeries } from '../utils/chartKit'
import { findIndicator, newestIndicatorLines } from '../utils/indicatorCatalogue'
import { lookSettings } from '../utils/indicatorLook'
import { createIndicatorPlot, type ScaleMargins } from '../utils/indicatorPlot'
import { createSeriesPlanner } from '../utils/wantedSeries'

export interface ChartIndicatorsOptions {
  chart: Readonly<Ref<Chart | null>>
  mainSeries: Readonly<Ref<MainSeries | null>>
  /** The candles that the chart shows. */
  candleSeries: Readonly<Ref<CandleSeries>>
  /** The indicators of the selected pair and timeframe. */
  configs: Readonly<Ref<readonly IndicatorConfig[]>>
  onReplaced: (listener: () => void) => void
  onLastMoved: (listener: () => void) => void
}

/** Keeps indicators on a chart as they are configured, over the candles on show. */
export function useChartIndicators(options: ChartIndicatorsOptions) {
  const { chart, mainSeries, candleSeries, configs } = options
  const market = useMarketStore()
  const wantedSeries = createSeriesPlanner()
  const plot = computed(
    () => chart.value && createIndicatorPlot(chart.value, () => mainSeries.value),
  )
  const scaleMargins = shallowRef<ScaleMargins>(new Map())

  function drawAll(): void {
    // The layout belongs to the selection, which a chart can follow a moment later.
    if (!plot.value || candleSeries.value !== market.series) return
    scaleMargins.value = plot.value.draw(wantedSeries(configs.value, candleSeries.value))
    moveLast()
  }

  function moveLast(): void {
    const { candles } = candleSeries.value
    plot.value?.moveLast(configs.value.flatMap((config) => newestIndicatorLines(config, candles)))
  }

  options.onReplaced(drawAll)
  options.onLastMoved(moveLast)
  watch(configs, drawAll)

  /** Some are measured on scales of their own, below the candles. */
  const hasOwnScales = computed(() => scaleMargins.value.size > 1)

  /** Where the MACD on show begins, as a share of the chart's height, and its colours. */
  const macdLegend = computed(() => {
    const margins = scaleMargins.value.get('macd')
    const config = configs.value.find((entry) => findIndicator(entry)?.idPrefix === 'macd')
    return margins && config ? { top: margins.top, ...lookSettings(config) } : null
  })

  return { hasOwnScales, macdLegend }
}
