import type { CandleData, Candles } from '@/core/types/candles'
import { isSameCandle } from '@/features/market-data/utils/candles'

/**
 * The candles at the end of `next` that a chart showing `drawn` has to change or add; null when
 * the two lists differ further back, so that everything has to be drawn. `last` is the newest candle
 * as it was drawn, for the list can have changed in place since.
 */
export function changedCandles(
  drawn: Candles,
  next: Candles,
  last: CandleData | undefined,
): Candles | null {
  const lastIndex = next.findLastIndex(({ time }) => time === last?.time)
  if (lastIndex < 0) return null
  const changed = next.slice(isSameCandle(next[lastIndex]!, last!) ? lastIndex + 1 : lastIndex)
  if (drawn === next) return changed
  // A full list drops its oldest candle for each new one; the chart keeps it.
  const dropped = drawn.length - 1 - lastIndex
  if (dropped < 0) return null
  const isSameHistory = next
    .slice(0, lastIndex)
    .every((candle, i) => isSameCandle(candle, drawn[i + dropped]!))
  return isSameHistory ? changed : null
}
