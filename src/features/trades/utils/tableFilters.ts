/*
 * Filters the trades of a table. The filters that are set must all pass, and noFilters is the
 * start to spread changes over, as it is frozen.
 */
import type { TradeRecord } from '@/features/auto-trading/utils/tradeRecord'

/** An empty text turns its filter off. */
export interface TableFilters {
  status: '' | 'open' | 'closed' | 'cancelled'
  direction: '' | 'BUY' | 'SELL'
  instrument: string
  /** YYYY-MM-DD, as the whole UTC day. */
  dateFrom: string
  /**
   * Inclusive: a trade opened at 23:59:59 UTC on this day still passes.
   */
  dateTo: string
  pnlRange: '' | 'profit' | 'loss'
}

export const noFilters: Readonly<TableFilters> = Object.freeze({
  status: '',
  direction: '',
  instrument: '',
  dateFrom: '',
  dateTo: '',
  pnlRange: '',
})

/**
 * The filter speaks of orders, the records of positions.
 */
const sides = { BUY: 'long', SELL: 'short' } as const
/**
 * False without a time, so such a trade fails once a date bound is set. Texts of this form compare
 * in the order of time.
 */
const dayOf = (time: number | null) => time !== null && new Date(time).toISOString().slice(0, 10)

export function filterTable(
  trades: readonly TradeRecord[],
  { status, direction, instrument, dateFrom, dateTo, pnlRange }: TableFilters,
): readonly TradeRecord[] {
  return trades.filter((trade) => {
    const day = dayOf(trade.openTime)
    // An unknown result counts as zero, which is neither profit nor loss.
    const pnl = trade.pnl ?? 0
    return (
      (!status || trade.state === status) &&
      (!direction || trade.side === sides[direction]) &&
      (!instrument || trade.instrument === instrument) &&
      (!dateFrom || (day && day >= dateFrom)) &&
      (!dateTo || (day && day <= dateTo)) &&
      (!pnlRange || (pnlRange === 'profit' ? pnl > 0 : pnl < 0))
    )
  })
}
