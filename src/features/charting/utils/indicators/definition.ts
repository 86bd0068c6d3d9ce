import type {
  CreatePriceLineOptions,
  DeepPartial,
  PriceScaleMargins,
  PriceScaleOptions,
} from 'lightweight-charts'
import type { Candles } from '@/core/types/candles'
import type { IndicatorPoint } from '@/features/market-data/utils/indicatorCalculations'
import type { SeriesOptionSet } from '../../constants/chartOptionTypes'
import type { MacdOptions } from '../../constants/macdDefaults'
import type { ColumnSeriesOptions } from '../columnSeries'

/** All that there is to know of an indicator. */
export interface IndicatorDefinition {
  name: string
  /** The id of a configuration is this and its parameters, joined by underscores. */
  idPrefix: string
  defaultParams: readonly number[]
  type: 'Moving Average' | 'Band' | 'Oscillator' | 'Volume'
  /** The user chooses the period. */
  requiresPeriod: boolean
  /** Has a settings dialog. */
  configurable: boolean
  /** Has a band below the candles to itself; without a scale the values are prices. */
  scale?: PriceScaleConfig
  /** The setting that colours its first line, where it is not `color`. */
  colorSetting?: 'lineColor'
  /** The lists that the indicator draws, each as a series of its own. */
  lines: Readonly<Record<string, IndicatorPart>>
  calculate: (candles: Candles, ...params: number[]) => Record<string, IndicatorPoint[]>
  /** How many candles the newest value shows anything of. */
  reach: (...params: number[]) => number
}

export interface PriceScaleConfig {
  id: string
  options: DeepPartial<PriceScaleOptions> & { scaleMargins: PriceScaleMargins }
  priceFormat?: SeriesOptionSet['priceFormat']
  /** The values that the scale always spans; without a range it follows what its series show. */
  range?: { minValue: number; maxValue: number }
}

export interface IndicatorPart {
  kind: 'line' | 'histogram'
  /** What sets it apart from a plain line in the indicator's colour. */
  look?: (settings: MacdOptions) => IndicatorLook
  /** The levels that it is read against. */
  levels?: readonly CreatePriceLineOptions[]
}

/** Plain data, so that the look of a series can be compared with what is drawn. */
export type IndicatorLook = SeriesOptionSet &
  Partial<Pick<ColumnSeriesOptions, 'barWidth' | 'opacity'>>

/** After so many periods an average has forgotten where it began, to nine digits. */
export const FADED = 10

const NORMAL_MODE = 0

export const SCALE_OPTIONS = {
  autoScale: true,
  invertScale: false,
  visible: true,
  mode: NORMAL_MODE,
  borderVisible: true,
}

export const PERCENT = { minValue: 0, maxValue: 100 }

export function decimals(precision: number): SeriesOptionSet['priceFormat'] {
  return { type: 'price', precision, minMove: 10 ** -precision }
}
