import type { IndicatorConfig } from '@/core/types/chartLayout'
import { DEFAULT_MACD_SETTINGS } from '../constants/macdDefaults'
import { findIndicator } from './indicatorCatalogue'
import { lookSettings } from './indicatorLook'

/** For lines over the candles, so none of the candles' own colours. */
const LINE_COLORS = [
  DEFAULT_MACD_SETTINGS.color,
  '#FF9800',
  '#E040FB',
  '#00BCD4',
  '#FFEB3B',
  '#9575CD',
  '#FF80AB',
  '#B0BEC5',
]

/** A new indicator among the candles gets the first colour that no other one there has. */
export function withFreeColor(
  config: IndicatorConfig,
  active: readonly IndicatorConfig[],
): IndicatorConfig {
  if (findIndicator(config)?.scale) return config
  const others = active.filter((other) => !findIndicator(other)?.scale)
  const taken = new Set(others.map((other) => lookSettings(other).color.toUpperCase()))
  const isFree = (color: string) => !taken.has(color.toUpperCase())
  const color = LINE_COLORS.find(isFree) ?? LINE_COLORS[others.length % LINE_COLORS.length]!
  return color === DEFAULT_MACD_SETTINGS.color ? config : { ...config, settings: { color } }
}
