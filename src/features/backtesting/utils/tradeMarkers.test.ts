/*
 * Checks the path from trades to chart markers: which trades are in sight, which bar each end
 * falls on, and what the markers say. The helpers count in hours from the first candle, so the
 * expected bars can be read off the trades.
 */
import { expect, it } from 'vitest'
import type { BacktestTrade } from './backtestTrades'
import { tradeMarkers, tradesInSight } from './tradeMarkers'

const HOUR = 3600
/**
 * Bars 0 to 199, one hour apart, starting 1000 hours after the epoch.
 */
const candles = Array.from({ length: 200 }, (_, hour) => ({
  ...{ open: 1, high: 1, low: 1, close: 1, volume: 0 },
  time: (hour + 1000) * HOUR,
}))
const at = (hour: number) => (hour + 1000) * HOUR

const trade = (entry: number, exit: number, more: Partial<BacktestTrade> = {}): BacktestTrade => ({
  ...{ id: 'a', type: 'BUY', direction: 'long', pnl: 12.34, exit_reason: '' },
  ...{ entry_price: 1, exit_price: 1, stop_loss_price: null, take_profit_price: null },
  ...{ entry_time: at(entry), exit_time: at(exit) },
  ...more,
})
const mark = (trades: BacktestTrade[], shown = candles) =>
  tradeMarkers(tradesInSight(trades, shown, HOUR))

it('marks a trade on the bars in which it began and ended', () => {
  // Hour 3.5 lies within bar 3 and 7.9 within bar 7, so both ends snap back to the opening of
  // their bars.
  const [entry, exit] = mark([trade(3.5, 7.9)])
  expect(entry).toMatchObject({ time: at(3), text: 'IN +12.3', position: 'belowBar' })
  expect(exit).toMatchObject({ time: at(7), text: 'OUT', position: 'aboveBar', color: '#22c55e' })
  expect(mark([trade(3, 7, { type: 'SELL' })])[0]).toMatchObject({ shape: 'arrowDown' })
})

it.each([
  ['take_profit', -1, 'TP', '#22c55e'],
  ['stop_loss', 5, 'OUT', '#22c55e'],
  ['stop_loss', -5, 'SL', '#f59e0b'],
  ['signal', -5, 'OUT', '#ef4444'],
  ['signal', null, 'OUT', '#a855f7'],
])('tells an exit by %s with %s as %s', (exit_reason, pnl, text, color) => {
  // The exit is second because markers are sorted by time.
  expect(mark([trade(1, 2, { exit_reason, pnl })])[1]).toMatchObject({ text, color })
})

it('leaves out what lies beside the candles, and says nothing of what is to come', () => {
  // Hour 200 is exactly where the last bar ends, and that moment no longer belongs to it.
  expect(mark([trade(-9, -5), trade(200, 210)])).toEqual([])
  // Five candles end at hour 5, before the exit at 7, so the entry stands alone and its result is
  // withheld.
  expect(mark([trade(3, 7)], candles.slice(0, 5))).toEqual([
    expect.objectContaining({ time: at(3), text: 'IN' }),
  ])
})

it('marks the newest hundred trades on show', () => {
  const trades = candles.map((_, i) => trade(i, i, { id: String(i) }))
  // A hundred trades with two markers each. Of trades 0 to 199 the first shown is 100; with 120
  // candles it is 20.
  expect(mark(trades)).toHaveLength(200)
  expect(mark(trades)[0]?.time).toBe(at(100))
  expect(mark(trades, candles.slice(0, 120))[0]?.time).toBe(at(20))
})
