import { computed, type Ref } from 'vue'
import type { CandleSeries } from '@/features/market-data/stores/marketStore'
import type { MainSeries } from '../utils/chartKit'

/** How far a chart has come, read from what there is. */
export function useChartStateManager(
  mainSeries: Readonly<Ref<MainSeries | null>>,
  candleSeries: Readonly<Ref<CandleSeries>>,
) {
  /** There is a chart, perhaps without candles. */
  const isChartReady = computed(() => mainSeries.value !== null)
  /** There is something to see on it. */
  const isInitialized = computed(() => isChartReady.value && candleSeries.value.candles.length > 0)
  const isLoading = computed(() => !isInitialized.value && candleSeries.value.isLoading)

  return { isChartReady, isInitialized, isLoading }
}
