import type { DrawingAnchor, StoredDrawing } from '@/core/types/chartLayout'
import type { ChartSurface } from '@/features/charting/composables/useChartSurface'
import type { PixelPoint } from '../utils/paneGeometry'
import { snapPrice, snapToLevel, type Snap } from '../utils/snapping'
import type { LiveDrawing, PointerPlace } from './useLiveDrawing'

/** What the user holds of a drawing: one of its two points or the whole of it. */
export type Grip = 'start' | 'end' | 'body'

export interface DrawingDragOptions {
  surface: ChartSurface
  live: LiveDrawing
  select: (id: string | null) => void
  save: (id: string, anchors: Pick<StoredDrawing, 'start' | 'end'>) => void
}

/** Less than this is a click, which moves nothing. */
const SMALLEST_MOVE = 3

/** Where a point goes when it is let go; those of other drawings stay where they are. */
const snaps = new Map<string, Snap>([
  ['trendline', snapPrice],
  ['vector', snapPrice],
  ['fibonacci', snapToLevel],
])

/** Moves drawings that are there already. */
export function useDrawingDrag({ surface, live, select, save }: DrawingDragOptions) {
  const { candleSeries, chartToPixel, pixelToChart } = surface

  function startDrag(drawing: StoredDrawing, grip: Grip, press: PointerEvent): void {
    const start = chartToPixel(drawing.start.time, drawing.start.price)
    const end = chartToPixel(drawing.end.time, drawing.end.price)
    if (!start || !end || live.liveDrawing.value || !live.canBegin(press)) return
    const { id, type } = drawing
    const isLevel = type === 'support' || type === 'resistance'
    select(id)

    const move = ({ clientX, clientY }: PointerPlace) => {
      const x = clientX - press.clientX
      const y = clientY - press.clientY
      if (!live.liveDrawing.value && Math.hypot(x, y) < SMALLEST_MOVE) return
      const shift = (anchor: DrawingAnchor, from: PixelPoint) => {
        const to = pixelToChart(from.x + x, from.y + y)
        return { ...anchor, ...to, ...(isLevel && { time: anchor.time }) }
      }
      live.liveDrawing.value = {
        ...drawing,
        selected: true,
        start: grip === 'end' ? drawing.start : shift(drawing.start, start),
        end: grip === 'start' ? drawing.end : shift(drawing.end, end),
      }
    }

    live.follow(press, move, (moved) => {
      const anchors = { start: moved.start, end: moved.end }
      const snap = snaps.get(type)
      if (snap && grip !== 'body') {
        const { candles } = candleSeries.value
        anchors[grip] = { ...anchors[grip], ...snap(candles, anchors[grip]) }
      }
      save(id, anchors)
    })
  }

  return { startDrag }
}
