import type { IndicatorConfig } from '@/core/types/chartLayout'
import { priceFormatOf } from '../constants/chartLook'
import type { SeriesOptionSet } from '../constants/chartOptionTypes'
import { DEFAULT_MACD_SETTINGS, type MacdOptions } from '../constants/macdDefaults'
import { findIndicator, type IndicatorLine } from './indicatorCatalogue'
import type { IndicatorLook } from './indicators/definition'

/** The look of an indicator of any kind, complete; an empty setting counts as none. */
export function lookSettings({ settings = {} }: IndicatorConfig): MacdOptions {
  const chosen = Object.entries(settings).filter(([, value]) => value || value === false)
  return { ...DEFAULT_MACD_SETTINGS, ...Object.fromEntries(chosen) }
}

/** The setting that colours an indicator, or the first of its lines. */
export function colorSetting(config: IndicatorConfig): 'color' | 'lineColor' {
  return findIndicator(config)?.colorSetting ?? 'color'
}

export function indicatorLook(
  config: IndicatorConfig,
  { part, scale }: IndicatorLine,
  instrument: string,
): IndicatorLook {
  const settings = lookSettings(config)
  return {
    priceScaleId: scale?.id ?? 'right',
    visible: settings.visible,
    color: settings.color,
    lineWidth: (config.settings?.width || 2) as SeriesOptionSet['lineWidth'],
    ...(scale?.priceFormat ? { priceFormat: scale.priceFormat } : priceFormatOf(instrument)),
    ...part.look?.(settings),
  }
}
