/*
 * Turns untyped gateway rows into gainers and losers with defaults filled in, and filters both
 * lists by the same limits. The signed text of `changePercent` is kept for display and only parsed
 * when a number is needed.
 */
import { toNumber } from '@/core/utils/numbers'
import { isRecord } from '@/core/utils/records'

export interface MarketMover {
  id: string
  symbol?: string
  price: number
  /** Signed, as the gateway writes it: "+0.0012". */
  change: string
  /** Signed: "+0.45%". */
  changePercent: string
  pips?: number
  pipsText?: string
  volume?: number
  high?: number
  low?: number
  category: string
}

export interface MoversLists {
  gainers: MarketMover[]
  losers: MarketMover[]
}

export interface MoversFilter {
  category?: string
  minChangePercent?: number
  maxChangePercent?: number
  minVolume?: number
}

/**
 * Zero and NaN become empty text, like values of other types, so the `||` fallbacks of `toMovers`
 * apply to them too.
 */
const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value || '') : ''
const optionalNumber = (value: unknown) => toNumber(value) ?? undefined

export function toMovers(rows: readonly unknown[], side: 'gainer' | 'loser'): MarketMover[] {
  const sign = side === 'gainer' ? '+' : '-'
  return rows.filter(isRecord).map((row, i) => {
    // The instrument stands in for an absent symbol. Without either, the id falls back to the side
    // and the row's index after non-records are dropped, as in `gainer-0`.
    const symbol = textOf(row.symbol) || textOf(row.instrument) || undefined
    return {
      id: textOf(row.id) || `${side}-${symbol ?? i}`,
      symbol,
      price: toNumber(row.price) ?? 0,
      change: textOf(row.change) || `${sign}0.0000`,
      changePercent: textOf(row.changePercent) || `${sign}0.00%`,
      pips: optionalNumber(row.pips),
      pipsText: textOf(row.pipsText) || undefined,
      volume: optionalNumber(row.volume || undefined),
      high: optionalNumber(row.high || undefined),
      low: optionalNumber(row.low || undefined),
      category: textOf(row.category) || 'major',
    }
  })
}

/**
 * Parsing stops at the percent sign, so "+0.45%" gives 0.45. Text without a leading number gives
 * NaN, which fails any bound that is set.
 */
export function percentOf({ changePercent }: MarketMover): number {
  return Number.parseFloat(changePercent)
}

/** Percentages are sizes of a move, whichever way it went. */
export function filterMovers({ gainers, losers }: MoversLists, filter: MoversFilter): MoversLists {
  const { category, minChangePercent, maxChangePercent, minVolume } = filter
  const passes = (direction: 1 | -1) => (mover: MarketMover) => {
    // Multiplying by -1 turns a loser's -0.60 into 0.60, so a minimum of 0.5 suits both lists.
    // Bounds are inclusive, and an unknown volume counts as 0.
    const percent = direction * percentOf(mover)
    return (
      (!category || mover.category === category) &&
      (minChangePercent === undefined || percent >= minChangePercent) &&
      (maxChangePercent === undefined || percent <= maxChangePercent) &&
      (minVolume === undefined || (mover.volume ?? 0) >= minVolume)
    )
  }
  return { gainers: gainers.filter(passes(1)), losers: losers.filter(passes(-1)) }
}
