/*
 * Feeds candle series to the plot and records what reaches a fake chart kit, to prove that small
 * changes update single bars and only larger ones redraw everything. Each test hands over a main
 * series first, which causes the first full drawing, and then changes the candles. The two events
 * of the plot go into the same record, so their order counts too.
 */
import { effectScope, nextTick, shallowReactive, shallowRef } from 'vue'
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { CandleData } from '@/core/types/candles'
import type { Chart, MainSeries } from '../utils/chartKit'
import { useCandlePlot } from './useCandlePlot'

const candle = (time: number, close = 1): CandleData => ({
  time,
  open: 1,
  high: 2,
  low: 0,
  close,
  volume: 0,
})

const createSeries = (instrument: string, candles: CandleData[]) =>
  shallowReactive({
    instrument,
    timeframe: 'M5' as const,
    candles,
    lastCandle: candles.at(-1) ?? null,
    isLoading: false,
    error: null,
  })

/** What reached the kit, one word each. */
const calls: string[] = []

const createMainSeries = () =>
  ({
    setData: (bars: object[]) => calls.push(`set ${bars.length}`),
    update: (bar: { time: number }) => calls.push(`update ${bar.time}`),
    seriesType: () => 'Candlestick',
    // The fake has no applyOptions and no setAutoScale, so its price step and automatic scale must
    // already be what the plot wants.
    options: () => ({ priceFormat: { minMove: 10 ** -5 } }),
    priceScale: () => ({ options: () => ({ autoScale: true }) }),
  }) as unknown as MainSeries

const timeScale = {
  width: () => 1000,
  // 216 pixels at 6 per bar make 36 bars, the position expected below.
  options: () => ({ barSpacing: 6, rightOffsetPixels: 216 }),
  applyOptions: () => {},
  scrollToPosition: (offset: number) => calls.push(`position ${offset}`),
}

const mainSeries = shallowRef<MainSeries | null>(null)
const candleSeries = shallowRef(createSeries('EUR_USD', []))
let scope = effectScope()

async function callsAfter(change: () => void): Promise<string[]> {
  // Emptied in place, because the fakes write to this very array; the result is a copy, so the
  // next call cannot alter it.
  calls.length = 0
  change()
  // The plot draws from a watcher, which runs only after the change, before the next tick.
  await nextTick()
  return [...calls]
}

beforeEach(() => {
  // A fresh scope for each test, so that stopping it ends the watchers of that plot.
  scope = effectScope()
  mainSeries.value = null
  candleSeries.value = createSeries('EUR_USD', [candle(1), candle(2)])
  scope.run(() => {
    const plot = useCandlePlot({
      chart: shallowRef({ timeScale: () => timeScale } as unknown as Chart),
      mainSeries,
      candleSeries,
      isReplay: shallowRef(false),
    })
    plot.onReplaced(() => calls.push('replaced'))
    plot.onEndChanged((count) => calls.push(`end ${count}`))
  })
})
afterEach(() => scope.stop())

it('draws all once, and then only what changes', async () => {
  const series = candleSeries.value
  expect(await callsAfter(() => (mainSeries.value = createMainSeries()))).toEqual([
    'set 2',
    'replaced',
    'position 36',
  ])

  const tick = () => {
    // Writing into the array goes unnoticed, as the series is reactive only at its top level; the
    // new lastCandle is what starts the drawing.
    series.candles[1] = candle(2, 1.5)
    series.lastCandle = series.candles[1]
  }
  expect(await callsAfter(tick)).toEqual(['update 2', 'end 1'])

  const nextPeriod = () => {
    // Candle 2 closes at 1.6 instead of the 1.5 drawn before, so it is updated together with the
    // new candle 3.
    series.candles = [candle(1), candle(2, 1.6), candle(3)]
    series.lastCandle = candle(3)
  }
  expect(await callsAfter(nextPeriod)).toEqual(['update 2', 'update 3', 'end 2'])

  const nextOfReplay = () => {
    // The array stays the same one that was drawn, so its former end can be told only from the
    // last candle remembered.
    series.candles.push(candle(4))
    series.lastCandle = candle(4)
  }
  expect(await callsAfter(nextOfReplay)).toEqual(['update 4', 'end 1'])

  // A bar in front cannot be added by an update, so all five are set again, but the position is
  // left alone.
  const olderCandles = () => (series.candles = [candle(0), ...series.candles])
  expect(await callsAfter(olderCandles)).toEqual(['set 5', 'replaced'])
})

it('replaces every bar when another pair has candles of the same times', async () => {
  await callsAfter(() => (mainSeries.value = createMainSeries()))
  // Equal times would pass for an unchanged chart if the series itself were not compared.
  const otherPair = () => (candleSeries.value = createSeries('GBP_USD', [candle(1), candle(2)]))
  expect(await callsAfter(otherPair)).toEqual(['set 2', 'replaced', 'position 36'])
})

it('leaves the user where he is when the candles become bars of another kind', async () => {
  await callsAfter(() => (mainSeries.value = createMainSeries()))
  const otherBars = () => (mainSeries.value = createMainSeries())
  expect(await callsAfter(otherBars)).toEqual(['set 2', 'replaced'])
})
