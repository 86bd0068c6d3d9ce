import { createEventHook } from '@vueuse/core'
import { watch, type Ref } from 'vue'
import type { CandleSeries } from '@/features/market-data/stores/marketStore'
import { CHART_FUTURE_BARS, priceFormatOf } from '../constants/chartLook'
import { changedCandles } from '../utils/changedCandles'
import {
  setBars,
  showNewestBar,
  updateBar,
  type Chart,
  type ChartType,
  type MainSeries,
} from '../utils/chartKit'
import { toBar } from '../utils/chartUtils'

export interface CandlePlotOptions {
  chart: Readonly<Ref<Chart | null>>
  mainSeries: Readonly<Ref<MainSeries | null>>
  chartType: Readonly<Ref<ChartType>>
  /** The candles to draw. */
  candleSeries: Readonly<Ref<CandleSeries>>
}

/**
 * Keeps the main series showing the candles as they are now. What else is drawn from candles
 * listens to the same two events, and so changes in the same task as they do.
 */
export function useCandlePlot({ chart, mainSeries, chartType, candleSeries }: CandlePlotOptions) {
  const replaced = createEventHook<CandleSeries>()
  const lastMoved = createEventHook<CandleSeries>()
  let drawn: { on: MainSeries; of: CandleSeries; candles: CandleSeries['candles'] } | null = null

  function draw(): void {
    const on = mainSeries.value
    const of = candleSeries.value
    const { candles } = of
    const former = drawn?.on === on && drawn?.of === of ? drawn.candles : []
    drawn = on && { on, of, candles }
    if (!on) return

    const isFirstSight = former.length === 0
    if (isFirstSight) holdLeftEdge()
    const changed = changedCandles(former, candles)
    if (changed) for (const bar of toBars(changed)) updateBar(on, bar)
    else setBars(on, toBars(candles))
    // In the same task, so that no frame mixes two series.
    void (changed?.length === 1 ? lastMoved : replaced).trigger(of)
    if (isFirstSight) showWhole(on, of)
  }

  function toBars(candles: CandleSeries['candles']) {
    return candles.map((candle) => toBar(candle, chartType.value)).filter((bar) => bar !== null)
  }

  function showWhole(on: MainSeries, { instrument }: CandleSeries): void {
    on.applyOptions(priceFormatOf(instrument))
    // A scale that the user has stretched for one pair would hide another.
    on.priceScale().applyOptions({ autoScale: true })
    if (chart.value) showNewestBar(chart.value, CHART_FUTURE_BARS)
  }

  /** The view ends at the oldest candle, unless older ones are on their way. */
  function holdLeftEdge(): void {
    chart.value?.timeScale().applyOptions({ fixLeftEdge: !candleSeries.value.isLoading })
  }

  watch(() => {
    const { candles, lastCandle } = candleSeries.value
    return [mainSeries.value, candles, lastCandle] as const
  }, draw)

  watch(() => candleSeries.value.isLoading, holdLeftEdge)

  return {
    /** Another series, more of its history or another kind of bars: draw everything. */
    onReplaced: replaced.on,
    /** Only the last candle has changed. */
    onLastMoved: lastMoved.on,
  }
}
