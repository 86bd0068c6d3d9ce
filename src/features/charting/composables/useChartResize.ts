import { useEventListener, useResizeObserver } from '@vueuse/core'
import { shallowRef, type Ref } from 'vue'

/** Smaller changes come from scroll bars and rounding. */
const SMALLEST_CHANGE = 5

/** Measures the element around a chart; the chart itself follows its container. */
export function useChartResize(wrapper: Readonly<Ref<HTMLElement | null>>) {
  const containerWidth = shallowRef(0)
  const isFullscreen = shallowRef(false)

  function forceChartUpdate(): void {
    const width = Math.floor(wrapper.value?.getBoundingClientRect().width ?? 0)
    if (Math.abs(width - containerWidth.value) > SMALLEST_CHANGE) containerWidth.value = width
  }

  useResizeObserver(wrapper, forceChartUpdate, { box: 'border-box' })
  useEventListener(document, 'fullscreenchange', () => {
    isFullscreen.value = document.fullscreenElement !== null
  })

  return { containerWidth, isFullscreen, forceChartUpdate }
}
