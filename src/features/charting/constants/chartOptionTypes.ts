import type {
  AreaStyleOptions,
  BarStyleOptions,
  CandlestickStyleOptions,
  ChartOptions,
  DeepPartial,
  HistogramStyleOptions,
  LineStyleOptions,
  SeriesOptionsCommon,
} from 'lightweight-charts'

/** Some of a chart's options; the kit draws a watermark as an addition of its own. */
export type ChartOptionSet = DeepPartial<ChartOptions> & { watermark?: WatermarkOptions }

export interface WatermarkOptions {
  visible: boolean
  text?: string
  color?: string
  fontSize?: number
  horzAlign?: 'left' | 'center' | 'right'
  vertAlign?: 'top' | 'center' | 'bottom'
}

/** Some of the options of a series of any kind. */
export type SeriesOptionSet = DeepPartial<
  SeriesOptionsCommon &
    CandlestickStyleOptions &
    BarStyleOptions &
    LineStyleOptions &
    AreaStyleOptions &
    HistogramStyleOptions
>
