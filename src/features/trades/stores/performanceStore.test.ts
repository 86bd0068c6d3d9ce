/*
 * Tests the performance store against mocked trading and dashboard services, within a session that
 * is begun before each test and ended after it. One test checks how the figures are derived from
 * the responses, the other what remains after a failed load and after a change of user.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { dashboardService } from '@/core/services/api/dashboard'
import { tradingService } from '@/core/services/api/trading'
import { beginSession, endSession } from '@/core/session'
import { RequestError } from '@/core/utils/requestError'
import { usePerformanceStore } from './performanceStore'

/**
 * Closed just now, so that the first two rows count as recent whenever the tests run.
 */
const close_time = new Date().toISOString()
/**
 * Only the first two rows are expected to count: 30 and -10 make 20 over two trades, an average of
 * 10 with half of them won. The open trade and the one closed in 2020 are left out.
 */
const rows = [
  { id: 1, instrument: 'EUR_USD', side: 'BUY', profit_loss: 30, close_time },
  { id: 2, instrument: 'EUR_USD', side: 'sell', profit_loss: -10, close_time },
  { id: 3, instrument: 'EUR_USD', status: 'open' },
  { id: 4, instrument: 'EUR_USD', profit_loss: 99, close_time: '2020-01-01T00:00:00Z' },
]

beforeEach(() => {
  setActivePinia(createPinia())
  beginSession('ada')
  vi.spyOn(tradingService, 'getTrades').mockResolvedValue({ status: 'success', data: rows })
  // The win rate arrives as text and is expected as a number. The only equity point has no time,
  // and the curve is expected to be empty.
  vi.spyOn(dashboardService, 'getPortfolioPerformance').mockResolvedValue({
    status: 'success',
    data: { total_trades: 2, win_rate: '50', total_pnl: 20, equity_curve: [{ equity: 1 }] },
  })
})
afterEach(endSession)

test('reads what the gateway tells, and makes nothing up for the rest', async () => {
  const store = usePerformanceStore()
  await store.loadPerformanceData()
  expect(store.metrics).toMatchObject({ winRate: 50, avgTrade: 10, sharpeRatio: null })
  expect(store.recentTrades.map(({ side, units }) => [side, units])).toEqual([
    ['long', null],
    ['short', null],
  ])
  expect(store.instrumentPerformance).toEqual([
    { instrument: 'EUR_USD', totalTrades: 2, winRate: '50%', pnl: 20 },
  ])
  expect(store.equityCurve).toEqual([])
})

test('keeps the figures through an outage, but not for another user', async () => {
  const store = usePerformanceStore()
  await store.loadPerformanceData()
  const readAt = store.lastUpdated
  // Only the trades fail; the dashboard mock still answers, and yet the load as a whole reports
  // false.
  vi.mocked(tradingService.getTrades).mockRejectedValue(new RequestError({ message: 'Down' }))
  expect(await store.loadPerformanceData()).toBe(false)
  expect([store.error, store.lastUpdated]).toEqual(['Down', readAt])
  expect(store.recentTrades).toHaveLength(2)

  // Nothing is loaded after the switch, so the change of session alone has to empty the store.
  beginSession('ben')
  expect([store.recentTrades, store.lastUpdated, store.error]).toEqual([[], null, null])
})
