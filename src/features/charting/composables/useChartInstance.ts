import { onBeforeUnmount, shallowRef, type ShallowRef } from 'vue'
import type { ChartOptionSet, SeriesOptionSet } from '../constants/chartOptionTypes'
import {
  addMainSeries,
  createChart,
  toChartType,
  type Chart,
  type ChartType,
  type MainSeries,
} from '../utils/chartKit'
import { createSeriesConfig } from '../utils/chartUtils'

export interface ChartInstanceOptions {
  containerRef: Readonly<ShallowRef<HTMLElement | null>>
  chartOptions: ChartOptionSet
  seriesOptions: SeriesOptionSet
  chartType: string
}

/** One chart with its main price series, from `initChart` until the component goes. */
export function useChartInstance(options: ChartInstanceOptions) {
  const chartInstance = shallowRef<Chart | null>(null)
  const series = shallowRef<MainSeries | null>(null)
  const chartType = shallowRef<ChartType>(toChartType(options.chartType) ?? 'candle')
  const chartOptions = shallowRef(options.chartOptions)
  const seriesOptions = shallowRef(options.seriesOptions)

  /** Builds the chart anew. Fails with the kit's error and then leaves nothing behind. */
  function initChart(): void {
    const container = options.containerRef.value
    if (!container) throw new Error('Container element is required')
    destroyChart()
    const chart = createChart(container, chartOptions.value)
    try {
      series.value = addSeries(chart, chartType.value)
    } catch (error) {
      chart.remove()
      throw error
    }
    chartInstance.value = chart
  }

  /** Replaces the main series by an empty one of another type. */
  function setChartType(name: string): void {
    const type = toChartType(name)
    if (!type) throw new Error(`Unsupported chart type: ${name}`)
    const chart = chartInstance.value
    if (!chart) throw new Error('Chart instance not available')
    const former = series.value
    series.value = addSeries(chart, type)
    chartType.value = type
    if (former) chart.removeSeries(former)
  }

  function addSeries(chart: Chart, type: ChartType): MainSeries {
    return addMainSeries(chart, type, createSeriesConfig(type, seriesOptions.value))
  }

  /** Also holds for charts that are built later. */
  function updateChartOptions(changes: ChartOptionSet): void {
    chartOptions.value = { ...chartOptions.value, ...changes }
    chartInstance.value?.applyOptions(changes)
  }

  /** Also holds for series of other types. */
  function updateSeriesOptions(changes: SeriesOptionSet): void {
    seriesOptions.value = { ...seriesOptions.value, ...changes }
    series.value?.applyOptions(changes)
  }

  function destroyChart(): void {
    const chart = chartInstance.value
    chartInstance.value = null
    series.value = null
    chart?.remove()
  }

  onBeforeUnmount(destroyChart)

  return {
    chartInstance,
    series,
    chartType,
    chartOptions,
    seriesOptions,
    initChart,
    setChartType,
    updateChartOptions,
    updateSeriesOptions,
    destroyChart,
  }
}
