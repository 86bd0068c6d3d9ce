/*
 * Tests the two ways back from a failure: building the chart again and loading its candles again.
 * Fake timers let the waits pass at once, and the mocks for build and load count the attempts. The
 * composable runs in an effect scope without a component, so that stopping the scope stands for
 * the chart going away.
 */
import { createPinia, setActivePinia } from 'pinia'
import { effectScope, nextTick, shallowReactive, shallowRef } from 'vue'
import { expect, it, vi } from 'vitest'
import { useMarketStore, type CandleSeries } from '@/features/market-data/stores/marketStore'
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
  // Both listen on the same window and share one build mock, so a chart that reacted to the errors
  // of the other would raise the count.
  const [chart] = scope.run(() => [createRecovery(), createRecovery()])!

  chart.buildChart()
  expect(chart.coverText.value).toBe('Failed to initialize chart')
  vi.advanceTimersByTime(60_000)
  // The first attempt and three retries, 2 seconds apart. The fourth error carries the count 3 and
  // starts no timer.
  expect(build).toHaveBeenCalledTimes(4)

  build.mockImplementation(() => {
    mainSeries.value = {} as MainSeries
    return undefined as never
  })
  chart.retryConnection()
  // The automatic retries are used up, yet the button still leads to another attempt.
  expect(build).toHaveBeenCalledTimes(5)
  expect(chart.errors.hasErrors.value).toBe(false)
  expect(load).toHaveBeenLastCalledWith({ pastCache: true })
  scope.stop()
  vi.useRealTimers()
})

it('loads candles again that could not be read, until they are there or the chart has gone', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  const state = shallowReactive({ candles: [], isLoading: false, error: null as string | null })
  const candleSeries = shallowRef(state as unknown as CandleSeries)
  const load = vi.fn(() => Promise.resolve())
  const scope = effectScope()
  const mainSeries = shallowRef({} as MainSeries)
  scope.run(() => useChartRecovery({ mainSeries, candleSeries, build: vi.fn(), load }))
  const fail = async () => {
    state.isLoading = true
    // The error text is the same each time, so a repeated failure shows only in isLoading. Without
    // this tick both changes would fall into one flush and go unnoticed.
    await nextTick()
    Object.assign(state, { isLoading: false, error: 'Gateway is down' })
    await nextTick()
  }

  await fail()
  vi.advanceTimersByTime(5000)
  expect(load).toHaveBeenCalledTimes(1)
  await fail()
  // The second wait is longer than the first, 10 seconds after 5, as the failures followed each
  // other without a success.
  vi.advanceTimersByTime(10_000)
  expect(load).toHaveBeenCalledTimes(2)
  await fail()
  // The candles are there after all, which must cancel the retry that the third failure started.
  state.error = null
  await nextTick()
  vi.advanceTimersByTime(60_000)
  await fail()
  // Stopped while a retry is pending; the count has to stay at 2.
  scope.stop()
  vi.advanceTimersByTime(60_000)
  expect(load).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
