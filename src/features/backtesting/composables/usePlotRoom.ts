import { computed } from 'vue'
import { useChartSurface } from '@/features/charting/composables/useChartSurface'

const ROOM_TO_FLOAT = 640
const ROOM_TO_OPEN = { width: 1000, height: 420 }

export function usePlotRoom() {
  const { paneSize, belowPlot } = useChartSurface()
  return {
    belowPlot,
    /** Here the chat, the figures and the settings would hide the candles; they stand below. */
    isNarrow: computed(() => paneSize.value.width < ROOM_TO_FLOAT),
    /** On a smaller plot the open chat and the figures would hide the trades that they are about. */
    hasRoomForChat: computed(
      () =>
        paneSize.value.width >= ROOM_TO_OPEN.width && paneSize.value.height >= ROOM_TO_OPEN.height,
    ),
  }
}
