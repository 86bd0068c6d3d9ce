import { watch, type Ref } from 'vue'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import { PRICE_LINE_COLOR, STALE_PRICE_LINE_COLOR } from '../constants/chartLook'
import type { MainSeries } from '../utils/chartKit'

/** Greys the line of the newest price and its tag while that price may be an old one. */
export function usePriceLine(mainSeries: Readonly<Ref<MainSeries | null>>): void {
  const market = useMarketStore()
  watch([mainSeries, () => market.isQuoteStale], ([series, isStale]) => {
    series?.applyOptions({ priceLineColor: isStale ? STALE_PRICE_LINE_COLOR : PRICE_LINE_COLOR })
  })
}
