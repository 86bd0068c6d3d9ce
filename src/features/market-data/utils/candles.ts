import type { CandleData, Candles } from '@/core/types/candles'
import type { OhlcDataRow } from '@/core/types/market'
import { toChartTime } from '@/core/utils/chartTime'
import { toNumber } from '@/core/utils/numbers'

export const MAX_CANDLES = 5000

/** The gateway's rows as candles: oldest first, one per time, without those that cannot be drawn. */
export function toCandles(rows: readonly OhlcDataRow[]): CandleData[] {
  const byTime = new Map<number, CandleData>()
  for (const row of rows) {
    const candle = toCandle(row)
    if (candle) byTime.set(candle.time, candle)
  }
  return [...byTime.values()].sort((a, b) => a.time - b.time).slice(-MAX_CANDLES)
}

function toCandle(row: OhlcDataRow): CandleData | null {
  const time = toChartTime(row.time)
  const { mid } = row
  const prices =
    typeof mid === 'object' && mid !== null
      ? [mid.o, mid.h, mid.l, mid.c]
      : [row.open, row.high, row.low, row.close]
  const [open = null, high = null, low = null, close = null] = prices.map(toNumber)
  if (time === null || open === null || high === null || low === null || close === null) return null
  return { time, open, high, low, close, volume: toNumber(row.volume) ?? 0 }
}

/**
 * What is known of a series after another answer for it. The answer holds within its own span;
 * older and newer candles stay. An answer that begins after the known candles end would leave a
 * hole, so it stands alone.
 */
export function mergeCandles(known: CandleData[], answer: CandleData[]): CandleData[] {
  const [first, last] = [answer[0], answer.at(-1)]
  if (!first || !last) return known
  if (known.length === 0 || first.time > known.at(-1)!.time) return answer
  const older = known.slice(0, firstIndexFrom(known, first.time))
  const newer = known.slice(firstIndexFrom(known, last.time + 1))
  return [...older, ...answer, ...newer].slice(-MAX_CANDLES)
}

function firstIndexFrom(candles: Candles, time: number): number {
  const index = candles.findIndex((candle) => candle.time >= time)
  return index < 0 ? candles.length : index
}

/** Whether two lists show the same history and can differ in the forming candle alone. */
export function haveSameHistory(some: Candles, others: Candles): boolean {
  return (
    some.length === others.length &&
    some.at(-1)?.time === others.at(-1)?.time &&
    some.every((candle, i) => i === some.length - 1 || isSameCandle(candle, others[i]!))
  )
}

/** The volume counts: its column is drawn, too. */
export function isSameCandle(some: CandleData, other: CandleData): boolean {
  return (
    some === other ||
    (some.time === other.time &&
      some.open === other.open &&
      some.high === other.high &&
      some.low === other.low &&
      some.close === other.close &&
      some.volume === other.volume)
  )
}

/** The forming candle after another price. */
export function foldPrice(candle: CandleData, price: number): CandleData {
  return {
    ...candle,
    high: Math.max(candle.high, price),
    low: Math.min(candle.low, price),
    close: price,
  }
}
