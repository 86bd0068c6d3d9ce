import { computed } from 'vue'
import { toChartTime } from '@/core/utils/chartTime'
import { timeframeSeconds } from '@/core/utils/timeframes'
import { useChartSurface } from '@/features/charting/composables/useChartSurface'
import { tradesInSight } from '../utils/tradeMarkers'
import { useChartBacktest } from './useChartBacktest'

/** The trades of the chart's test that its candles show, also while a replay adds more of them. */
export function useTradesInSight() {
  const { candleSeries } = useChartSurface()
  const { tradeHistory } = useChartBacktest()

  const events = computed(() =>
    tradeHistory.value
      .flatMap(({ entry_time, exit_time }) => [toChartTime(entry_time), toChartTime(exit_time)])
      .filter((time) => time !== null),
  )
  const period = computed(() => timeframeSeconds(candleSeries.value.timeframe))
  /** Most new candles bring none, and then nothing has to be looked for again. */
  const eventsSoFar = computed(() => {
    const end = (candleSeries.value.lastCandle?.time ?? 0) + period.value
    return events.value.reduce((count, time) => count + Number(time < end), 0)
  })

  return computed(() => {
    void eventsSoFar.value
    return tradesInSight(tradeHistory.value, candleSeries.value.candles, period.value)
  })
}
