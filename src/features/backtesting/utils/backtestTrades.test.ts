/*
 * Feeds three trades with differing field names and gaps through `readTradeRows` and checks that
 * they come out in one shape.
 */
import { expect, test } from 'vitest'
import { readTradeRows } from './backtestTrades'

test('reads the trades of every engine, and makes nothing up', () => {
  const [first, second, third] = readTradeRows({
    trade_history: [
      { id: 7, side: 'BUY', entryDate: '2026-01-01', entryPrice: '1.1', profit: -3, history: [1] },
      { direction: 'short', entry_time: 1_700_000_000, entry_price: 0, exit_reason: 'stop_loss' },
      { type: 'Long', pnl: 0 },
    ],
  })
  // Compared in full, so a `history` that was carried along would fail here.
  expect(first).toEqual({
    ...{ id: '7', type: 'BUY', direction: 'long' },
    ...{ entry_time: '2026-01-01', exit_time: null, entry_price: 1.1, exit_price: null },
    ...{ stop_loss_price: null, take_profit_price: null, pnl: -3, exit_reason: '' },
  })
  // The id is made from index 1, and a price of 0 is kept apart from a missing one.
  expect(second).toMatchObject({ id: 'bt-1', type: 'SELL', entry_price: 0, pnl: null })
  expect(third).toMatchObject({ direction: 'long', pnl: 0 })
})
