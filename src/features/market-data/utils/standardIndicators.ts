import type { Candles } from '@/core/types/candles'
import {
  calculateBollinger,
  calculateEMA,
  calculateMACD,
  calculateRSI,
  calculateSMA,
  type IndicatorPoint,
} from '@/features/market-data/utils/indicatorCalculations'

export type StandardIndicators = Record<string, IndicatorPoint[]>

/** The usual indicators with their usual periods, each with one point per candle. */
export function calculateStandardIndicators(candles: Candles): StandardIndicators {
  if (candles.length === 0) return {}
  const { macd, signal, histogram } = calculateMACD(candles, 12, 26, 9)
  const { upper, middle, lower } = calculateBollinger(candles, 20, 2)
  return {
    sma_20: calculateSMA(candles, 20),
    sma_50: calculateSMA(candles, 50),
    sma_200: calculateSMA(candles, 200),
    ema_12: calculateEMA(candles, 12),
    ema_26: calculateEMA(candles, 26),
    rsi_14: calculateRSI(candles, 14),
    macd: fromFirstCandle(candles, macd),
    macd_signal: fromFirstCandle(candles, signal),
    macd_histogram: fromFirstCandle(candles, histogram),
    bb_upper: upper,
    bb_middle: middle,
    bb_lower: lower,
  }
}

/** Fills up a list that begins where its indicator does. */
function fromFirstCandle(candles: Candles, points: IndicatorPoint[]): IndicatorPoint[] {
  const missing = candles.slice(0, candles.length - points.length)
  return [...missing.map(({ time }) => ({ time, value: null })), ...points]
}
