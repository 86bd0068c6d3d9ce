/*
 * Checks that readTrade brings rows with different field names to one record, and that pipsOf
 * counts from prices alone. Each case lists only the fields that matter to it, since toMatchObject
 * ignores the others.
 */
import { expect, test } from 'vitest'
import { pipsOf, readTrade } from './tradeRecord'

const opened = '2027-01-01T10:00:00Z'
const closed = '2027-01-01T12:00:00Z'

test.each([
  [
    'the history',
    {
      id: 7,
      instrument: 'EUR/USD',
      direction: 'SELL',
      units: '1000',
      open_price: '1.1050',
      close_price: 1.1,
      profit_loss: 5,
      status: 'closed',
      open_time: opened,
      close_time: closed,
    },
    { tradeId: '7', side: 'short', state: 'closed', pnl: 5, openPrice: 1.105, closePrice: 1.1 },
  ],
  [
    "the broker's positions",
    {
      position_id: 'p1',
      instrument: 'EUR_USD',
      units: -2000,
      average_price: 1.105,
      current_price: 1.106,
      unrealized_pnl: -2,
      entry_time: opened,
    },
    { tradeId: 'p1', side: 'short', units: 2000, state: 'open', pnl: -2, closeTime: null },
  ],
  [
    'an active trade without a result yet',
    { id: 5, status: 'ACTIVE', realized_pl: 0, unrealized_pl: 3 },
    { tradeId: '5', state: 'open', pnl: 3 },
  ],
  [
    "the broker's closed trades",
    { broker_trade_id: 3, side: 'long', realizedPL: '0', close_time: closed },
    { tradeId: '3', side: 'long', state: 'closed', pnl: 0, closeTime: Date.parse(closed) },
  ],
  [
    'a cancelled order with a result',
    { trade_id: ' ', id: 4, state: 'CANCELLED', profit_loss: 0 },
    { tradeId: '4', state: 'cancelled', side: null, units: null },
  ],
])('reads a row of %s', (_, row, expected) => {
  // Negative units make a short of positive size, a position without a status counts as open, and
  // a blank trade_id gives way to the id.
  expect(readTrade(row, 0)).toMatchObject(expected)
})

test('counts pips from both prices, and none without them', () => {
  const row = { instrument: 'USD_JPY', side: 'sell', open_price: 156.5, state: 'closed' }
  // A short from 156.5 to 156 gains 0.5, which is 50 pips of 0.01 for a yen pair.
  expect(pipsOf(readTrade({ ...row, close_price: 156 }, 0))).toBeCloseTo(50)
  // A profit of 50 is no substitute for the missing close price.
  expect(pipsOf(readTrade({ ...row, profit_loss: 50 }, 0))).toBeNull()
})
