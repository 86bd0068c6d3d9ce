/*
 * Turns pointer presses on the chart pane into new drawings of the active tool's kind. A press
 * gives the start point; depending on the tool's gesture, the drawing is finished at once, follows
 * the held pointer until release, or waits for a second press. Until it is finished it stands in
 * liveDrawing; finishing clears that together with the tool and hands the drawing to place.
 * Choosing a tool once therefore makes one drawing.
 */
import { shallowRef, type Ref } from 'vue'
import type { StoredDrawing } from '@/core/types/chartLayout'
import type { ChartSurface } from '@/features/charting/composables/useChartSurface'
import { drawingTools, type DrawingTool, type DrawingType } from '../constants/drawingTools'
import { snapToClose, snapToLevel, type ChartPoint } from '../utils/snapping'
import type { LiveDrawing, PointerPlace } from './useLiveDrawing'

export interface DrawingPlacementOptions {
  surface: ChartSurface
  pane: Readonly<Ref<HTMLElement | null>>
  live: LiveDrawing
  place: (drawing: StoredDrawing) => void
}

/** Makes new drawings: the active tool turns presses on the plot into one of its kind. */
export function useDrawingPlacement({ surface, pane, live, place }: DrawingPlacementOptions) {
  const { candleSeries, pixelToChart } = surface
  const activeTool = shallowRef<DrawingTool | null>(null)
  let arrowEmoji: string | undefined

  /** Without candles there is nothing to draw on, and no tool becomes active. */
  function setActiveTool(id: DrawingType, emoji?: string): void {
    // Comes first, so a half-made drawing goes even if no new tool becomes active.
    clearActiveTool()
    if (candleSeries.value.candles.length === 0) return
    activeTool.value = drawingTools.find((tool) => tool.id === id) ?? null
    arrowEmoji = emoji
  }

  function clearActiveTool(): void {
    live.drop()
    activeTool.value = null
  }

  function handleChartClick(press: PointerEvent): void {
    const tool = activeTool.value
    const point = live.canBegin(press) && pointUnder(press)
    if (!tool || !point) return
    // An arrow stays where it was pressed; the other kinds take a point that has been through
    // snapToClose.
    const anchor = tool.id === 'arrow' ? point : snapToClose(candleSeries.value.candles, point)
    const begun = live.liveDrawing.value
    // This is the second press of a two-press tool; the start set by the first stays.
    if (begun) return finish({ ...begun, end: anchor })

    const drawing = createDrawing(tool.id, anchor)
    if (tool.gesture === 'press') return finish(drawing)
    live.liveDrawing.value = drawing
    if (tool.gesture === 'drag') live.follow(press, moveEnd, finishAtLevel)
  }

  function createDrawing(type: DrawingType, anchor: ChartPoint): StoredDrawing {
    return {
      id: `${type}_${Date.now()}`,
      type,
      start: anchor,
      end: anchor,
      visible: true,
      // Its handles show only then, and the user is likely to adjust it.
      selected: type === 'fibonacci',
      ...(type === 'arrow' && { emoji: arrowEmoji }),
    }
  }

  /** Between two presses the drawing follows the pointer as well. */
  function handleMouseMove(event: PointerEvent): void {
    // While a pointer is being followed, live.follow has moveEnd as its own callback.
    if (!live.isFollowing()) moveEnd(event)
  }

  function moveEnd(pointer: PointerPlace): void {
    const drawing = live.liveDrawing.value
    const end = drawing && pointUnder(pointer)
    // A pointer without a chart point leaves the last end in place.
    if (end) live.liveDrawing.value = { ...drawing, end }
  }

  function finishAtLevel(drawing: StoredDrawing): void {
    finish({ ...drawing, end: snapToLevel(candleSeries.value.candles, drawing.end) })
  }

  function finish(drawing: StoredDrawing): void {
    // The finished drawing is passed in as a value, so dropping the live one first does not lose
    // it.
    clearActiveTool()
    place(drawing)
  }

  function pointUnder({ clientX, clientY }: PointerPlace): ChartPoint | null {
    const corner = pane.value?.getBoundingClientRect()
    // The chart counts pixels from the pane's corner: clientX 250 with the pane's left edge at 50
    // gives 200.
    return corner ? pixelToChart(clientX - corner.left, clientY - corner.top) : null
  }

  return {
    activeTool,
    setActiveTool,
    clearActiveTool,
    handleChartClick,
    handleMouseMove,
    pointUnder,
  }
}
