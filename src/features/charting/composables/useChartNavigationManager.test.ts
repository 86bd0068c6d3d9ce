/*
 * Tests that zoom steps and the chart's own zooming share one bar spacing, although the chart
 * shows a change only later. The fake keeps applied options apart from the spacing on show, and
 * paint stands for the frame that brings them together.
 */
import { nextTick, shallowRef } from 'vue'
import { expect, it } from 'vitest'
import type { Chart } from '../utils/chartKit'
import { useChartNavigationManager } from './useChartNavigationManager'

/** Takes options at once and shows them, as the kit does, with the next frame. */
function createFakeChart() {
  const options = { barSpacing: 6, minBarSpacing: 4 }
  let shownSpacing = 6
  let notice = () => {}
  const timeScale = {
    options: () => ({ ...options, barSpacing: shownSpacing }),
    applyOptions: (changes: object) => Object.assign(options, changes),
    subscribeVisibleLogicalRangeChange: (listener: () => void) => (notice = listener),
  }
  const paint = (spacing = options.barSpacing) => {
    shownSpacing = Math.max(spacing, options.minBarSpacing)
    notice()
  }
  return { chart: { timeScale: () => timeScale } as unknown as Chart, options, paint }
}

it('adds up quick zoom steps and follows the zoom of the pointer', async () => {
  const { chart, options, paint } = createFakeChart()
  const shown = shallowRef<Chart | null>(null)
  const { zoomIn, zoomOut, updateBarSpacing, currentBarSpacing } = useChartNavigationManager(shown)
  // Without a chart this changes nothing.
  zoomIn()
  expect(currentBarSpacing.value).toBe(6)
  shown.value = chart
  // The watcher has to run first, or the manager would not be subscribed when the chart paints.
  await nextTick()

  zoomIn()
  zoomIn()
  paint()
  // Both steps count before any frame: 6 * 1.2 * 1.2 = 8.64.
  expect(currentBarSpacing.value).toBeCloseTo(8.64)
  paint(24)
  zoomOut()
  // Starts from the 24 that was painted: 24 / 1.2 = 20.
  expect(options.barSpacing).toBeCloseTo(20)

  updateBarSpacing(1)
  paint()
  // The fake's minimum of 4 must have been lowered, or paint would show 4.
  expect(currentBarSpacing.value).toBe(1)
})
