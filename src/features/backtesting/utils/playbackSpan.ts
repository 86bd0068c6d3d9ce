import type { Candles } from '@/core/types/candles'

const DAY = 86_400
/** What a replay shows from its start, so that nobody begins on an empty chart. */
const LEAD_IN = 60

/** YYYY-MM-DD, both days included. */
export interface PlaybackPeriod {
  startDate: string
  endDate: string
}

/** The newest candle that a time (UTC seconds) knows of; the first one when it lies before them all. */
export function candleIndexAt(candles: Candles, time: number): number {
  let low = 0
  let high = candles.length - 1
  while (low < high) {
    const middle = (low + high + 1) >> 1
    if (candles[middle]!.time <= time) low = middle
    else high = middle - 1
  }
  return low
}

/** Between which candles a period is played: all of them when none, or no period, is known. */
export function playbackSpan(candles: Candles, period: PlaybackPeriod | null) {
  const from = Date.parse(period?.startDate ?? '') / 1000
  const until = Date.parse(period?.endDate ?? '') / 1000 + DAY
  const start = candles.findIndex(({ time }) => time >= from)
  const end = candles.findLastIndex(({ time }) => time < until)
  const isKnown = start >= 0 && end > start
  const last = isKnown ? end : candles.length - 1
  return { first: Math.max(isKnown ? start : 0, Math.min(LEAD_IN, last >> 1)), last }
}
