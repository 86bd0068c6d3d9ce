import { mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import type { Chart, PointerMove } from '../../utils/chartKit'
import ChartCrosshair from './ChartCrosshair.vue'

afterEach(() => vi.unstubAllEnvs())

it.each([
  ['an hourly candle by the clock', false, /13.*19:00:00/],
  ['a daily candle by its date', true, /14\/2026$/],
])('tells the time of %s', async (_, isDaily, text) => {
  vi.stubEnv('TZ', 'America/New_York')
  const props = { chart: null as Chart | null, mainSeries: null, pricePrecision: 5, isDaily }
  const crosshair = mount(ChartCrosshair, { props })
  let move = (_: PointerMove) => {}
  const subscribeCrosshairMove = (listener: typeof move) => (move = listener)
  await crosshair.setProps({ chart: { subscribeCrosshairMove } as unknown as Chart })
  const time = Date.UTC(2026, 0, 14) / 1000
  move({ time, point: { x: 1, y: 1 }, seriesData: new Map() } as unknown as PointerMove)
  await crosshair.vm.$nextTick()
  expect(crosshair.text()).toMatch(text)
})
