/*
 * Mounts the crosshair on a fake chart surface in New York time and checks how one and the same
 * moment reads for an hourly and for a daily candle. The chart arrives only after mounting, so the
 * component has to subscribe late.
 */
import { mount } from '@vue/test-utils'
import { nextTick, shallowRef } from 'vue'
import { afterEach, expect, it, vi } from 'vitest'
import type { Chart, PointerMove } from '../../utils/chartKit'
import ChartCrosshair from './ChartCrosshair.vue'

const surface = {
  chart: shallowRef<Chart | null>(null),
  mainSeries: shallowRef(null),
  candleSeries: shallowRef({ instrument: 'EUR_USD', timeframe: 'H1' }),
}
vi.mock('../../composables/useChartSurface', () => ({ useChartSurface: () => surface }))

afterEach(() => vi.unstubAllEnvs())

it.each([
  ['an hourly candle by the clock', 'H1', /13.*19:00:00/],
  ['a daily candle by its date', 'D1', /14\/2026$/],
])('tells the time of %s', async (_, timeframe, text) => {
  vi.stubEnv('TZ', 'America/New_York')
  surface.chart.value = null
  surface.candleSeries.value = { instrument: 'EUR_USD', timeframe }
  const crosshair = mount(ChartCrosshair)
  let move = (_: PointerMove) => {}
  const subscribeCrosshairMove = (listener: typeof move) => (move = listener)
  surface.chart.value = { subscribeCrosshairMove } as unknown as Chart
  await nextTick()
  // Midnight UTC on 14 January is 19:00 on the 13th in New York, yet a daily candle must still
  // read as the 14th.
  const time = Date.UTC(2026, 0, 14) / 1000
  move({ time, point: { x: 1, y: 1 }, seriesData: new Map() } as unknown as PointerMove)
  await nextTick()
  expect(crosshair.text()).toMatch(text)
})
