/*
 * Watches the market price and turns each change into a tick, newest first, while a chart has a
 * candle to count it for. The count starts again with every new candle time, and another series
 * empties the tick list as well.
 */
import { computed, shallowRef, watch, type Ref } from 'vue'
import { emitter } from '@/core/utils/emitter'
import { useMarketStore, type CandleSeries } from '@/features/market-data/stores/marketStore'
import { getPriceDirection } from '../utils/priceFormatters'

export interface RecentTick {
  price: number
  /** Epoch milliseconds. */
  time: number
  direction: 1 | -1 | 0
}

const MAX_RECENT_TICKS = 10

/** The newest ticks of a chart, and the candle that they form. */
export function useBaseChartData(candleSeries: Readonly<Ref<CandleSeries>>) {
  const market = useMarketStore()
  const recentTicks = shallowRef<readonly RecentTick[]>([])
  const candleTickCount = shallowRef(0)
  const currentCandle = computed(() => candleSeries.value.lastCandle)

  function resetDataState(): void {
    recentTicks.value = []
    candleTickCount.value = 0
  }

  watch(candleSeries, resetDataState)
  watch(
    () => currentCandle.value?.time,
    () => (candleTickCount.value = 0),
  )
  // Runs only when the price differs, so a quote that repeats the former price adds no tick.
  watch(
    () => market.data.currentPrice,
    (price, former) => {
      if (price === null || !currentCandle.value) return
      const direction = getPriceDirection(price, former)
      const tick = { price, time: Date.now(), direction }
      // Nine former ticks and the new one make ten. The list is replaced rather than changed,
      // since a shallow ref notices only that.
      recentTicks.value = [tick, ...recentTicks.value.slice(0, MAX_RECENT_TICKS - 1)]
      candleTickCount.value++
      emitter.emit('price-direction-update', direction)
    },
  )

  return { recentTicks, candleTickCount, currentCandle, resetDataState }
}
