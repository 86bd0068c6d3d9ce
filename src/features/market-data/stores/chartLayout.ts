/*
 * Keeps the drawings and indicators of one chart in memory and schedules their saving. Hydrating
 * fills both lists for the owner on show and remembers that owner, under whom later saves are
 * made. Edits run through `change`, which first brings the lists up to date, then edits them and
 * schedules the save. Selection goes round this path and lives only in memory.
 */
import { computed, shallowRef } from 'vue'
import type { ChartLayout, IndicatorConfig, StoredDrawing } from '@/core/types/chartLayout'
import {
  flushScheduledChartLayoutSave,
  getChartLayoutStorageKey,
  loadChartLayout,
  loadForeignChartLayout,
  scheduleSaveChartLayout,
  type LayoutOwner,
} from '../utils/chartLayoutPersistence'

/** The drawings and indicators on the chart, saved for the chart that they were loaded for. */
export function createChartLayout(ownerOnShow: () => LayoutOwner) {
  // Shallow, so only a new list is noticed: edits must replace the list and the changed entry,
  // never alter them in place.
  const drawings = shallowRef<StoredDrawing[]>([])
  const indicators = shallowRef<IndicatorConfig[]>([])
  // The owner whose layout the two lists hold, or null before the first load and after a clear.
  let hydratedFor: LayoutOwner | null = null

  function hydrateChartLayout(force = false): void {
    const owner = ownerOnShow()
    // Owners are compared by storage key, so a new object for the same chart doesn't cause another
    // load.
    const isLoaded =
      hydratedFor && getChartLayoutStorageKey(hydratedFor) === getChartLayoutStorageKey(owner)
    if (isLoaded && !force) return
    const layout = loadChartLayout(owner)
    drawings.value = layout?.drawings ?? []
    indicators.value = layout?.indicators ?? []
    hydratedFor = owner
  }

  function persistChartLayoutNow(): void {
    if (hydratedFor) flushScheduledChartLayoutSave(hydratedFor)
  }

  /**
   * Every change is made to the layout of the chart on show as it is stored now: no chart may have
   * asked for it yet, and another tab may have changed it.
   */
  function change(edit: () => void): void {
    // The order matters: hydrate first so that the edit meets the right chart, then take over the
    // foreign layout, and edit last, or the takeover would replace the edit.
    hydrateChartLayout()
    if (hydratedFor) takeOver(loadForeignChartLayout(hydratedFor))
    edit()
    const content = { drawings: drawings.value, indicators: indicators.value }
    if (hydratedFor) scheduleSaveChartLayout(hydratedFor, content)
  }

  // Replaces both lists but carries the selection over by id, as the user would otherwise lose it
  // with the next edit. A selected drawing that the new layout lacks is dropped.
  function takeOver(layout: ChartLayout | null): void {
    if (!layout) return
    const selected = new Set(
      drawings.value.filter((drawing) => drawing.selected).map(({ id }) => id),
    )
    drawings.value = layout.drawings.map((drawing) =>
      selected.has(drawing.id) ? { ...drawing, selected: true } : drawing,
    )
    indicators.value = layout.indicators
  }

  function addDrawing(drawing: StoredDrawing): void {
    change(() => (drawings.value = [...drawings.value, drawing]))
  }

  function updateDrawing(id: string, changes: Partial<StoredDrawing>): void {
    // An id that isn't in the list schedules no save.
    if (drawings.value.some((drawing) => drawing.id === id)) change(() => assign(id, changes))
  }

  function removeDrawing(id: string): void {
    // `filter` leaves the old list intact, so a caller may remove drawings while looping over it.
    change(() => (drawings.value = drawings.value.filter((drawing) => drawing.id !== id)))
  }

  function clearAllDrawings(): void {
    change(() => (drawings.value = []))
  }

  function setDrawingVisibility(id: string, visible: boolean): void {
    updateDrawing(id, { visible })
  }

  /** Not saved: a drawing is never selected when its chart opens. */
  function setDrawingSelection(id: string, selected: boolean): void {
    assign(id, { selected })
  }

  function assign(id: string, changes: Partial<StoredDrawing>): void {
    drawings.value = drawings.value.map((drawing) =>
      drawing.id === id ? { ...drawing, ...changes } : drawing,
    )
  }

  function addIndicator(config: IndicatorConfig): void {
    change(() => (indicators.value = [...indicators.value, config]))
  }

  function removeIndicator(id: string): void {
    change(() => (indicators.value = indicators.value.filter((config) => config.id !== id)))
  }

  function clearChartLayout(): void {
    // Without an owner nothing is flushed, and the next hydration loads even the same chart again.
    hydratedFor = null
    drawings.value = []
    indicators.value = []
  }

  return {
    drawings: computed(() => drawings.value),
    indicators: computed(() => indicators.value),
    activeIndicatorConfigs: computed(() => indicators.value),
    isDrawing: computed(() => drawings.value.some(({ selected }) => selected)),
    hydrateChartLayout,
    persistChartLayoutNow,
    addDrawing,
    updateDrawing,
    removeDrawing,
    clearAllDrawings,
    setDrawingVisibility,
    setDrawingSelection,
    addIndicator,
    removeIndicator,
    clearChartLayout,
  }
}
