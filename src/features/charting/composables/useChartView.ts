import { shallowRef, watch, type Ref } from 'vue'
import { onViewMoved, placeOf, pointAt, type Chart, type MainSeries } from '../utils/chartKit'

/** Where the chart shows its times and prices, and when that changes. */
export function useChartView(
  chart: Readonly<Ref<Chart | null>>,
  mainSeries: Readonly<Ref<MainSeries | null>>,
) {
  const chartScrollTrigger = shallowRef(0)
  const bumpScroll = () => chartScrollTrigger.value++

  // A chart that is removed takes its listeners along.
  watch(chart, (next) => {
    if (next) onViewMoved(next, () => mainSeries.value, bumpScroll)
  })

  return {
    chartScrollTrigger,
    chartToPixel: (time: number, price: number) =>
      chart.value && mainSeries.value && placeOf(chart.value, mainSeries.value, time, price),
    pixelToChart: (x: number, y: number) =>
      chart.value && mainSeries.value && pointAt(chart.value, mainSeries.value, x, y),
  }
}
