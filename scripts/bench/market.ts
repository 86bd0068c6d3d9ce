import type { CandleData } from '@/core/types/candles'
import type { Pair } from './contestant'

const BARS = 5000
const PERIOD = 300

/** A random walk up to now, the same on every run; the last candle has just begun. */
function createCandles(seed: number): CandleData[] {
  let state = seed
  const random = () => (state = (state * 16807) % 2147483647) / 2147483647 - 0.5
  const newest = Math.floor(Date.now() / 1000)
  let open = 1.1
  return Array.from({ length: BARS }, (_, i) => {
    const close = open + random() * 0.001
    const candle = {
      time: newest - (BARS - 1 - i) * PERIOD,
      open,
      high: Math.max(open, close) + 0.0002,
      low: Math.min(open, close) - 0.0002,
      close,
      volume: 100,
    }
    open = close
    return candle
  })
}

export const CANDLES: Record<Pair, CandleData[]> = {
  EUR_USD: createCandles(1),
  GBP_USD: createCandles(2),
}
export const AVERAGES = [20, 50, 200]

/** A price near the last candle's close, another one on each tick. */
export function priceOfTick(tick: number, { close }: { close: number }): number {
  return close + Math.sin(tick) * 0.0003
}
