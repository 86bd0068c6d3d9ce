/*
 * Gives a chart its dark or light options whenever the chart or the shared theme changes; the
 * toggle acts on that shared state, not on one chart.
 */
import { computed, watch, type Ref } from 'vue'
import { DARK_CHART, LIGHT_CHART } from '../constants/chartLook'
import type { Chart } from '../utils/chartKit'
import themeState from '../utils/chartTheme'

/** Colours a chart in the theme that all charts share. */
export function useChartTheme(chart: Readonly<Ref<Chart | null>>) {
  const isDarkMode = computed(() => themeState.isDarkMode)

  watch([chart, isDarkMode], ([shown, isDark]) => {
    shown?.applyOptions(isDark ? DARK_CHART : LIGHT_CHART)
  })

  return { isDarkMode, toggleTheme: themeState.toggleDarkMode }
}
