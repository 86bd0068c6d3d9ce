import type { IndicatorConfig } from '@/core/types/chartLayout'
import { LINE_STYLES } from '../constants/chartConstants'
import { priceFormatOf } from '../constants/chartLook'
import type { SeriesOptionSet } from '../constants/chartOptionTypes'
import { DEFAULT_MACD_SETTINGS, type MacdOptions } from '../constants/macdDefaults'
import type { PriceScaleId } from '../constants/priceScaleConfigs'
import type { ColumnSeriesOptions } from './columnSeries'
import { findIndicator, type IndicatorLine } from './indicatorCatalogue'

/** Plain data, so that the look of a series can be compared with what is drawn. */
export type IndicatorLook = SeriesOptionSet &
  Partial<Pick<ColumnSeriesOptions, 'barWidth' | 'opacity'>>

/** The look of an indicator of any kind, complete; an empty setting counts as none. */
export function lookSettings({ settings = {} }: IndicatorConfig): MacdOptions {
  const chosen = Object.entries(settings).filter(([, value]) => value || value === false)
  return { ...DEFAULT_MACD_SETTINGS, ...Object.fromEntries(chosen) }
}

/** The setting that colours an indicator, or the first of its lines. */
export function colorSetting(config: IndicatorConfig): 'color' | 'lineColor' {
  return findIndicator(config)?.idPrefix === 'macd' ? 'lineColor' : 'color'
}

export function indicatorLook(
  config: IndicatorConfig,
  { part, priceScaleId }: IndicatorLine,
  instrument: string,
): IndicatorLook {
  const settings = lookSettings(config)
  return {
    priceScaleId,
    visible: settings.visible,
    color: settings.color,
    lineWidth: (config.settings?.width || 2) as SeriesOptionSet['lineWidth'],
    ...(priceFormats[priceScaleId] ?? priceFormatOf(instrument)),
    ...partLooks[part]?.(settings),
  }
}

const decimals = (precision: number): SeriesOptionSet => ({
  priceFormat: { type: 'price', precision, minMove: 10 ** -precision },
})

const priceFormats: Partial<Record<PriceScaleId, SeriesOptionSet>> = {
  volume: { priceFormat: { type: 'volume' } },
  macd: decimals(4),
  stoch: decimals(2),
  rsi: decimals(2),
}

/** Without values at the axis: those of four series would fill a narrow band. */
const unlabelled = { priceLineVisible: false, lastValueVisible: false, lineWidth: 2 } as const

const partLooks: Partial<Record<string, (settings: MacdOptions) => IndicatorLook>> = {
  macd: ({ lineColor }) => ({ ...unlabelled, color: lineColor }),
  signal: ({ signalColor }) => ({ ...unlabelled, color: signalColor }),
  histogram: ({ histogramColor, barWidth }) => ({
    ...unlabelled,
    color: histogramColor,
    barWidth,
  }),
  zero: () => ({
    ...unlabelled,
    color: 'rgba(255, 255, 255, 0.3)',
    lineWidth: 1,
    lineStyle: LINE_STYLES.DASHED,
    crosshairMarkerVisible: false,
  }),
  d: ({ signalColor }) => ({ color: signalColor }),
  volume: () => ({ opacity: 0.5 }),
}
