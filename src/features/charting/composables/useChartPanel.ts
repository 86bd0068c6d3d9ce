import { onBeforeUnmount, type Ref } from 'vue'
import { useBackPress } from '@/core/native/backPress'

/** For what opens over a chart: the phone's back button closes it, and the focus finds its way back. */
export function useChartPanel(panel: Readonly<Ref<HTMLElement | null>>, close: () => void): void {
  const opener = document.activeElement

  useBackPress(() => {
    close()
    return true
  })

  onBeforeUnmount(() => {
    // Whoever has pressed something else since then stays there.
    const hasFocus = panel.value?.contains(document.activeElement)
    if (hasFocus && opener instanceof HTMLElement) opener.focus()
  })
}
