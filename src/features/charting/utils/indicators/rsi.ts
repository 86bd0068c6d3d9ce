/*
 * Describes an oscillator of a single line, read against three dashed levels on a scale held at 0
 * to 100. The scale's configuration is exported by itself and also serves as the `scale` of the
 * definition.
 */
import { calculateRSI } from '@/features/market-data/utils/indicatorCalculations'
import { LINE_STYLES } from '../../constants/chartConstants'
import {
  FADED,
  PERCENT,
  SCALE_OPTIONS,
  decimals,
  type IndicatorDefinition,
  type PriceScaleConfig,
} from './definition'

export const RSI_CONFIG = {
  id: 'rsi',
  options: { ...SCALE_OPTIONS, scaleMargins: { top: 0.85, bottom: 0.02 } },
  priceFormat: decimals(2),
  range: PERCENT,
  series: {
    color: '#2196F3',
    lineWidth: 2,
    priceLineVisible: false,
    lastValueVisible: false,
    crosshairMarkerVisible: true,
    priceFormat: {
      type: 'custom',
      minMove: 0.01,
      // The loose comparison catches both null and undefined; with NaN they become an empty text,
      // while a true 0 is still written as 0.00.
      formatter: (value?: number | null) =>
        value == null || Number.isNaN(value) ? '' : value.toFixed(2),
    },
  },
} satisfies PriceScaleConfig & { series: object }

/**
 * One colour serves both the line and the background of its label at the axis, with the title in
 * white on it.
 */
const level = (price: number, title: string, color: string) => ({
  price,
  title,
  color,
  lineWidth: 2 as const,
  lineStyle: LINE_STYLES.DASHED,
  lineVisible: true,
  axisLabelVisible: true,
  axisLabelColor: color,
  axisLabelTextColor: '#ffffff',
})

export const rsi: IndicatorDefinition = {
  name: 'RSI',
  idPrefix: 'rsi',
  defaultParams: [14],
  type: 'Oscillator',
  requiresPeriod: false,
  configurable: false,
  scale: RSI_CONFIG,
  lines: {
    strength: {
      kind: 'line',
      levels: [level(70, 'OB', '#FF6B6B'), level(30, 'OS', '#4CAF50'), level(50, '50', '#758696')],
    },
  },
  calculate: (candles, period) => ({ strength: calculateRSI(candles, period) }),
  // Twice what an EMA of the same period is given: 14 reaches back 2 * 10 * 14 = 280 candles.
  reach: (period) => 2 * FADED * period,
}
