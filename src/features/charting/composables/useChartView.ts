/*
 * Converts between time and price on one side and pixels on the other, with the bar's position as
 * the step between. The candles and the timeframe's length turn a time into a bar, and the chart
 * turns the bar into a place; the way back runs in reverse. Readers watch the counter to learn
 * when earlier results are outdated.
 */
import { shallowRef, watch, type Ref } from 'vue'
import { timeframeSeconds } from '@/core/utils/timeframes'
import type { CandleSeries } from '@/features/market-data/stores/marketStore'
import { barAtTime, timeOfBar } from '../utils/barTimes'
import { barAndPriceAt, onViewMoved, placeOf, type Chart, type MainSeries } from '../utils/chartKit'

export interface ChartViewOptions {
  chart: Readonly<Ref<Chart | null>>
  mainSeries: Readonly<Ref<MainSeries | null>>
  candleSeries: Readonly<Ref<CandleSeries>>
}

/** Where the chart shows its times and prices, and when that changes. */
export function useChartView({ chart, mainSeries, candleSeries }: ChartViewOptions) {
  const chartScrollTrigger = shallowRef(0)
  const paneSize = shallowRef({ width: 0, height: 0 })

  function bumpScroll(size: { width: number; height: number }): void {
    const { width, height } = paneSize.value
    // A new object only for a new size, so a plain scroll does not wake those who watch the size;
    // the counter rises either way.
    if (size.width !== width || size.height !== height) paneSize.value = size
    chartScrollTrigger.value++
  }

  // A chart that is removed takes its listeners along.
  watch(chart, (next) => {
    // The series is passed as a getter because it can be replaced while the chart stays.
    if (next) onViewMoved(next, () => mainSeries.value, bumpScroll)
  })

  function chartToPixel(time: number, price: number): { x: number; y: number } | null {
    const { candles, timeframe } = candleSeries.value
    if (!chart.value || !mainSeries.value || candles.length === 0) return null
    const bar = barAtTime(candles, time, timeframeSeconds(timeframe))
    return placeOf(chart.value, mainSeries.value, bar, price)
  }

  function pixelToChart(x: number, y: number): { time: number; price: number } | null {
    const { candles, timeframe } = candleSeries.value
    if (!chart.value || !mainSeries.value || candles.length === 0) return null
    const under = barAndPriceAt(chart.value, mainSeries.value, x, y)
    if (!under) return null
    return { time: timeOfBar(candles, under.bar, timeframeSeconds(timeframe)), price: under.price }
  }

  return { chartScrollTrigger, paneSize, chartToPixel, pixelToChart }
}
