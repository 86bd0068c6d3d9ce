import { computed } from 'vue'
import { useChartSurface } from '@/features/charting/composables/useChartSurface'

const ROOM_TO_FLOAT = 640

/** On a narrow plot the chat, the figures and the settings would hide the candles; they stand below. */
export function usePlotRoom() {
  const { paneSize, belowPlot } = useChartSurface()
  return { belowPlot, isNarrow: computed(() => paneSize.value.width < ROOM_TO_FLOAT) }
}
