import { onUnmounted } from 'vue'
import { useChartSurface } from '@/features/charting/composables/useChartSurface'
import { useRememberedView } from '@/features/charting/composables/useRememberedView'
import { barsOfTrades } from '../utils/barsOfTrades'
import { useChartBacktest } from './useChartBacktest'

/** Moves the chart to the trades of each new result, and in the end back to where it was before. */
export function useTradeFocus(): void {
  const { chart, mainSeries, candleSeries } = useChartSurface()
  const { remember, bringBack } = useRememberedView(chart)
  let hasMoved = false

  if (mainSeries.value) {
    remember(mainSeries.value, candleSeries.value, candleSeries.value.candles.at(-1))
  }

  useChartBacktest().onNewResults(function focusChartOnPlottedTrades({ trades }) {
    const bars = barsOfTrades(trades, candleSeries.value.candles)
    if (!bars || !chart.value) return
    hasMoved = true
    mainSeries.value?.priceScale().setAutoScale(true)
    chart.value.timeScale().setVisibleLogicalRange(bars)
  })

  // By then a replay has given the live candles back.
  onUnmounted(() => {
    if (hasMoved && mainSeries.value) bringBack(mainSeries.value, candleSeries.value)
  })
}
