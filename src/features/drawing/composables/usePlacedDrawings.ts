import { computed } from 'vue'
import type { StoredDrawing } from '@/core/types/chartLayout'
import type { ChartSurface } from '@/features/charting/composables/useChartSurface'
import { isInSight } from '../utils/isInSight'
import type { PixelPoint } from '../utils/paneGeometry'

export interface PlacedDrawing {
  readonly drawing: StoredDrawing
  /** Where its two points lie now. */
  readonly start: PixelPoint
  readonly end: PixelPoint
}

/** The drawings that can be seen, placed anew in every frame in which the chart moves. */
export function usePlacedDrawings(
  drawings: () => readonly StoredDrawing[],
  { chartScrollTrigger, paneSize, chartToPixel }: ChartSurface,
) {
  function place(drawing: StoredDrawing): PlacedDrawing | null {
    if (!drawing.visible) return null
    const start = chartToPixel(drawing.start.time, drawing.start.price)
    const end = chartToPixel(drawing.end.time, drawing.end.price)
    if (!start || !end || !isInSight(drawing.type, start, end, paneSize.value)) return null
    return { drawing, start, end }
  }

  return computed(() => {
    void chartScrollTrigger.value
    return drawings()
      .map(place)
      .filter((placed) => placed !== null)
  })
}
