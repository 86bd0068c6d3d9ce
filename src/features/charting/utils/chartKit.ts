import {
  BarSeries,
  CandlestickSeries,
  LineSeries,
  createChartEx,
  createSeriesMarkers,
  type AutoscaleInfo,
  type IChartApi,
  type ISeriesApi,
  type Logical,
  type MouseEventParams,
  type SeriesMarker,
  type UTCTimestamp,
} from 'lightweight-charts'
import { markRaw } from 'vue'
import type { CandleData, Candles } from '@/core/types/candles'
import type { ChartOptionSet, SeriesOptionSet } from '../constants/chartOptionTypes'
import { LocalTimeScale } from './localTimeScale'

/**
 * The one door to the charting kit. What it hands out is raw: the kit finds its own objects by
 * identity, which a reactive proxy would change.
 */
export type Chart = IChartApi
export type TimeScale = ReturnType<Chart['timeScale']>
export type MainSeries = ISeriesApi<'Candlestick' | 'Bar' | 'Line'>
export type PointerMove = MouseEventParams

const seriesKinds = { candle: CandlestickSeries, bar: BarSeries, line: LineSeries } as const

export type ChartType = keyof typeof seriesKinds

/** `candlestick` is another name of `candle`; null for what can't be a main series. */
export function toChartType(name: unknown): ChartType | null {
  const type = typeof name === 'string' ? name.toLowerCase() : ''
  if (type === 'candlestick') return 'candle'
  return Object.hasOwn(seriesKinds, type) ? (type as ChartType) : null
}

export function createChart(container: HTMLElement, options: ChartOptionSet): Chart {
  const localization = { dateFormat: "dd MMM 'yy", ...options.localization }
  const timeScale = new LocalTimeScale()
  const chart: Chart = createChartEx(container, timeScale, {
    ...options,
    localization,
    autoSize: true,
  })
  holdPastInZoom(chart.timeScale())
  return markRaw(chart)
}

/**
 * The newest candle keeps its place when the user zooms, as `rightOffsetPixels` has it. The kit goes
 * by that option also once the candle is out of sight, which would move the past that is on show.
 */
function holdPastInZoom(timeScale: TimeScale): void {
  let former = { spacing: 0, position: 0 }
  timeScale.subscribeVisibleLogicalRangeChange((range) => {
    const spacing = timeScale.options().barSpacing
    const position = timeScale.scrollPosition()
    const moved = (former.position * former.spacing) / spacing
    const isAtOldest = (range?.from ?? 1) <= 0
    const isMoved = Math.abs(position - moved) < 0.01 || (isAtOldest && position > moved)
    const isZoom = former.position < 0 && former.spacing !== spacing && isMoved
    former = { spacing, position: isZoom ? former.position : position }
    if (isZoom) timeScale.scrollToPosition(former.position, false)
  })
}

/** Puts the price series under everything else on the chart. */
export function addMainSeries(chart: Chart, type: ChartType, options: SeriesOptionSet): MainSeries {
  const series = markRaw(chart.addSeries(seriesKinds[type], options)) as MainSeries
  series.setSeriesOrder(0)
  return series
}

type KitBar = Parameters<MainSeries['update']>[0]

/** Takes candles as the market store keeps them: every one can be drawn as it is. */
export function setCandles(series: MainSeries, candles: Candles): void {
  series.setData(candles.map((candle) => toBar(series, candle)))
}

/** Changes the last bar, or adds one after it. The kit writes into the object that it gets here. */
export function updateCandle(series: MainSeries, candle: CandleData): void {
  series.update({ ...toBar(series, candle) })
}

function toBar(series: MainSeries, candle: CandleData): KitBar {
  const time = candle.time as UTCTimestamp
  return series.seriesType() === 'Line'
    ? { time, value: candle.close }
    : (candle as unknown as KitBar)
}

/**
 * Makes room on the price scale for prices beside the candles. One that is further away than the
 * candles' own span stays out: it would press them into a line.
 */
export function keepInSight(series: MainSeries, prices: readonly number[]): void {
  series.applyOptions({
    autoscaleInfoProvider: (original: () => AutoscaleInfo | null) => {
      const info = original()
      if (!info?.priceRange) return info
      const { minValue, maxValue } = info.priceRange
      const span = maxValue - minValue
      const near = prices.filter((price) => price > minValue - span && price < maxValue + span)
      const priceRange = {
        minValue: Math.min(minValue, ...near),
        maxValue: Math.max(maxValue, ...near),
      }
      return { ...info, priceRange }
    },
  })
}

export type BarMarker = SeriesMarker<UTCTimestamp>

/** Marks at bars of one series, which go with it. */
export function createMarkers(series: MainSeries) {
  return createSeriesMarkers<UTCTimestamp>(
    series as unknown as ISeriesApi<'Candlestick', UTCTimestamp>,
  )
}

/** Shows the newest bar with its room to the right, at once and without an animation. */
export function showNewestBar(
  chart: Chart,
  barSpacing = chart.timeScale().options().barSpacing,
): void {
  const timeScale = chart.timeScale()
  const { rightOffsetPixels = 0 } = timeScale.options()
  // A narrow chart is there for the past, not for the future.
  const room = Math.min(rightOffsetPixels, timeScale.width() / 3 || Infinity)
  if (timeScale.options().barSpacing !== barSpacing) timeScale.applyOptions({ barSpacing })
  timeScale.scrollToPosition(room / barSpacing, false)
}

/** What the user has moved and zoomed to. */
export function viewOf(chart: Chart, series: MainSeries) {
  const prices = series.priceScale()
  return {
    barSpacing: chart.timeScale().options().barSpacing,
    /** In bars from the newest one. */
    position: chart.timeScale().scrollPosition(),
    /** Null where the scale follows the candles. */
    prices: prices.options().autoScale ? null : prices.getVisibleRange(),
  }
}

export function showView(
  chart: Chart,
  series: MainSeries,
  { barSpacing, position, prices }: ReturnType<typeof viewOf>,
): void {
  chart.timeScale().applyOptions({ barSpacing })
  chart.timeScale().scrollToPosition(position, false)
  if (prices) series.priceScale().setVisibleRange(prices)
  else series.priceScale().setAutoScale(true)
}

/**
 * Calls back in every frame in which times or prices change places, before it is painted. The kit
 * itself tells nothing of its price scales.
 */
export function onViewMoved(
  chart: Chart,
  series: () => MainSeries | null,
  moved: (paneSize: { width: number; height: number }) => void,
): void {
  let former = ''
  const updateAllViews = () => {
    const timeScale = chart.timeScale()
    const { width, height } = chart.paneSize()
    const view = JSON.stringify([
      width,
      height,
      timeScale.getVisibleRange()?.from,
      timeScale.logicalToCoordinate(0 as Logical),
      timeScale.options().barSpacing,
      series()?.coordinateToPrice(0),
      series()?.coordinateToPrice(height),
    ])
    if (view === former) return
    former = view
    moved({ width, height })
  }
  chart.panes()[0]!.attachPrimitive({ updateAllViews })
}

/** Where a bar and a price lie on the plot, also a part of a bar or one without a candle. */
export function placeOf(chart: Chart, series: MainSeries, bar: number, price: number) {
  const timeScale = chart.timeScale()
  const first = timeScale.logicalToCoordinate(0 as Logical)
  const second = timeScale.logicalToCoordinate(1 as Logical)
  const y = series.priceToCoordinate(price)
  if (first === null || second === null || y === null) return null
  return { x: first + bar * (second - first), y }
}

export function barAndPriceAt(chart: Chart, series: MainSeries, x: number, y: number) {
  const bar = chart.timeScale().coordinateToLogical(x)
  const price = series.coordinateToPrice(y)
  return bar === null || price === null ? null : { bar: bar as number, price: price as number }
}

/**
 * For the pointer while something over the plot keeps it from the chart. The kit knows no times
 * after the newest candle.
 */
export function pointCrosshair(
  chart: Chart,
  series: MainSeries,
  point: { time: number; price: number } | null,
): void {
  const time = point?.time as UTCTimestamp
  const isKnown = point && chart.timeScale().timeToIndex(time) !== null
  if (isKnown) chart.setCrosshairPosition(point.price, time, series)
  else chart.clearCrosshairPosition()
}
