/*
 * Turns trades into the arrows that a chart draws on its candles. The first step picks the trades
 * with at least one end among the candles and finds the bars; the second gives each end its look
 * and text. An end outside the candles stays null between the two and gets no marker.
 */
import type { Candles } from '@/core/types/candles'
import { toChartTime } from '@/core/utils/chartTime'
import { barAtTime } from '@/features/charting/utils/barTimes'
import type { BarMarker } from '@/features/charting/utils/chartKit'
import type { BacktestTrade } from './backtestTrades'

const MOST_TRADES = 100

const ENTRY_LOOK = {
  BUY: { position: 'belowBar', shape: 'arrowUp', color: '#06b6d4' },
  SELL: { position: 'aboveBar', shape: 'arrowDown', color: '#0ea5e9' },
} as const

const EXIT_PLACE = {
  BUY: { position: 'aboveBar', shape: 'arrowDown' },
  SELL: { position: 'belowBar', shape: 'arrowUp' },
} as const

/** The newest trades that these candles show, each `period` seconds long, and their bars. */
export function tradesInSight(trades: readonly BacktestTrade[], candles: Candles, period: number) {
  const [oldest, newest] = [candles[0], candles.at(-1)]
  if (!oldest || !newest) return []

  /** The bar that a time belongs to; null before and after the candles, where nothing marks it. */
  function barOf(time: unknown): BarMarker['time'] | null {
    const seconds = toChartTime(time)
    if (seconds === null || seconds < oldest!.time || seconds >= newest!.time + period) return null
    // A time inside the last bar lies after its opening, so it is held to that opening before the
    // search.
    const bar = Math.floor(barAtTime(candles, Math.min(seconds, newest!.time), period))
    return candles[bar]!.time as BarMarker['time']
  }

  const found = []
  // Going backwards lets the loop stop at the limit with the latest trades in hand, provided that
  // they are listed oldest first. The reversal at the end restores that order.
  for (let i = trades.length - 1; i >= 0 && found.length < MOST_TRADES; i--) {
    const trade = trades[i]!
    const [entry, exit] = [barOf(trade.entry_time), barOf(trade.exit_time)]
    if (entry !== null || exit !== null) found.push({ trade, entry, exit })
  }
  return found.reverse()
}

export function tradeMarkers(shown: ReturnType<typeof tradesInSight>): BarMarker[] {
  // Sorting is needed because trades can overlap: one may end after the next has begun. At equal
  // times the ids decide, which puts "entry-a" before "exit-a".
  return shown
    .flatMap(({ trade, entry, exit }) => {
      const { id, type } = trade
      const markers: BarMarker[] = []
      if (entry !== null) {
        // A replay doesn't tell how a trade is going to end.
        const result = exit === null ? '' : signed(trade.pnl)
        markers.push({ ...ENTRY_LOOK[type], time: entry, id: `entry-${id}`, text: `IN${result}` })
      }
      if (exit !== null) {
        markers.push({ ...EXIT_PLACE[type], ...exitLook(trade), time: exit, id: `exit-${id}` })
      }
      return markers
    })
    .sort((a, b) => a.time - b.time || a.id!.localeCompare(b.id!))
}

function signed(pnl: number | null): string {
  // Negative numbers bring their own sign: 12.34 gives " +12.3" and -5 gives " -5.0".
  return pnl === null ? '' : ` ${pnl >= 0 ? '+' : ''}${pnl.toFixed(1)}`
}

/**
 * The order of the tests matters. A take-profit reason wins whatever the result, and a gain is
 * tested before the stop, so a stop that closed at +5 reads OUT in green and only one without a
 * gain reads SL.
 */
function exitLook({ exit_reason, pnl }: BacktestTrade): { color: string; text: string } {
  const reason = exit_reason.toUpperCase()
  if (/TAKE_PROFIT|TP/.test(reason)) return { color: '#22c55e', text: 'TP' }
  if (pnl !== null && pnl > 0) return { color: '#22c55e', text: 'OUT' }
  if (/STOP|SL/.test(reason)) return { color: '#f59e0b', text: 'SL' }
  return { color: pnl !== null && pnl < 0 ? '#ef4444' : '#a855f7', text: 'OUT' }
}
