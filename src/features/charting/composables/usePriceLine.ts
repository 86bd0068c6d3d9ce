import { shallowRef, watch, type Ref } from 'vue'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import { PRICE_LINE_COLOR, STALE_PRICE_LINE_COLOR } from '../constants/chartLook'
import type { Chart, MainSeries } from '../utils/chartKit'

/** Keeps the line of the newest price and its tag true. */
export function usePriceLine(
  chart: Readonly<Ref<Chart | null>>,
  mainSeries: Readonly<Ref<MainSeries | null>>,
): void {
  const market = useMarketStore()
  const isNewestInSight = shallowRef(true)

  watch(chart, (shown) => {
    const timeScale = shown?.timeScale()
    timeScale?.subscribeVisibleLogicalRangeChange(() => {
      isNewestInSight.value = timeScale.scrollPosition() > -1
    })
  })

  // Grey while the price may be an old one.
  watch([mainSeries, () => market.isQuoteStale], ([series, isStale]) => {
    series?.applyOptions({ priceLineColor: isStale ? STALE_PRICE_LINE_COLOR : PRICE_LINE_COLOR })
  })

  // The tag names the last price in sight, which nobody may take for the newest one.
  watch([mainSeries, isNewestInSight], ([series, lastValueVisible]) => {
    series?.applyOptions({ lastValueVisible })
  })
}
