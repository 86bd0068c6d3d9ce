import { computed } from 'vue'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import { getPriceDirection } from '../utils/priceFormatters'

/** Where the price is going: by its last move, else by the last two candles. */
export function usePriceDisplayInfo() {
  const market = useMarketStore()

  const priceDirection = computed(() => {
    if (market.lastPriceDirection === 'up') return 1
    if (market.lastPriceDirection === 'down') return -1
    return getPriceDirection(market.lastCandle?.close, market.candles.at(-2)?.close)
  })

  return { priceDirection }
}
