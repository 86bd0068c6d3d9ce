/*
 * Tests which candles useChartSeries puts on show while the market store's selection changes. A
 * small component without output hosts the composable and hands its results to the tests through
 * module variables. The market service is mocked and waits for a promise that each test can
 * replace, which keeps a load pending for as long as needed. Fake timers then decide how much time
 * passes before the chart switches.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { defineComponent, type Ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { marketService } from '@/core/services/api/market'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useMarketStore, type CandleSeries } from '@/features/market-data/stores/marketStore'
import { useChartSeries } from './useChartSeries'

let shown: Readonly<Ref<CandleSeries>>
let showCandles: (series: CandleSeries | null) => void
/**
 * Read with each request, so that a test can load normally first and hold back only what it asks
 * for later.
 */
let answer: Promise<void>

const Chart = defineComponent({
  props: {
    instrument: { type: String, required: true },
    timeframe: { type: String, default: 'M5' },
    candleCount: { type: Number, default: 300 },
    isReadOnly: Boolean,
  },
  // Runs within a component, since the composable takes reactive props and gives up its price
  // updates on unmount.
  setup(props) {
    ;({ candleSeries: shown, showCandles } = useChartSeries(props))
    return () => null
  },
})

beforeEach(() => {
  vi.useFakeTimers()
  sessionStorage.clear()
  // Comes before the stores are used, so that each test gets fresh ones with the default
  // selection.
  setActivePinia(createPinia())
  const auth = useAuthStore()
  auth.accessToken = 'token'
  auth.user = { id: 1, email: '', first_name: '', last_name: '' }
  answer = Promise.resolve()
  vi.spyOn(marketService, 'getCandles').mockImplementation(async () => {
    await answer
    return [{ time: new Date().toISOString(), open: 1, high: 1, low: 1, close: 1 }]
  })
  const market = useMarketStore()
  // Stubbed, so that no price updates start and the calls can be counted.
  vi.spyOn(market, 'acquirePriceUpdates').mockReturnValue()
  vi.spyOn(market, 'releasePriceUpdates').mockReturnValue()
})
afterEach(() => {
  vi.useRealTimers()
})

const shownKey = () => `${shown.value.instrument} ${shown.value.timeframe}`

it('brings the selection in line with what its page asks for, and never back', async () => {
  const market = useMarketStore()
  const chart = mount(Chart, { props: { instrument: 'GBP_USD' } })
  // Checked before anything is awaited: the selection follows the props during mounting.
  expect([market.selectedPair, market.selectedTimeframe]).toEqual(['GBP_USD', 'M5'])
  await flushPromises()

  // The user chooses a pair on the chart, which this page doesn't follow.
  void market.selectPair('USD_JPY')
  // Only the timeframe of the page changes, so only that is carried over. The pair that the user
  // chose stays.
  await chart.setProps({ timeframe: 'H1' })
  await flushPromises()
  expect(shownKey()).toBe('USD_JPY H1')

  chart.unmount()
  // Once for the life of the chart, in spite of two changes of its series.
  expect(market.acquirePriceUpdates).toHaveBeenCalledOnce()
  expect(market.releasePriceUpdates).toHaveBeenCalledOnce()
})

it('leaves the selection alone where it only illustrates', () => {
  mount(Chart, { props: { instrument: 'GBP_USD', timeframe: 'D1', isReadOnly: true } })
  expect(shownKey()).toBe('GBP_USD D1')
  // The store keeps its default pair although the chart shows another.
  expect(useMarketStore().selectedPair).toBe('EUR_USD')
})

it('shows the former timeframe until the next candles come, but not for long', async () => {
  const market = useMarketStore()
  mount(Chart, { props: { instrument: 'EUR_USD' } })
  await flushPromises()

  // Never resolves, so the candles for H1 stay out for the rest of the test.
  answer = new Promise(() => {})
  void market.selectTimeframe('H1')
  await vi.advanceTimersByTimeAsync(200)
  expect(shownKey()).toBe('EUR_USD M5')
  await vi.advanceTimersByTimeAsync(100)
  // The former candles are still on show after 200 ms and gone after 300 ms, even though nothing
  // has been loaded.
  expect(shownKey()).toBe('EUR_USD H1')
})

it('shows no candles under the name of another pair', async () => {
  mount(Chart, { props: { instrument: 'EUR_USD' } })
  await flushPromises()
  answer = new Promise(() => {})
  void useMarketStore().selectPair('GBP_USD')
  // Lets pending promises run without any time passing: for another pair there is no grace period
  // as there is for a timeframe.
  await vi.advanceTimersByTimeAsync(0)
  expect(shownKey()).toBe('GBP_USD M5')
})

it('shows the candles of a layer only under their own pair and timeframe', async () => {
  const market = useMarketStore()
  mount(Chart, { props: { instrument: 'EUR_USD' } })
  await flushPromises()
  // A copy with the same pair and timeframe but another identity, which toBe can tell from the
  // store's own series.
  const replay: CandleSeries = { ...market.series, candles: [] }
  showCandles(replay)
  expect(shown.value).toBe(replay)
  await market.selectPair('GBP_USD')
  // The layer was not taken away, but it belongs to EUR_USD and must not cover the candles of
  // GBP_USD.
  expect(shown.value).toBe(market.series)
  await market.selectPair('EUR_USD')
  // Back under its own pair, the layer has to be withdrawn explicitly before the market's candles
  // show.
  showCandles(null)
  expect(shown.value).toBe(market.series)
})
