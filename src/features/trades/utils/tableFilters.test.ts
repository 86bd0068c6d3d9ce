/*
 * Runs each filter over four trades and compares the ids that are left, in their order. The rows
 * spell side and status differently, so the filters are tested on what readTrade makes of them.
 */
import { expect, test } from 'vitest'
import { readTrade } from '@/features/auto-trading/utils/tradeRecord'
import { filterTable, noFilters, type TableFilters } from './tableFilters'

/**
 * The second and third trade open one second apart on either side of midnight UTC; the fourth has
 * no opening time, so any date bound leaves it out.
 */
const trades = [
  { id: 'a', direction: 'BUY', open_time: '2027-01-04T00:00:00Z', status: 'closed', pnl: 5 },
  { id: 'b', side: 'short', open_time: '2027-01-04T23:59:59Z', status: 'CLOSED', pnl: -5 },
  { id: 'c', side: 'long', open_time: '2027-01-05T00:00:00Z', status: 'open', pnl: 0 },
  { id: 'd', status: 'cancelled', instrument: 'EUR_USD' },
].map((row, index) => readTrade(row, index))

test.each<[Partial<TableFilters>, string]>([
  [{}, 'abcd'],
  [{ dateFrom: '2027-01-04', dateTo: '2027-01-04' }, 'ab'],
  [{ dateFrom: '2027-01-05' }, 'c'],
  [{ dateTo: '2027-01-03' }, ''],
  [{ direction: 'BUY' }, 'ac'],
  [{ direction: 'SELL' }, 'b'],
  [{ status: 'closed' }, 'ab'],
  [{ instrument: 'EUR_USD' }, 'd'],
  [{ pnlRange: 'profit' }, 'a'],
  [{ pnlRange: 'loss', direction: 'BUY' }, ''],
])('of four trades %j leaves "%s"', (filters, expected) => {
  const left = filterTable(trades, { ...noFilters, ...filters })
  expect(left.map(({ tradeId }) => tradeId).join('')).toBe(expected)
})
