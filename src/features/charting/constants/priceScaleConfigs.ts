/*
 * Describes the price scales that share one chart, each under the id that its series refer to. A
 * scale's margins are fractions of the height kept free above and below it, so they decide where
 * its band lies. Scales with a fixed range carry it beside the kit's options, not within them.
 */
import type { DeepPartial, PriceScaleMargins, PriceScaleOptions } from 'lightweight-charts'
import type { SeriesOptionSet } from './chartOptionTypes'

export type PriceScaleId = 'right' | 'volume' | 'macd' | 'stoch' | 'rsi'

/**
 * `scaleMargins` is required although the kit's other options stay optional, so every scale has a
 * place.
 */
export interface PriceScaleConfig {
  id: PriceScaleId
  options: DeepPartial<PriceScaleOptions> & { scaleMargins: PriceScaleMargins }
  /** The values that the scale always spans; without a range it follows what its series show. */
  range?: { minValue: number; maxValue: number }
}

const NORMAL_MODE = 0

const base = { autoScale: true, invertScale: false, visible: true, mode: NORMAL_MODE }
const percent = { minValue: 0, maxValue: 100 }

/**
 * Margins of 0.85 and 0.02 leave the lowest 13% or so of the height. `satisfies` keeps `series`
 * visible in the type, which a plain `PriceScaleConfig` annotation would reject.
 */
export const RSI_CONFIG = {
  id: 'rsi',
  options: { ...base, borderVisible: true, scaleMargins: { top: 0.85, bottom: 0.02 } },
  range: percent,
  series: {
    color: '#2196F3',
    lineWidth: 2,
    priceLineVisible: false,
    lastValueVisible: false,
    crosshairMarkerVisible: true,
    priceFormat: {
      type: 'custom',
      minMove: 0.01,
      // Null, undefined and NaN give an empty label, but 0 is a value and gives `0.00`.
      formatter: (value?: number | null) =>
        value == null || Number.isNaN(value) ? '' : value.toFixed(2),
    },
  },
} satisfies PriceScaleConfig & { series: SeriesOptionSet }

/** How each scale begins; `stackPriceScales` then gives those on show a band of their own. */
export const PRICE_SCALE_CONFIGS: Readonly<Record<PriceScaleId, PriceScaleConfig>> = {
  right: {
    id: 'right',
    options: { ...base, borderVisible: false, scaleMargins: { top: 0.1, bottom: 0.18 } },
  },
  volume: {
    id: 'volume',
    options: { ...base, borderVisible: true, scaleMargins: { top: 0.75, bottom: 0.15 } },
  },
  macd: {
    id: 'macd',
    options: {
      ...base,
      borderVisible: true,
      borderColor: 'rgba(255, 255, 255, 0.1)',
      textColor: 'rgba(255, 255, 255, 0.8)',
      scaleMargins: { top: 0.7, bottom: 0.05 },
    },
  },
  stoch: {
    id: 'stoch',
    options: { ...base, borderVisible: true, scaleMargins: { top: 0.9, bottom: 0.05 } },
    range: percent,
  },
  rsi: RSI_CONFIG,
}
