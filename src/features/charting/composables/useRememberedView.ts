import type { Ref } from 'vue'
import type { CandleData } from '@/core/types/candles'
import type { CandleSeries } from '@/features/market-data/stores/marketStore'
import { zoomForNextChart } from '../constants/chartLook'
import { showNewestBar, showView, viewOf, type Chart, type MainSeries } from '../utils/chartKit'

interface Left {
  candleSeries: CandleSeries
  /** The newest candle then. */
  last: CandleData | undefined
  view: ReturnType<typeof viewOf>
}

/** Lets the user find the live chart as he left it for a replay or a test. */
export function useRememberedView(chart: Readonly<Ref<Chart | null>>) {
  let left: Left | null = null

  /** Call it while the live candles are still drawn; only the first call counts. */
  function remember(on: MainSeries, candleSeries: CandleSeries, last: Left['last']): void {
    if (chart.value) left ??= { candleSeries, last, view: viewOf(chart.value, on) }
  }

  /** Call it once live candles are drawn again; those of another chart only get the former zoom. */
  function bringBack(on: MainSeries, candleSeries: CandleSeries): void {
    const former = left
    left = null
    if (!chart.value || !former) return
    const { view, last } = former
    if (former.candleSeries === candleSeries) {
      const { candles } = candleSeries
      const newer = candles.length - 1 - candles.findLastIndex(({ time }) => time === last?.time)
      // Who looks at the past goes on doing so.
      const position = view.position < 0 ? view.position - newer : view.position
      showView(chart.value, on, { ...view, position })
    } else {
      showNewestBar(chart.value, zoomForNextChart(view.barSpacing))
    }
  }

  return { remember, bringBack }
}
