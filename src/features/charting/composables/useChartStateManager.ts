import { ref, type Ref } from 'vue'
import { createLogger } from '@/core/utils/logger'
import { useMarketStore } from '@/features/market-data/stores/marketStore'

const log = createLogger('useChartStateManager')

/** Whether a chart may be trusted; the chart's owner sets the flags, this only checks them. */
export function useChartStateManager(
  chart: Readonly<Ref<unknown>>,
  mainSeries: Readonly<Ref<unknown>>,
  indicatorSeries: Readonly<Ref<ReadonlyMap<string, unknown> | null | undefined>>,
) {
  const market = useMarketStore()
  const isChartReady = ref(false)
  const isInitialized = ref(false)
  const hasValidInstance = ref(false)

  function validateChartState(): boolean {
    const configCount = market.activeIndicatorConfigs.length
    const seriesCount = indicatorSeries.value?.size ?? 0
    log.info('[ChartStateManager] Validating chart state', {
      hasChart: !!chart.value,
      hasMainSeries: !!mainSeries.value,
      isChartReady: isChartReady.value,
      isInitialized: isInitialized.value,
      hasValidInstance: hasValidInstance.value,
      indicatorConfigs: configCount,
      indicatorSeries: seriesCount,
      candles: market.candles.length,
    })

    const fault = findFault()
    if (fault) {
      log.warning(`[ChartStateManager] ${fault}`)
      return false
    }
    if (configCount !== seriesCount) {
      log.warning('[ChartStateManager] Indicator count mismatch (non-critical)', {
        expected: configCount,
        actual: seriesCount,
      })
    }
    log.info('[ChartStateManager] Chart state validation passed')
    return true
  }

  function findFault(): string | null {
    if (!chart.value) return 'Chart instance not available'
    if (!mainSeries.value) return 'Main series not available'
    if (!isChartReady.value) return 'Chart not ready'
    if (!isInitialized.value) return 'Chart not initialized'
    if (!hasValidInstance.value) return 'Chart instance not valid'
    return null
  }

  function setChartReady(ready: boolean): void {
    isChartReady.value = ready
    log.info('[ChartStateManager] Chart ready state updated:', ready)
  }

  function setInitialized(initialized: boolean): void {
    isInitialized.value = initialized
    log.info('[ChartStateManager] Chart initialized state updated:', initialized)
  }

  function setValidInstance(valid: boolean): void {
    hasValidInstance.value = valid
    log.info('[ChartStateManager] Chart instance validity updated:', valid)
  }

  function setAll(value: boolean): void {
    isChartReady.value = value
    hasValidInstance.value = value
    isInitialized.value = value
  }

  function initializeChart(): Promise<void> {
    log.info('[ChartStateManager] Starting chart initialization')
    setAll(true)
    log.info('[ChartStateManager] Chart initialization completed successfully')
    return Promise.resolve()
  }

  function handleChartError(error: unknown): void {
    log.error('[ChartStateManager] Chart error occurred:', error)
    setAll(false)
  }

  return {
    isChartReady,
    isInitialized,
    hasValidInstance,
    validateChartState,
    setChartReady,
    setInitialized,
    setValidInstance,
    initializeChart,
    handleChartError,
  }
}
