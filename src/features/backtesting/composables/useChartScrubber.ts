import { useEventListener } from '@vueuse/core'
import { computed, shallowRef, type Ref } from 'vue'
import type { ChartSurface } from '@/features/charting/composables/useChartSurface'

export interface ChartScrubberOptions {
  surface: ChartSurface
  playbackCurrentDate: Readonly<Ref<Date>>
  /** Gets the date under the line once it is let go; the line waits there until the chart follows. */
  onDateUpdate: (date: Date) => Promise<void>
}

/** Where a line that marks a date lies on the chart, also while the user drags it to another one. */
export function useChartScrubber(options: ChartScrubberOptions) {
  const { chartToPixel, pixelToChart, chartScrollTrigger, paneSize, candleSeries } = options.surface
  /** From the left edge of the plot. */
  const draggedTo = shallowRef<number | null>(null)
  const isDraggingScrubber = computed(() => draggedTo.value !== null)
  let grabbed = { pointerId: 0, offset: 0 }

  const dateX = computed(() => {
    void chartScrollTrigger.value
    const time = options.playbackCurrentDate.value.getTime() / 1000
    // Any price will do.
    const price = candleSeries.value.candles.at(-1)?.close
    return price === undefined ? null : (chartToPixel(time, price)?.x ?? null)
  })

  /** From the right edge of the plot; null where the plot doesn't reach. */
  const scrubberPixelPosition = computed(() => {
    const x = draggedTo.value ?? dateX.value
    const { width } = paneSize.value
    return x === null || x < 0 || x > width ? null : width - x
  })

  function onScrubberDragStart({ pointerId, clientX }: PointerEvent): void {
    if (isDraggingScrubber.value || dateX.value === null) return
    grabbed = { pointerId, offset: clientX - dateX.value }
    draggedTo.value = dateX.value
  }

  /** Another finger on the screen has no say. */
  function listen(
    type: 'pointermove' | 'pointerup' | 'pointercancel',
    act: (x: number) => unknown,
  ) {
    const target = () => (isDraggingScrubber.value ? window : null)
    useEventListener(target, type, ({ pointerId, clientX }: PointerEvent) => {
      if (pointerId !== grabbed.pointerId || draggedTo.value === null) return
      act(Math.min(paneSize.value.width, Math.max(0, clientX - grabbed.offset)))
    })
  }

  listen('pointermove', (x) => (draggedTo.value = x))
  listen('pointerup', async (x) => {
    const time = pixelToChart(x, 0)?.time
    if (time !== undefined) await options.onDateUpdate(new Date(time * 1000))
    draggedTo.value = null
  })
  listen('pointercancel', () => (draggedTo.value = null))

  return { scrubberPixelPosition, isDraggingScrubber, onScrubberDragStart }
}
