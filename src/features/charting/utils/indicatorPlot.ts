import {
  LineSeries,
  type BarPrice,
  type IPriceLine,
  type ISeriesApi,
  type LineData,
  type UTCTimestamp,
} from 'lightweight-charts'
import type { IndicatorPoint } from '@/features/market-data/utils/indicatorCalculations'
import type { Chart, MainSeries } from './chartKit'
import { ColumnSeries } from './columnSeries'
import type { IndicatorLine } from './indicatorCatalogue'
import { getPriceScaleConfig, getRangeOptions } from './priceScales'
import { layOutScales, toScaleMargins, type ScaleBand } from './scaleBands'
import { compareSeries, type WantedSeries } from './wantedSeries'

interface DrawnSeries extends WantedSeries {
  series: ISeriesApi<'Line' | 'Custom'>
  levels: IPriceLine[]
}

/** A label at the price axis, with the space to the next one. */
const LABEL_HEIGHT = 18

/** The indicators that stand on one chart. They go when the chart is removed. */
export function createIndicatorPlot(chart: Chart, mainSeries: () => MainSeries | null) {
  const drawn = new Map<string, DrawnSeries>()
  /** The scales on show, `right` for that of the candles. */
  let bands = new Map<string, ScaleBand>()
  let arrangedFor = ''
  let hasPriceLabel = true

  chart.applyOptions({
    localization: { tickmarksPriceFormatter: (prices: BarPrice[]) => prices.map(toAxisLabel) },
  })
  chart.subscribeCrosshairMove(({ point }) => {
    const labelVisible = !point || isBesideCandles(point.y)
    if (labelVisible === hasPriceLabel) return
    hasPriceLabel = labelVisible
    chart.applyOptions({ crosshair: { horzLine: { labelVisible } } })
  })

  function draw(wanted: readonly WantedSeries[]): void {
    const { removed, added, restyled, refilled } = compareSeries(drawn, wanted)
    for (const key of removed) {
      chart.removeSeries(drawn.get(key)!.series)
      drawn.delete(key)
    }
    for (const series of added) drawn.set(series.key, { ...series, ...addSeries(series) })
    for (const { key, look } of restyled) {
      const kept = drawn.get(key)!
      kept.look = look
      kept.series.applyOptions(look)
    }
    for (const { key, points } of refilled) {
      const kept = drawn.get(key)!
      kept.points = points
      kept.series.setData(toData(points))
    }
  }

  function addSeries({ part, scale, look, points }: WantedSeries) {
    const options = { ...look, ...getRangeOptions(scale?.id ?? 'right') }
    const series = (
      part.kind === 'histogram'
        ? chart.addCustomSeries(new ColumnSeries(), options)
        : chart.addSeries(LineSeries, options)
    ) as DrawnSeries['series']
    series.setData(toData(points))
    const levels = (part.levels ?? []).map((level) => series.createPriceLine(level))
    return { series, levels }
  }

  /** Divides a plot of this height between the candles and the scales below them. */
  function arrange(height: number): Map<string, ScaleBand> {
    const shown = [...drawn.values()].filter(({ look }) => look.visible)
    const arrangement = JSON.stringify([height, shown.map(({ key }) => key)])
    if (height === 0 || arrangement === arrangedFor) return bands
    arrangedFor = arrangement
    bands = layOutScales(
      shown.flatMap(({ scale }) => (scale ? [scale.id] : [])),
      height,
    )
    for (const [id, band] of bands) {
      const options = id === 'right' ? {} : getPriceScaleConfig(id)
      chart.priceScale(id).applyOptions({ ...options, scaleMargins: toScaleMargins(band, height) })
    }
    for (const series of shown) labelLevels(series)
    return bands
  }

  /** The kit would push the labels of a low band into the next one. */
  function labelLevels({ scale, levels, part }: DrawnSeries): void {
    const room = bands.get(scale?.id ?? 'right')?.height ?? 0
    const axisLabelVisible = room >= (levels.length + 1) * LABEL_HEIGHT
    levels.forEach((level, i) => {
      const title = axisLabelVisible ? part.levels?.[i]?.title : ''
      level.applyOptions({ axisLabelVisible, title })
    })
  }

  /** The axis runs on beside the other scales, where prices would only be in their labels' way. */
  function toAxisLabel(price: BarPrice): string {
    const series = mainSeries()
    const y = series?.priceToCoordinate(price) ?? 0
    return series && isBesideCandles(y) ? series.priceFormatter().format(price) : ''
  }

  function isBesideCandles(y: number): boolean {
    const { top, height } = bands.get('right') ?? { top: 0, height: Infinity }
    return bands.size < 2 || y <= top + height
  }

  /** Moves the last point of each series, or goes on after it. */
  function drawEnd(newest: readonly IndicatorLine[]): void {
    for (const { key, points } of newest) {
      const series = drawn.get(key)?.series
      for (const point of toData(points)) series?.update(point)
    }
  }

  return { draw, arrange, drawEnd }
}

function toData(points: readonly IndicatorPoint[]): LineData[] {
  return points.flatMap(({ time, value }) =>
    value === null ? [] : [{ time: time as UTCTimestamp, value }],
  )
}
