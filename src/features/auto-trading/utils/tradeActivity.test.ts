/*
 * Checks how trades from the history and the broker are merged, summed up, grouped by day and cut
 * to a period. The rows go through readTrade first, so the tests also rely on how it reads ids,
 * states and times.
 */
import { expect, test } from 'vitest'
import { dailyResults, mergeTrades, tradesOfPeriod } from './tradeActivity'
import { readTrade } from './tradeRecord'
import { statsOf } from './tradingStats'

const trade = (row: Record<string, unknown>) => readTrade(row, 0)
/**
 * The close time doubles as the id.
 */
const closedAt = (close_time: string, pnl: number) =>
  trade({ id: close_time, state: 'closed', close_time, pnl })

test('lists each trade once, newest first, and completes it from both sources', () => {
  const history = [
    trade({ id: 1, state: 'closed', profit_loss: 5, close_time: '2027-01-01T10:00:00Z' }),
    trade({ id: 2, state: 'open', open_time: '2027-01-01T09:00:00Z' }),
  ]
  const broker = [
    trade({ broker_trade_id: '1', strategy_id: 'rsi', pnl: 4, close_time: '2027-01-01T10:00:00Z' }),
    trade({ broker_trade_id: '2', realized_pl: -3, close_time: '2027-01-01T12:00:00Z' }),
    trade({ trade_id: '3', open_time: '2027-01-01T11:00:00Z' }),
  ]
  // Trade 2 is open in the history but closed at the broker, so the closed record wins. Trade 1
  // keeps the history's 5 over the broker's 4 and takes only the missing strategy from there.
  expect(mergeTrades(history, broker)).toMatchObject([
    { tradeId: '2', state: 'closed', pnl: -3 },
    { tradeId: '3', state: 'open' },
    { tradeId: '1', pnl: 5, strategyId: 'rsi' },
  ])
})

test('keeps a trade open of which a part is closed, and lists the part', () => {
  const open = trade({ id: 1, state: 'open', units: 40 })
  const part = (close_time: string) =>
    trade({ id: 1, state: 'closed', units: 10, pnl: 2, close_time })
  const parts = [part('2027-01-01T12:00:00Z'), part('2027-01-01T11:00:00Z')]
  const merged = mergeTrades([open, ...parts], [open, ...parts])
  expect(merged.map(({ state, units }) => [state, units])).toEqual([
    ['closed', 10],
    ['closed', 10],
    ['open', 40],
  ])
  // The parts share one id, so withOwnKeys has to tell them apart by close time.
  expect(new Set(merged.map(({ key }) => key)).size).toBe(3)
  // The history knows only the open trade here, so the broker's closed part is added as a second
  // row.
  expect(mergeTrades([open], [open, parts[0]!])).toHaveLength(2)
})

// In the first case one win of three gives 33%, and 10 won against 5 lost gives 2. Without any
// loss, 999 stands in for the factor.
test.each([
  [[10, -5, 0], { totalTrades: 3, totalPnL: 5, winRate: '33%', profitFactor: 2 }],
  [[10, 5], { winRate: '100%', profitFactor: 999 }],
  [[0, 0], { winRate: '0%', profitFactor: 0 }],
  [[], { totalTrades: 0, winRate: '0%', profitFactor: 0 }],
])('sums up the results %j', (results, expected) => {
  const trades = results.map((pnl) => closedAt('2027-01-01T10:00:00Z', pnl))
  expect(statsOf(trades)).toMatchObject(expected)
})

test('counts by the UTC day, and leaves out of a period what has no time', () => {
  const trades = [closedAt('2027-01-01T23:30:00Z', 1), closedAt('2027-01-02T00:30:00Z', 2)]
  expect(dailyResults(trades)).toMatchObject([
    { date: '2027-01-01', pnl: 1 },
    { date: '2027-01-02', pnl: 2 },
  ])
  const timeless = trade({ id: 9, state: 'closed', pnl: 1 })
  const now = Date.parse('2027-01-08T23:45:00Z')
  // Seven days back from now is 23:45 on January 1, so the trade closed at 23:30 is just too old.
  expect(tradesOfPeriod([...trades, timeless], '1w', now)).toEqual([trades[1]])
  expect(tradesOfPeriod([timeless], 'all')).toEqual([timeless])
})
