/*
 * Describes three lines that are read as prices and, having no scale of their own, share that of
 * the candles.
 */
import { calculateBollinger } from '@/features/market-data/utils/indicatorCalculations'
import type { IndicatorDefinition } from './definition'

export const bollingerBands: IndicatorDefinition = {
  name: 'Bollinger Bands',
  idPrefix: 'bbands',
  defaultParams: [20, 2],
  type: 'Band',
  requiresPeriod: false,
  configurable: false,
  lines: { upper: { kind: 'line' }, middle: { kind: 'line' }, lower: { kind: 'line' } },
  calculate: (candles, period, stdDev) => ({ ...calculateBollinger(candles, period, stdDev) }),
  // The deviations widen the bands but need no further candles.
  reach: (period) => period,
}
