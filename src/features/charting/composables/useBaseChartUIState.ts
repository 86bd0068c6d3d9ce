/*
 * Holds a chart's tick list switch and a short blink that ends by itself.
 */
import { useTimeoutFn, useToggle } from '@vueuse/core'
import { shallowRef } from 'vue'

const BLINK_MS = 500

/** What one chart shows beside its candles. */
export function useBaseChartUIState() {
  const [showTickFlow, toggleTickFlow] = useToggle(false)
  const updateBlink = shallowRef(false)
  const endBlink = () => (updateBlink.value = false)
  const { start: endBlinkLater } = useTimeoutFn(endBlink, BLINK_MS, { immediate: false })

  function triggerUpdateBlink(): void {
    updateBlink.value = true
    // Starting again cancels the pending timer, so the blink ends 500 ms after the latest trigger.
    endBlinkLater()
  }

  return { showTickFlow, toggleTickFlow, updateBlink, triggerUpdateBlink }
}
