import { computed, nextTick, shallowRef, watch, type Ref } from 'vue'
import type { StoredDrawing } from '@/core/types/chartLayout'
import type { ChartSurface } from '@/features/charting/composables/useChartSurface'
import { isSameChart } from '@/features/charting/utils/isSameChart'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import { useDrawingDrag } from './useDrawingDrag'
import { useDrawingPlacement } from './useDrawingPlacement'
import { useLiveDrawing } from './useLiveDrawing'

/**
 * Draws on one chart, over its `pane`. It alone says who takes a press: with an active tool it
 * begins a drawing, without one it moves the drawing under it or is the chart's.
 */
export function useDrawingTools(surface: ChartSurface, pane: Readonly<Ref<HTMLElement | null>>) {
  const market = useMarketStore()
  const live = useLiveDrawing(pane)
  /** The text that has just been placed, for as long as it takes to show it. */
  const newTextId = shallowRef<string | null>(null)

  const placement = useDrawingPlacement({ surface, pane, live, place: addDrawing })
  const { startDrag } = useDrawingDrag({
    surface,
    live,
    select: selectDrawing,
    save: market.updateDrawing,
  })

  /** The drawings as they are stored, and the one under the pointer as it is there. */
  const combinedDrawings = computed<readonly StoredDrawing[]>(() => {
    const moving = live.liveDrawing.value
    if (!isSameChart(surface.candleSeries.value, market.series)) return []
    if (!moving) return market.drawings
    const isStored = market.drawings.some(({ id }) => id === moving.id)
    if (!isStored) return [...market.drawings, moving]
    return market.drawings.map((drawing) => (drawing.id === moving.id ? moving : drawing))
  })

  function addDrawing(drawing: StoredDrawing): void {
    selectDrawing(null)
    market.addDrawing(drawing)
    if (drawing.type !== 'text') return
    newTextId.value = drawing.id
    void nextTick(() => (newTextId.value = null))
  }

  function writeText({ id, start }: StoredDrawing, text: string): void {
    market.updateDrawing(id, { start: { ...start, point: { text } } })
  }

  function selectDrawing(selectedId: string | null): void {
    for (const { id, selected } of market.drawings) {
      if (selected !== (id === selectedId)) market.setDrawingSelection(id, !selected)
    }
  }

  function removeSelected(): void {
    for (const { id, selected } of market.drawings) if (selected) market.removeDrawing(id)
  }

  function clearAllDrawings(): void {
    live.drop()
    market.clearAllDrawings()
  }

  // At once: what was begun on one chart must not end up on another.
  watch(() => market.series, placement.clearActiveTool, { flush: 'sync' })

  return {
    ...placement,
    combinedDrawings,
    isPlacing: computed(() => live.liveDrawing.value !== null),
    startDrag,
    newTextId,
    writeText,
    hasSelection: computed(() => market.isDrawing),
    removeDrawing: market.removeDrawing,
    removeSelected,
    clearAllDrawings,
  }
}
