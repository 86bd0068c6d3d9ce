import { createPinia, setActivePinia } from 'pinia'
import { effectScope, shallowRef } from 'vue'
import { expect, it, vi } from 'vitest'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import type { MainSeries } from '../utils/chartKit'
import { useChartRecovery } from './useChartRecovery'

it('builds a failed chart again, by itself a few times and then by the button', () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockReturnValue()
  setActivePinia(createPinia())
  const mainSeries = shallowRef<MainSeries | null>(null)
  const candleSeries = shallowRef(useMarketStore().seriesOf('EUR_USD', 'H1'))
  const load = vi.fn(() => Promise.resolve())
  const build = vi.fn(() => {
    throw new Error('No canvas')
  })
  const scope = effectScope()
  const createRecovery = () => useChartRecovery({ mainSeries, candleSeries, build, load })
  const [chart] = scope.run(() => [createRecovery(), createRecovery()])!

  chart.buildChart()
  expect(chart.coverText.value).toBe('Failed to initialize chart')
  vi.advanceTimersByTime(60_000)
  expect(build).toHaveBeenCalledTimes(4)

  build.mockImplementation(() => {
    mainSeries.value = {} as MainSeries
    return undefined as never
  })
  chart.retryConnection()
  expect(build).toHaveBeenCalledTimes(5)
  expect(chart.errors.hasErrors.value).toBe(false)
  expect(load).toHaveBeenLastCalledWith({ pastCache: true })
  scope.stop()
  vi.useRealTimers()
})
