/*
 * Defines two moving averages drawn among the candles, alike in everything but their arithmetic
 * and how far back they look.
 */
import { calculateEMA, calculateSMA } from '@/features/market-data/utils/indicatorCalculations'
import { FADED, type IndicatorDefinition } from './definition'

const average = {
  defaultParams: [],
  type: 'Moving Average',
  requiresPeriod: true,
  configurable: false,
  lines: { average: { kind: 'line' } },
} as const

export const sma: IndicatorDefinition = {
  ...average,
  name: 'SMA',
  idPrefix: 'sma',
  // There is no half candle to average.
  calculate: (candles, period) => ({ average: calculateSMA(candles, Math.round(period)) }),
  // Rounded as in `calculate`, so that both mean the same window.
  reach: (period) => Math.round(period),
}

export const ema: IndicatorDefinition = {
  ...average,
  name: 'EMA',
  idPrefix: 'ema',
  calculate: (candles, period) => ({ average: calculateEMA(candles, period) }),
  // Older candles fade instead of dropping out, so a period of 20 reaches back 200.
  reach: (period) => FADED * period,
}
