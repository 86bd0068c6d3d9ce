/*
 * Turns the chart's crosshair events into one record, from which the returned values are derived.
 * The record is replaced as a whole, so place, time and price belong to the same event.
 */
import { computed, shallowRef, watch, type Ref } from 'vue'
import type { Chart, MainSeries, PointerMove } from '../utils/chartKit'

interface HoveredBar {
  x: number
  y: number
  /** UTC seconds. */
  time: number
  price: number | null
  ohlc: { open: number; high: number; low: number; close: number } | null
}

/** What the crosshair points at: a bar of the main series, or nothing. */
export function useCrosshairInfo(
  chart: Readonly<Ref<Chart | null>>,
  mainSeries: Readonly<Ref<MainSeries | null>>,
) {
  const hovered = shallowRef<HoveredBar | null>(null)

  function handleMove({ time, point, seriesData }: PointerMove): void {
    // Without a numeric time or a point inside the plot there is no bar to describe, so the former
    // one must go.
    if (typeof time !== 'number' || !point || point.x < 0 || point.y < 0) {
      hovered.value = null
      return
    }
    const bar = mainSeries.value && seriesData.get(mainSeries.value)
    const ohlc = bar && 'close' in bar ? bar : null
    const linePrice = bar && 'value' in bar ? bar.value : null
    // A bar with a close of 105 gives the price 105 and its ohlc; a line point of 105 gives the
    // same price with ohlc null.
    hovered.value = { x: point.x, y: point.y, time, price: ohlc?.close ?? linePrice, ohlc }
  }

  // A chart that is removed takes its listeners along.
  watch(chart, (next) => {
    hovered.value = null
    next?.subscribeCrosshairMove(handleMove)
  })

  return {
    crosshairVisible: computed(() => hovered.value !== null),
    crosshairX: computed(() => hovered.value?.x ?? 0),
    crosshairY: computed(() => hovered.value?.y ?? 0),
    crosshairTime: computed(() => hovered.value?.time ?? null),
    crosshairPrice: computed(() => hovered.value?.price ?? null),
    crosshairOhlc: computed(() => hovered.value?.ohlc ?? null),
  }
}
