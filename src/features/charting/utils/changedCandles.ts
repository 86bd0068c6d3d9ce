import type { Candles } from '@/core/types/candles'
import { isSameCandle } from '@/features/market-data/utils/candles'

/**
 * The candles at the end of `next` that a chart showing `drawn` has to change or add; null when
 * the two lists differ further back, so that everything has to be drawn.
 */
export function changedCandles(drawn: Candles, next: Candles): Candles | null {
  if (drawn === next) return next.slice(-1)
  const last = drawn.at(-1)
  const lastIndex = next.findLastIndex(({ time }) => time === last?.time)
  // A full list drops its oldest candle for each new one; the chart keeps it.
  const dropped = drawn.length - 1 - lastIndex
  if (lastIndex < 0 || dropped < 0) return null
  const isSameHistory = next
    .slice(0, lastIndex)
    .every((candle, i) => isSameCandle(candle, drawn[i + dropped]!))
  return isSameHistory ? next.slice(lastIndex) : null
}
