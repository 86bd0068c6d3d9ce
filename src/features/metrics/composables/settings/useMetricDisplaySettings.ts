import { computed, ref } from 'vue'
import { readDisplaySettings } from '@/features/metrics/utils/displaySettings'
import { allMetricsConfig, defaultMetricKeys } from './metricCatalogue'

const catalogueKeys = allMetricsConfig.map(({ key }) => key)

function createMetricDisplaySettings() {
  /** In the order in which they were chosen. */
  const visibleMetricKeys = ref(new Set(readDisplaySettings(defaultMetricKeys).visibleMetrics))

  function toggleMetricVisibility(key: string): void {
    if (!visibleMetricKeys.value.delete(key)) visibleMetricKeys.value.add(key)
  }

  function syncVisibleMetrics(keys: readonly string[]): void {
    if (Array.isArray(keys)) visibleMetricKeys.value = new Set(keys)
  }

  return {
    allMetricsConfig,
    visibleMetricKeys,
    areAllMetricsVisible: computed(() =>
      catalogueKeys.every((key) => visibleMetricKeys.value.has(key)),
    ),
    toggleMetricVisibility,
    setAllMetricsVisibility: (isVisible: boolean) =>
      syncVisibleMetrics(isVisible ? catalogueKeys : []),
    syncVisibleMetrics,
  }
}

let shared: ReturnType<typeof createMetricDisplaySettings> | undefined

/** The metrics that the user wants to see: one choice for every screen that shows some. */
export function useMetricDisplaySettings() {
  return (shared ??= createMetricDisplaySettings())
}
