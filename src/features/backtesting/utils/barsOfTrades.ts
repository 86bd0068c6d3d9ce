import type { Candles } from '@/core/types/candles'
import { toChartTime } from '@/core/utils/chartTime'
import type { BacktestTrade } from './backtestTrades'
import { candleIndexAt } from './playbackSpan'

const LEAST_MARGIN = 1800
const MARGIN = 0.08

/**
 * The bars, counted from the oldest, that show the trades with some room beside them. Trades before
 * the first candle count for nothing: there is no place to show them.
 */
export function barsOfTrades(
  trades: readonly Pick<BacktestTrade, 'entry_time' | 'exit_time'>[],
  candles: Candles,
): { from: number; to: number } | null {
  const first = candles[0]?.time ?? Infinity
  const times = trades
    .flatMap(({ entry_time, exit_time }) => [toChartTime(entry_time), toChartTime(exit_time)])
    .filter((time) => time !== null && time >= first) as number[]
  if (!times.length) return null
  const [oldest, newest] = times.reduce(
    ([least, most], time) => [Math.min(least, time), Math.max(most, time)],
    [Infinity, -Infinity],
  )
  const margin = Math.max(LEAST_MARGIN, Math.floor((newest - oldest) * MARGIN))
  return {
    from: candleIndexAt(candles, oldest - margin),
    to: candleIndexAt(candles, newest + margin) + 1,
  }
}
