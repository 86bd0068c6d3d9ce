import { onUnmounted } from 'vue'
import { useChartSurface } from '@/features/charting/composables/useChartSurface'
import { useRememberedView } from '@/features/charting/composables/useRememberedView'
import { barsOfTrades } from '../utils/barsOfTrades'
import { useChartBacktest } from './useChartBacktest'
import { usePlotRoom } from './usePlotRoom'

/** The chat opens on the newest candles, and covers so many pixels. */
const CHAT_WIDTH = 350

/** Moves the chart to the trades of each new result, and in the end back to where it was before. */
export function useTradeFocus(): void {
  const { chart, mainSeries, candleSeries, paneSize } = useChartSurface()
  const { hasRoomForChat } = usePlotRoom()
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
    const timeScale = chart.value.timeScale()
    const covered = hasRoomForChat.value ? CHAT_WIDTH : 0
    const barWidth = Math.max(
      timeScale.options().minBarSpacing,
      (paneSize.value.width - covered) / (bars.to - bars.from),
    )
    timeScale.setVisibleLogicalRange({ from: bars.from, to: bars.to + covered / barWidth })
  })

  // By then a replay has given the live candles back.
  onUnmounted(() => {
    if (hasMoved && mainSeries.value) bringBack(mainSeries.value, candleSeries.value)
  })
}
