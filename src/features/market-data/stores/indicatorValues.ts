/*
 * Calculates a fixed set of indicators from a list of candles and publishes them together as one
 * record. The newest candle object serves as the key: it tells whether a calculation can be shared
 * and whether a finished one is still wanted. Clearing drops both the key and the values.
 */
import { computed, shallowRef } from 'vue'
import type { CandleData } from '@/core/types/candles'
import { createLogger } from '@/core/utils/logger'
import type { IndicatorPoint } from '@/features/charting/utils/indicatorCalculations'
import type { Candles } from '../utils/candles'

export type IndicatorValues = Record<string, IndicatorPoint[]>

const log = createLogger('marketStore')

/** The standard indicators of the candles on show, whatever the chart draws of them. */
export function createIndicatorValues() {
  const values = shallowRef<IndicatorValues>({})
  let calculatedFor: CandleData | undefined
  let calculation: Promise<void> = Promise.resolve()

  /** Callers who ask for the same candles share one calculation. */
  function calculateIndicatorsLocally(candles: Candles): Promise<void> {
    const newest = candles.at(-1)
    if (!newest) {
      log.warning('No candles available for indicator calculation')
      return Promise.resolve()
    }
    // Compares the object itself, not its contents. The key is set before the calculation starts,
    // so a second caller gets the running promise.
    if (newest !== calculatedFor) {
      calculatedFor = newest
      calculation = calculate(candles, newest)
    }
    return calculation
  }

  async function calculate(candles: Candles, newest: CandleData): Promise<void> {
    try {
      const maths = await import('@/features/charting/utils/indicatorCalculations')
      // During the import other candles may have been asked for, or the values cleared, and then
      // this result must not appear.
      if (newest !== calculatedFor) return
      const { macd, signal, histogram } = maths.calculateMACD(candles, 12, 26, 9)
      const { upper, middle, lower } = maths.calculateBollinger(candles, 20, 2)
      values.value = {
        sma_20: maths.calculateSMA(candles, 20),
        sma_50: maths.calculateSMA(candles, 50),
        sma_200: maths.calculateSMA(candles, 200),
        ema_12: maths.calculateEMA(candles, 12),
        ema_26: maths.calculateEMA(candles, 26),
        rsi_14: maths.calculateRSI(candles, 14),
        macd: fromFirstCandle(candles, macd),
        macd_signal: fromFirstCandle(candles, signal),
        macd_histogram: fromFirstCandle(candles, histogram),
        bb_upper: upper,
        bb_middle: middle,
        bb_lower: lower,
      }
    } catch (error) {
      // Forgetting the key lets the same candles be tried again. A later calculation that has
      // taken over keeps its own key.
      if (newest === calculatedFor) calculatedFor = undefined
      log.error('Failed to calculate indicators locally:', error)
      throw error
    }
  }

  function clearIndicatorValues(): void {
    // Also makes a calculation that is still waiting for its import drop its result.
    calculatedFor = undefined
    values.value = {}
  }

  return {
    calculatedIndicators: computed(() => values.value),
    calculateIndicatorsLocally,
    clearIndicatorValues,
  }
}

/** Fills up a list that begins where its indicator does. */
function fromFirstCandle(candles: Candles, points: IndicatorPoint[]): IndicatorPoint[] {
  // With 100 candles and 75 points, the first 25 times get null, so the list lines up with the
  // candles again.
  const missing = candles.slice(0, candles.length - points.length)
  return [...missing.map(({ time }) => ({ time, value: null })), ...points]
}
