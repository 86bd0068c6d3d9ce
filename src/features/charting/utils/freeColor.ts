import type { IndicatorConfig } from '@/core/types/chartLayout'
import { DEFAULT_MACD_SETTINGS } from '../constants/macdDefaults'
import { findIndicator } from './indicatorCatalogue'
import { lookSettings } from './indicatorLook'

/** None of the candles' own colours; the kit's label on each can be read. */
const LINE_COLORS = [
  DEFAULT_MACD_SETTINGS.color,
  '#FFA726',
  '#AB47BC',
  '#26C6DA',
  '#8D6E63',
  '#FF9EBB',
  '#7E57C2',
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
