import { createEventHook } from '@vueuse/core'
import { watch, type Ref } from 'vue'
import type { CandleData } from '@/core/types/candles'
import type { CandleSeries } from '@/features/market-data/stores/marketStore'
import { priceFormatOf, zoomForNextChart } from '../constants/chartLook'
import { changedCandles } from '../utils/changedCandles'
import {
  setCandles,
  showNewestBar,
  updateCandle,
  type Chart,
  type MainSeries,
} from '../utils/chartKit'
import { isSameChart } from '../utils/isSameChart'
import { useRememberedView } from './useRememberedView'

export interface CandlePlotOptions {
  chart: Readonly<Ref<Chart | null>>
  mainSeries: Readonly<Ref<MainSeries | null>>
  /** The candles to draw. */
  candleSeries: Readonly<Ref<CandleSeries>>
  /** They stand there for a while, instead of those that come back after them. */
  isReplay: Readonly<Ref<boolean>>
}

interface Drawn {
  on: MainSeries
  of: CandleSeries
  candles: CandleSeries['candles']
  /** The newest candle as it was drawn. */
  last: CandleData | undefined
}

/**
 * Keeps the main series showing the candles as they are now. What else is drawn from candles
 * listens to the same two events, and so changes in the same task as they do.
 */
export function useCandlePlot(options: CandlePlotOptions) {
  const { chart, mainSeries, candleSeries, isReplay } = options
  const replaced = createEventHook<CandleSeries>()
  const endChanged = createEventHook<number>()
  let drawn: Drawn | null = null
  const viewBeforeReplay = useRememberedView(chart)

  function draw(): void {
    const on = mainSeries.value
    const of = candleSeries.value
    const { candles } = of
    if (isReplay.value && drawn) viewBeforeReplay.remember(drawn.on, drawn.of, drawn.last)
    // Bars of another kind leave the user where he is.
    const wasInSight = drawn?.of === of && drawn.last !== undefined
    const former = drawn?.on === on && drawn?.of === of ? drawn : null
    const isNewChart = !drawn || !isSameChart(drawn.of, of)
    drawn = on && { on, of, candles, last: candles.at(-1) }
    if (!on) return

    const isFirstSight = !former?.last
    if (isFirstSight) holdLeftEdge()
    const changed = former && changedCandles(former.candles, candles, former.last)
    // Whoever listens draws in the same task, so that no frame mixes two series.
    if (!changed) {
      setCandles(on, candles)
      void replaced.trigger(of)
    } else if (changed.length > 0) {
      for (const candle of changed) updateCandle(on, candle)
      void endChanged.trigger(changed.length)
    }
    if (isFirstSight) setPriceFormat(on, of)
    if (isFirstSight && !wasInSight) showWhole(on, isNewChart)
    if (!isReplay.value) viewBeforeReplay.bringBack(on, of)
  }

  function setPriceFormat(on: MainSeries, { instrument }: CandleSeries): void {
    const { priceFormat } = priceFormatOf(instrument)
    if (on.options().priceFormat.minMove !== priceFormat?.minMove) on.applyOptions({ priceFormat })
  }

  function showWhole(on: MainSeries, isNewChart: boolean): void {
    // A scale that the user has stretched for one pair would hide another.
    if (!on.priceScale().options().autoScale) on.priceScale().setAutoScale(true)
    if (!chart.value) return
    const { barSpacing } = chart.value.timeScale().options()
    showNewestBar(chart.value, isNewChart ? zoomForNextChart(barSpacing) : barSpacing)
  }

  /**
   * The view ends at the oldest candle, unless older ones are on their way, or a replay has too few
   * to fill it: they would stand at its left edge, away from where the newest one belongs.
   */
  function holdLeftEdge(): void {
    const timeScale = chart.value?.timeScale()
    const { isLoading, candles } = candleSeries.value
    const fixLeftEdge = !isReplay.value && (!isLoading || candles.length === 0)
    if (timeScale?.options().fixLeftEdge !== fixLeftEdge) timeScale?.applyOptions({ fixLeftEdge })
  }

  watch(() => {
    const { candles, lastCandle } = candleSeries.value
    return [mainSeries.value, candles, lastCandle] as const
  }, draw)

  watch(() => candleSeries.value.isLoading, holdLeftEdge)

  return {
    /** Another series, more of its history or another kind of bars: draw everything. */
    onReplaced: replaced.on,
    /** Only so many candles at the end have changed or are new. */
    onEndChanged: endChanged.on,
  }
}
