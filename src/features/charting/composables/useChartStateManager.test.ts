import { beforeEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { useChartStateManager } from './useChartStateManager'

/**
 * Hoisted with the mock below, whose factory runs before ordinary constants of this module exist.
 */
const market = vi.hoisted(() => ({ activeIndicatorConfigs: [{}, {}], candles: [] }))
vi.mock('@/features/market-data/stores/marketStore', () => ({ useMarketStore: () => market }))

const warnings = () => vi.mocked(console.warn).mock.calls.map(([line]) => String(line))

beforeEach(() => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

it('names the first thing that a chart lacks', async () => {
  const chart = ref<object | null>(null)
  const series = ref<object | null>(null)
  const state = useChartStateManager(chart, series, ref(null))
  // Each fault is paired with the step that ends it. The order matters: with several things
  // lacking, the expected warning names the earliest.
  const steps: [string, () => unknown][] = [
    ['Chart instance not available', () => (chart.value = {})],
    ['Main series not available', () => (series.value = {})],
    ['Chart not ready', () => state.setChartReady(true)],
    ['Chart not initialized', () => state.setInitialized(true)],
    ['Chart instance not valid', () => state.setValidInstance(true)],
  ]
  for (const [fault, mend] of steps) {
    expect(state.validateChartState()).toBe(false)
    expect(warnings().at(-1)).toContain(`[ChartStateManager] ${fault}`)
    mend()
  }
  expect(state.validateChartState()).toBe(true)

  // A reported error makes a complete chart invalid until it is initialized again.
  state.handleChartError(new Error('lost'))
  expect(state.validateChartState()).toBe(false)
  await state.initializeChart()
  expect(state.validateChartState()).toBe(true)
})

it('accepts a chart that lacks an indicator, with a warning', async () => {
  // One drawn against two configured warns yet passes; adding the second to the same map makes it
  // 2 to 2.
  const drawn = new Map([['sma_20', {}]])
  const state = useChartStateManager(ref({}), ref({}), ref(drawn))
  await state.initializeChart()
  expect(state.validateChartState()).toBe(true)
  expect(warnings()).toEqual([expect.stringContaining('Indicator count mismatch (non-critical)')])

  drawn.set('rsi_14', {})
  vi.mocked(console.warn).mockClear()
  expect(state.validateChartState()).toBe(true)
  expect(warnings()).toEqual([])
})
