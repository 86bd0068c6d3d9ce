/*
 * Runs the health store on fake timers against a table of prepared answers. The table is read at
 * each request, so a test changes the gateway's state by editing an entry between checks. One test
 * leads the overall status from degraded to operational to outage, the other lets an outdated
 * reply arrive late.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { answerRequests, Failure } from '@/core/services/api/answerRequests.fixture'
import { apiClient } from '@/core/services/api/client'
import { useHealthStore } from './healthStore'

type Health = ReturnType<typeof useHealthStore>

let health: Health
let answers: Record<string, unknown>

beforeEach(() => {
  vi.useFakeTimers()
  for (const level of ['info', 'warn', 'error'] as const) {
    vi.spyOn(console, level).mockImplementation(() => {})
  }
  setActivePinia(createPinia())
  health = useHealthStore()
  answers = {
    '/api/v1/system/health': { status: 'success', details: { version: '2' } },
    '/api/v1/market/health': { status: 'healthy', services: { ticks: 'up' } },
    '/api/v1/dashboard/health': new Failure(503),
  }
  answerRequests(apiClient, ({ url }) => answers[url])
})
afterEach(() => vi.useRealTimers())

it('is operational once all three channels are, and keeps the details of better times', async () => {
  expect(health.overallStatus).toBe('degraded')
  await health.checkAllHealth()
  // Backend and market data are healthy now, but the tick stream has not reported: two of three.
  expect(health.overallStatus).toBe('degraded')
  health.setWebSocketStatus(true)
  expect(health.healthStatus).toBe('All systems operational')

  answers['/api/v1/system/health'] = new Failure(500, 'Database is down')
  // The dashboard, which is asked next, still answers 503, so market data has no source left.
  answers['/api/v1/market/health'] = new Failure(404)
  health.setWebSocketStatus(false)
  await health.checkAllHealth()
  expect(health.overallStatus).toBe('outage')
  expect(health.backend).toMatchObject({ error: 'Database is down', details: { version: '2' } })
  expect(health.marketData.error).toBe('Market data provider is unreachable.')

  answers['/api/v1/dashboard/health'] = { status: 'success', services: { candles: 'up' } }
  await health.checkMarketDataHealth()
  expect(health.marketData).toMatchObject({
    healthy: true,
    error: null,
    details: { candles: 'up' },
  })
})

it('shows a recovery although an older check still hangs, and for good', async () => {
  let giveUp: (answer: Failure) => void = () => {}
  // Stays pending until giveUp is called, which keeps the first check open.
  answers['/api/v1/system/health'] = new Promise((resolve) => (giveUp = resolve))
  const release = health.startMonitoring()
  await vi.advanceTimersByTimeAsync(0)
  answers['/api/v1/system/health'] = { status: 'healthy' }
  // One interval later the next check asks again and gets the healthy answer.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(health.backend.healthy).toBe(true)

  // The first check fails only now, after the newer one succeeded, and must not undo its result.
  giveUp(new Failure(504))
  await vi.advanceTimersByTimeAsync(0)
  expect(health.backend.healthy).toBe(true)
  release()
  expect(vi.getTimerCount()).toBe(0)
})
