import {
  LineSeries,
  type BarPrice,
  type ISeriesApi,
  type LineData,
  type UTCTimestamp,
} from 'lightweight-charts'
import { REFERENCE_LINES } from '../constants/referenceLines'
import type { Chart, MainSeries } from './chartKit'
import { ColumnSeries } from './columnSeries'
import type { IndicatorPoint } from '@/features/market-data/utils/indicatorCalculations'
import type { IndicatorLine } from './indicatorCatalogue'
import { getPriceScaleConfig, getRangeOptions, stackPriceScales } from './priceScales'
import { compareSeries, type WantedSeries } from './wantedSeries'

export type ScaleMargins = ReturnType<typeof stackPriceScales>

interface DrawnSeries extends WantedSeries {
  series: ISeriesApi<'Line' | 'Custom'>
}

/** The indicators that stand on one chart. They go when the chart is removed. */
export function createIndicatorPlot(chart: Chart, mainSeries: () => MainSeries | null) {
  const drawn = new Map<string, DrawnSeries>()
  /** Where the candles' part of the chart ends, as a share of its height. */
  let candlesEnd = 1
  let scaleMargins: ScaleMargins | undefined

  chart.applyOptions({
    localization: { tickmarksPriceFormatter: (prices: BarPrice[]) => prices.map(toAxisLabel) },
  })

  /** Gives the margins of every scale that is in use now. */
  function draw(wanted: readonly WantedSeries[]): ScaleMargins {
    const { removed, added, restyled, refilled } = compareSeries(drawn, wanted)
    for (const key of removed) {
      chart.removeSeries(drawn.get(key)!.series)
      drawn.delete(key)
    }
    for (const series of added) drawn.set(series.key, { ...series, series: addSeries(series) })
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
    const isSameLook = added.length + removed.length + restyled.length === 0
    scaleMargins = isSameLook && scaleMargins ? scaleMargins : stackScales()
    return scaleMargins
  }

  function addSeries({ part, kind, priceScaleId, look, points }: WantedSeries) {
    const options = { ...look, ...getRangeOptions(priceScaleId) }
    const series =
      kind === 'histogram'
        ? chart.addCustomSeries(new ColumnSeries(), options)
        : chart.addSeries(LineSeries, options)
    series.setData(toData(points))
    for (const line of REFERENCE_LINES[part] ?? []) series.createPriceLine(line)
    return series as DrawnSeries['series']
  }

  function stackScales(): ScaleMargins {
    const shown = [...drawn.values()].filter(({ look }) => look.visible)
    const stacked = stackPriceScales(shown.map(({ priceScaleId }) => priceScaleId))
    candlesEnd = stacked.size > 1 ? 1 - stacked.get('right')!.bottom : 1
    for (const [id, scaleMargins] of stacked) {
      const options = id === 'right' ? {} : getPriceScaleConfig(id)
      chart.priceScale(id).applyOptions({ ...options, scaleMargins })
    }
    return stacked
  }

  /** The axis runs on beside the other scales, where prices would only be in their labels' way. */
  function toAxisLabel(price: BarPrice): string {
    const series = mainSeries()
    const y = series?.priceToCoordinate(price) ?? 0
    const isBesideCandles = y <= chart.paneSize().height * candlesEnd
    return series && isBesideCandles ? series.priceFormatter().format(price) : ''
  }

  /** Moves the last point of each series to the newest one of its line. */
  function moveLast(lines: readonly IndicatorLine[]): void {
    for (const { key, points } of lines) {
      const [newest] = toData(points.slice(-1))
      if (newest) drawn.get(key)?.series.update(newest)
    }
  }

  return { draw, moveLast }
}

function toData(points: readonly IndicatorPoint[]): LineData[] {
  return points.flatMap(({ time, value }) =>
    value === null ? [] : [{ time: time as UTCTimestamp, value }],
  )
}
