/*
 * Drives the drawing tools with pointer events on the window and reads back what is shown and what
 * the market store holds. The chart surface is faked so that pixels equal times and prices, which
 * lets most expected points be read straight from the pointer's coordinates. Each test gets a new
 * store and its own effect scope, which is stopped afterwards so that its effects end with it.
 */
import { createPinia, setActivePinia } from 'pinia'
import { effectScope, shallowRef, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { marketService } from '@/core/services/api/market'
import { useAuthStore } from '@/features/auth/stores/authStore'
import type { ChartSurface } from '@/features/charting/composables/useChartSurface'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import { useDrawingTools } from './useDrawingTools'

/**
 * One candle is enough for a tool to become active, and the presses lie to the right of it.
 */
const candle = { time: 100, open: 1, high: 1, low: 1, close: 1, volume: 1 }

let scope: EffectScope
let tools: ReturnType<typeof useDrawingTools>
let market: ReturnType<typeof useMarketStore>

beforeEach(() => {
  setActivePinia(createPinia())
  const auth = useAuthStore()
  auth.accessToken = 'token'
  auth.user = { id: 1, email: '', first_name: '', last_name: '' }
  vi.spyOn(marketService, 'getCandles').mockResolvedValue([])
  market = useMarketStore()
  // A pixel is a second and a price, and the newest candle stands at 100.
  const surface = {
    candleSeries: shallowRef({ ...market.series, candles: [candle] }),
    chartToPixel: (x: number, y: number) => ({ x, y }),
    pixelToChart: (time: number, price: number) => ({ time, price }),
  } as unknown as ChartSurface
  const pane = document.createElement('div')
  // With the pane at the window's corner, client and pane coordinates are the same.
  pane.getBoundingClientRect = () => new DOMRect(0, 0, 1000, 1000)
  scope = effectScope()
  tools = scope.run(() => useDrawingTools(surface, shallowRef(pane)))!
})
afterEach(() => {
  scope.stop()
  market.clearAllDrawings()
})

function pointer(type: string, x: number, y: number, details?: PointerEventInit): PointerEvent {
  const place = { clientX: x, clientY: y, pointerId: 1, isPrimary: true }
  const event = new PointerEvent(type, { ...place, ...details })
  // Moves and releases take effect through the window; the returned event serves the calls that
  // need the press itself.
  window.dispatchEvent(event)
  return event
}

const press = (x: number, y: number, details?: PointerEventInit) =>
  tools.handleChartClick(pointer('pointerdown', x, y, details))

/** The drawings on show, each from its first point to its second. */
const shown = () =>
  tools.combinedDrawings.value.map(
    ({ start, end }) => `${start.time},${start.price} to ${end.time},${end.price}`,
  )

it('leaves nothing of a cancelled touch, and goes on with the tool', () => {
  tools.setActiveTool('trendline')
  press(200, 5)
  pointer('pointermove', 300, 7)
  expect(shown()).toEqual(['200,5 to 300,7'])
  pointer('pointercancel', 0, 0)
  expect(shown()).toEqual([])

  // The tool is not set again: the cancel took the drawing and left the tool.
  press(200, 5)
  pointer('pointerup', 400, 8)
  expect(shown()).toEqual(['200,5 to 400,8'])
  expect(market.drawings).toHaveLength(1)
  expect(tools.activeTool.value).toBeNull()
})

it('listens to one finger and one button', () => {
  tools.setActiveTool('rectangle')
  press(200, 5, { button: 2 })
  expect(shown()).toEqual([])
  press(200, 5)
  // A second finger neither ends the drawing nor moves its end.
  press(900, 9, { pointerId: 2, isPrimary: false })
  pointer('pointermove', 900, 9, { pointerId: 2 })
  pointer('pointerup', 900, 9, { pointerId: 2 })
  pointer('pointerup', 300, 7)
  expect(shown()).toEqual(['200,5 to 300,7'])
})

it('moves a drawing with the pointer and stores it once, and nothing by a click', () => {
  tools.setActiveTool('support')
  press(200, 5)
  const grab = () => tools.startDrag(market.drawings[0]!, 'body', pointer('pointerdown', 600, 5))
  grab()
  // A move of 1 and 1 is about 1.4 pixels, below the 3 that make a drag.
  pointer('pointerup', 601, 6)
  expect(shown()).toEqual(['200,5 to 200,5'])
  grab()
  pointer('pointermove', 610, 15)
  pointer('pointermove', 620, 25)
  // The price follows the pointer from 5 to 25; a level keeps its time, so the 20 pixels sideways
  // have no effect.
  expect(shown()).toEqual(['200,25 to 200,25'])
  // The store changes on release, not on the way.
  expect(market.drawings[0]!.start.price).toBe(5)
  pointer('pointerup', 620, 25)
  expect(market.drawings[0]!.start.price).toBe(25)

  grab()
  // The pointer counts as held at the pane's edge, 0, which is 5 less than where it was pressed,
  // so 25 becomes 20.
  pointer('pointerup', 620, -300)
  expect(market.drawings[0]!.start.price, 'held at 5, let go above the pane').toBe(20)
})

it('forgets what was begun once another pair is selected', () => {
  tools.setActiveTool('fibonacci')
  press(200, 5)
  // Not awaited: the tool is already gone when the call returns.
  void market.selectPair('USD_JPY')
  expect(tools.activeTool.value).toBeNull()
  press(300, 150)
  expect(market.drawings).toEqual([])
})
