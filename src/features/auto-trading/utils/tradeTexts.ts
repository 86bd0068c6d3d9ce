/*
 * Turns trade values into short texts for display, with a dash wherever a value is null. The
 * functions keep no state and need no order of calls; those that take a TradeRecord read only its
 * pair or its side.
 */
import { toPairName, priceText } from '@/core/utils/pairs'
import type { TradeRecord } from './tradeRecord'

/**
 * Compares calendar days in the user's time zone, so 23:59 yesterday isn't today, even two minutes
 * later.
 */
const isToday = (time: number) => new Date(time).toDateString() === new Date().toDateString()

/** The time alone for today, with its date for other days. */
export function formatActivityTime(time: number | null): string {
  if (time === null) return '—'
  const clock = { hour: '2-digit', minute: '2-digit' } as const
  return isToday(time)
    ? new Date(time).toLocaleTimeString('en-US', clock)
    : new Date(time).toLocaleString(undefined, { month: 'short', day: 'numeric', ...clock })
}

const shortly = { dateStyle: 'short', timeStyle: 'short' } as const

export const formatDateTime = (time: number | null) =>
  time === null ? '—' : new Date(time).toLocaleString(undefined, shortly)

export const formatUnits = (units: number | null) => units?.toLocaleString() ?? '—'

export const formatInstrument = (instrument: string) => (instrument ? toPairName(instrument) : '—')

export const formatPrice = ({ instrument }: TradeRecord, price: number | null) =>
  priceText(price, instrument, '—')

export const formatPips = (pips: number | null) =>
  pips === null ? '— Pips' : `${pips.toFixed(1)} Pips`

export function getTradeSideLabel({ side }: TradeRecord): string {
  if (side === null) return '—'
  return side === 'long' ? 'Long' : 'Short'
}

export type Tone = 'good' | 'bad' | undefined

/**
 * Zero is as neutral as null, since both are falsy.
 */
export function toneOf(result: number | null): Tone {
  if (!result) return undefined
  return result > 0 ? 'good' : 'bad'
}
