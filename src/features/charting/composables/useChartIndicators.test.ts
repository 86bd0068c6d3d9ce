/*
 * Tests which calls useChartIndicators makes on the charting kit when candles, settings or the
 * chart change. The fake chart writes each call that matters into one list, and callsAfter returns
 * what a single change added to it. The tests play the part of the chart surface: they set the
 * refs themselves and then call the listeners that the composable registered. The market store is
 * a plain reactive object, so that the selected series and the one on show can differ.
 */
import { effectScope, nextTick, shallowReactive, shallowRef } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { CandleData } from '@/core/types/candles'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import type { CandleSeries } from '@/features/market-data/stores/marketStore'
import type { Chart } from '../utils/chartKit'
import { useChartIndicators } from './useChartIndicators'

/**
 * Times are multiples of 60, so that the fake chart can turn a time back into the index of its
 * candle.
 */
const candleAt = (i: number, close = 1 + (i % 7) / 1000) => ({
  time: 60 * i,
  open: close,
  high: close,
  low: close,
  close,
  volume: 1,
})

const createCandleSeries = (instrument: string, count = 50): CandleSeries => ({
  instrument,
  timeframe: 'M1',
  candles: Array.from({ length: count }, (_, i) => candleAt(i)),
  lastCandle: null,
  isLoading: false,
  error: null,
})

const ema: IndicatorConfig = { id: 'ema_10', name: 'EMA (10)', params: [10] }
const rsi: IndicatorConfig = { id: 'rsi_14', name: 'RSI', params: [14] }

/**
 * Shallow, so that the series stays the same plain object that the tests put in.
 */
const market = shallowReactive({ series: createCandleSeries('EUR_USD') })
vi.mock('@/features/market-data/stores/marketStore', () => ({ useMarketStore: () => market }))

/** What reached the kit. Series are named by the scale that they are measured on. */
const calls: string[] = []

const createChart = () => {
  // An EMA lies on the price scale and is logged as "right", while an RSI has a scale of its own,
  // "rsi".
  const addSeries = (_kind: unknown, { priceScaleId: name }: { priceScaleId: string }) => {
    calls.push(`add ${name}`)
    return {
      name,
      setData: (data: unknown[]) => calls.push(`set ${name} ${data.length}`),
      update: ({ time }: { time: number }) => calls.push(`update ${name} ${time / 60}`),
      applyOptions: ({ color }: { color: string }) => calls.push(`color ${name} ${color}`),
      createPriceLine: () => ({ applyOptions: () => {} }),
    }
  }
  return {
    applyOptions: () => {},
    subscribeCrosshairMove: () => {},
    priceScale: () => ({ applyOptions: () => {} }),
    addSeries,
    removeSeries: ({ name }: { name: string }) => calls.push(`remove ${name}`),
  } as unknown as Chart
}

const chart = shallowRef<Chart | null>(null)
const candleSeries = shallowRef(market.series)
const configs = shallowRef<IndicatorConfig[]>([])
/**
 * Both are set again when the composable registers its listeners in beforeEach. Until then they do
 * nothing.
 */
let replaced = () => {}
let endChanged = (_count: number) => {}
let scope = effectScope()

async function callsAfter(change: () => void): Promise<string[]> {
  // Emptied at the start only, so a test can still look through the calls of the last change
  // afterwards.
  calls.length = 0
  change()
  // The watcher of the configurations runs with the next flush, not within the change itself.
  await nextTick()
  return [...calls]
}

beforeEach(async () => {
  scope = effectScope()
  chart.value = createChart()
  market.series = candleSeries.value = createCandleSeries('EUR_USD')
  configs.value = [ema]
  scope.run(() =>
    useChartIndicators({
      chart,
      mainSeries: shallowRef(null),
      candleSeries,
      configs,
      paneSize: shallowRef({ width: 800, height: 400 }),
      onReplaced: (listener) => (replaced = listener),
      onEndChanged: (listener) => (endChanged = listener),
    }),
  )
  // Nothing is drawn until the surface reports its candles. 50 candles less the period of 10 give
  // 40 values, and the newest candle, index 49, is then updated separately.
  expect(await callsAfter(replaced)).toEqual(['add right', 'set right 40', 'update right 49'])
})
afterEach(() => scope.stop())

it('touches only what a change is about', async () => {
  // Two changed candles at the end of 50 are the indices 48 and 49. No other value is sent again.
  expect(await callsAfter(() => endChanged(2))).toEqual(['update right 48', 'update right 49'])

  const addRsi = () => (configs.value = [ema, rsi])
  // The RSI gets 50 - 14 = 36 values. The EMA is not set again, only its end is refreshed.
  expect(await callsAfter(addRsi)).toEqual([
    'add rsi',
    'set rsi 36',
    'update right 49',
    'update rsi 49',
  ])

  // A new object in a new order, with the same id and parameters: neither may cause a series to be
  // rebuilt.
  const red = { ...ema, settings: { color: '#ff0000' } }
  const recolor = () => (configs.value = [rsi, red])
  expect(await callsAfter(recolor)).toContain('color right #ff0000')
  expect(calls.filter((call) => /add|set|remove/.test(call))).toEqual([])
})

it('changes to the layout of another pair together with the candles', async () => {
  // The store already has the new pair, but the old candles are still on show. Drawing now would
  // put the RSI of one pair over the prices of another.
  const select = () => {
    market.series = createCandleSeries('USD_JPY', 0)
    configs.value = [rsi]
  }
  expect(await callsAfter(select)).toEqual([])

  const follow = () => {
    candleSeries.value = market.series
    replaced()
  }
  // No update follows, since an empty series has no newest candle.
  expect(await callsAfter(follow)).toEqual(['remove right', 'add rsi', 'set rsi 0'])
})

it('draws everything again on a new chart', async () => {
  const rebuild = () => {
    chart.value = createChart()
    replaced()
  }
  // The new chart has no series yet, so the EMA is added although its configuration and candles
  // are the same. Nothing is removed from the former chart.
  expect(await callsAfter(rebuild)).toEqual(['add right', 'set right 40', 'update right 49'])
})

it('draws over the candles on show, which a replay ends earlier than the market', async () => {
  const candles = createCandleSeries('EUR_USD', 20).candles as CandleData[]
  const replay = () => {
    candleSeries.value = { ...market.series, candles }
    replaced()
  }
  // 20 candles less 10 give 10 values. The series itself is kept, so there is no "add".
  expect(await callsAfter(replay)).toEqual(['set right 10', 'update right 19'])

  const playNext = () => {
    // Grows the array in place, as opposed to replacing the series, so only the end is reported.
    candles.push(candleAt(20))
    endChanged(1)
  }
  expect(await callsAfter(playNext)).toEqual(['update right 20'])
  const putOnAgain = () => (configs.value = [])
  await callsAfter(putOnAgain)
  // Taken off and put on again, the EMA covers the pushed candle too: 21 - 10 = 11 values, not the
  // 10 from before.
  expect(await callsAfter(() => (configs.value = [ema]))).toContain('set right 11')
})
