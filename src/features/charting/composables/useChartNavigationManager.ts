/*
 * Zooms and moves the time axis of whichever chart the ref holds. Commands go through onTimeScale,
 * which logs a warning and does nothing while there is no chart. Zoom steps start from
 * currentBarSpacing, which is set at once by a command and then overwritten by what the chart
 * reports when its visible range changes, so zooming by pointer is taken up as well.
 */
import { computed, shallowRef, watch, type Ref } from 'vue'
import { createLogger } from '@/core/utils/logger'
import { showNewestBar, type Chart, type TimeScale } from '../utils/chartKit'
import {
  clampBarSpacing,
  nextBarRange,
  previousBarRange,
  zoomStep,
  type BarRange,
} from '../utils/chartNavigation'

export interface ChartNavigationOptions {
  initialBarSpacing?: number
  minBarSpacing?: number
  maxBarSpacing?: number
  zoomFactor?: number
}

const log = createLogger('useChartNavigationManager')

/** Moves and zooms the visible window of a chart. Prices are left alone. */
export function useChartNavigationManager(
  chart: Readonly<Ref<Chart | null>>,
  options: ChartNavigationOptions = {},
) {
  const { initialBarSpacing = 6, minBarSpacing = 1, maxBarSpacing = 50, zoomFactor = 1.2 } = options
  const limits = { minBarSpacing, maxBarSpacing }

  // The chart follows one frame later, so that steps start from here and quick ones add up.
  const currentBarSpacing = shallowRef(initialBarSpacing)
  const isAtPresent = shallowRef(true)

  // Runs on changes only, so a chart has to be put into the ref after this call to be followed.
  watch(chart, (next) => {
    const timeScale = next?.timeScale()
    timeScale?.subscribeVisibleLogicalRangeChange(() => {
      currentBarSpacing.value = timeScale.options().barSpacing
    })
  })

  function onTimeScale(action: (timeScale: TimeScale, chart: Chart) => void): void {
    if (chart.value) action(chart.value.timeScale(), chart.value)
    else log.warning('Chart instance not available')
  }

  function setBarSpacing(spacing: number): void {
    onTimeScale((timeScale) => {
      // The lower limit goes first, since the chart would otherwise hold the spacing at its
      // minimum.
      allowBarSpacing(timeScale, spacing)
      timeScale.applyOptions({ barSpacing: spacing })
      currentBarSpacing.value = spacing
    })
  }

  function zoom(factor: number): void {
    const spacing = zoomStep(currentBarSpacing.value, factor, limits)
    // Null means that there is no step to take, and the chart is left as it is.
    if (spacing !== null) setBarSpacing(spacing)
  }

  function moveWindow(move: (range: BarRange) => BarRange): void {
    onTimeScale((timeScale) => {
      const range = timeScale.getVisibleLogicalRange()
      // There is no range while the chart has nothing to show; isAtPresent then keeps its value.
      if (!range) return
      timeScale.setVisibleLogicalRange(move(range))
      // Holds for both directions. Only navigateToPresent sets it to true again.
      isAtPresent.value = false
    })
  }

  const updateBarSpacing = (spacing: number) => setBarSpacing(clampBarSpacing(spacing, limits))

  return {
    currentBarSpacing,
    zoomLevel: computed(() => currentBarSpacing.value / initialBarSpacing),
    isAtPresent,
    navigateToPreviousBar: () => moveWindow(previousBarRange),
    navigateToNextBar: () => moveWindow(nextBarRange),
    navigateToPresent: () =>
      onTimeScale((_, shown) => {
        showNewestBar(shown)
        isAtPresent.value = true
      }),
    fitContent: () =>
      onTimeScale((timeScale, shown) => {
        const smallest = timeScale.options().minBarSpacing
        // Lifts the minimum for the fit, because many candles may need narrower bars than it
        // permits.
        allowBarSpacing(timeScale, 0)
        timeScale.fitContent()
        // The kit fits with the next frame. Further out there is nothing to see.
        requestAnimationFrame(() => {
          // The chart may have been replaced or taken down before the frame came.
          if (chart.value !== shown) return
          const { barSpacing } = timeScale.options()
          // With a former minimum of 4, a fit at 0.8 leaves 0.8 as the minimum, while a fit at 10
          // brings back the 4.
          timeScale.applyOptions({ minBarSpacing: Math.min(barSpacing, smallest) })
        })
      }),
    getCurrentTimeScaleOptions: () => chart.value?.timeScale().options() ?? {},
    applyTimeScaleOptions: (changes: Parameters<TimeScale['applyOptions']>[0]) =>
      onTimeScale((timeScale) => timeScale.applyOptions(changes)),
    zoomIn: () => zoom(zoomFactor),
    // The reciprocal makes a step out undo a step in: 6 to 7.2 and back to 6.
    zoomOut: () => zoom(1 / zoomFactor),
    // Relative to the initial spacing: level 2 with the default of 6 asks for 12.
    setZoomLevel: (level: number) => updateBarSpacing(initialBarSpacing * level),
    updateBarSpacing,
    resetBarSpacing: () => updateBarSpacing(initialBarSpacing),
  }
}

/** The pointer zooms out to a readable size only; whoever asks for less gets it. */
function allowBarSpacing(timeScale: TimeScale, spacing: number): void {
  // Only ever lowers the minimum; a wider spacing leaves it alone.
  const { minBarSpacing } = timeScale.options()
  if (spacing < minBarSpacing) timeScale.applyOptions({ minBarSpacing: spacing })
}
