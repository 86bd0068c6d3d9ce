/*
 * Runs the real dashboard store against mocked gateway replies, a mocked calendar fetch and fake
 * timers. The tests follow a summary from request to figures: what stays after a failure, what is
 * dropped when the pair or the user changes, and how the calendar replaces the events card. Those
 * on the background refresh move the clock by hand and count the requests. Each test calls setUp
 * first, inside the session and the fresh Pinia that beforeEach prepares.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { dashboardService } from '@/core/services/api/dashboard'
import { beginSession, endSession } from '@/core/session'
import { RequestError } from '@/core/utils/requestError'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useEconomicEventsStore } from '@/features/market-data/stores/economicEventsStore'
import { useDashboardStore } from './dashboardStore'

/**
 * Moving the clock by nothing still lets pending promise callbacks run, without reaching the next
 * poll.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)
const card = (accuracy: number) => ({ signal_quality: { accuracy, status: 'healthy' } })

function setUp() {
  vi.spyOn(useAuthStore(), 'isAuthenticated', 'get').mockReturnValue(true)
  const calendar = useEconomicEventsStore()
  // fetchEvents resolves without touching the calendar, so a test sets its events and error by
  // hand.
  vi.spyOn(calendar, 'fetchEvents').mockResolvedValue()
  const getSummary = vi.spyOn(dashboardService, 'getDashboardSummary').mockResolvedValue(card(85))
  const getHealth = vi.spyOn(dashboardService, 'getDashboardHealth').mockResolvedValue({
    services: { candles: { status: 'healthy' }, news: { status: 'error' } },
  })
  return { dashboard: useDashboardStore(), calendar, getSummary, getHealth }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  setActivePinia(createPinia())
  beginSession('ann')
  return () => {
    endSession()
    vi.useRealTimers()
  }
})

describe('the summary', () => {
  it('keeps the last good figures and says why newer ones failed to come', async () => {
    const { dashboard, getSummary } = setUp()
    expect([dashboard.signalQualityAccuracy, dashboard.riskLevel]).toEqual(['N/A', 'Unknown'])
    await dashboard.fetchDashboardSummary()
    getSummary.mockRejectedValueOnce(
      new RequestError({ message: 'status 503', status: 503, data: { detail: 'Maintenance' } }),
    )
    await dashboard.fetchDashboardSummary()
    expect(dashboard.signalQualityAccuracy).toBe('85')
    expect(dashboard.error).toBe('Maintenance')
    expect(dashboard.isLoading).toBe(false)
  })

  it('never shows the figures of a pair that was left', async () => {
    const { dashboard, getSummary } = setUp()
    // Holds the euro reply back until the test hands it over, after the active pair has changed.
    let answerEuro = (_reply: object) => {}
    getSummary.mockReturnValueOnce(new Promise((resolve) => (answerEuro = resolve)))
    const euro = dashboard.fetchDashboardSummary('EUR_USD')
    dashboard.activeSymbol = 'GBP_USD'
    answerEuro(card(1))
    await euro
    expect(dashboard.summary).toBeNull()

    // Now EUR_USD has figures and the request for GBP_USD fails: the accuracy of 85 belongs to the
    // pair that was left, so N/A is shown.
    await dashboard.fetchDashboardSummary('EUR_USD')
    getSummary.mockRejectedValueOnce(new Error('no network'))
    await dashboard.fetchDashboardSummary('GBP_USD')
    expect(dashboard.signalQualityAccuracy).toBe('N/A')
  })

  it('takes its events from the calendar of the day', async () => {
    const { dashboard, calendar, getSummary } = setUp()
    getSummary.mockResolvedValueOnce({ ...card(85), economic_events: { total: 7 } })
    await dashboard.fetchDashboardSummary()
    // A calendar with an error leaves the card of the summary in place, so its total of 7 stays.
    calendar.error = 'no network'
    await dashboard.fetchEconomicEvents()
    expect(dashboard.economicEventsTotal).toBe(7)

    calendar.error = null
    const event = { title: 'CPI', country: 'US', date: new Date().toISOString(), impact: 'high' }
    // The totals count all four events, while the list stops at three. '1.5%' gives 1.5, and 0 and
    // 'n/a' give null; the missing currency becomes USD.
    calendar.events = ['1.5%', 0, 'n/a', '2'].map((forecast, index) => ({
      ...event,
      id: String(index),
      forecast,
      previous: null,
      actual: null,
      currency: null,
      unit: null,
      description: null,
      url: null,
      source: '',
      watched: false,
    }))
    await dashboard.fetchEconomicEvents()
    expect([dashboard.economicEventsTotal, dashboard.economicEventsHighImpact]).toEqual([4, 4])
    expect(dashboard.economicEventsList).toMatchObject([
      { forecast: 1.5, currency: 'USD', impact: 'HIGH' },
      { forecast: null },
      { forecast: null },
    ])
    expect(dashboard.signalQualityAccuracy).toBe('85')
  })
})

describe('the background refresh', () => {
  it('starts with one load for all who ask and renews it until the last claim ends', async () => {
    const { dashboard, getSummary, getHealth } = setUp()
    void dashboard.acquireAutoRefresh()
    // The first load is already under way for EUR_USD, so this call joins it and its own pair is
    // not requested.
    void dashboard.initializeDashboard('GBP_USD')
    await settle()
    expect(getSummary.mock.calls).toEqual([['EUR_USD']])
    expect([dashboard.healthyServicesCount, dashboard.totalServicesCount]).toEqual([1, 2])

    await dashboard.initializeDashboard()
    expect(getHealth).toHaveBeenCalledTimes(1)
    dashboard.activeSymbol = 'GBP_USD'
    // The poll asks for the pair that is active when it runs, not the one the refresh started
    // with.
    await vi.advanceTimersByTimeAsync(30_000)
    expect(getSummary.mock.calls.slice(1)).toEqual([['GBP_USD']])
    dashboard.releaseAutoRefresh()
    await vi.advanceTimersByTimeAsync(60_000)
    expect(getSummary).toHaveBeenCalledTimes(2)
  })

  it('runs at any period when started by hand', async () => {
    const { dashboard, getSummary } = setUp()
    dashboard.startAutoRefresh(60_000)
    await vi.advanceTimersByTimeAsync(59_000)
    expect(getSummary).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1000)
    expect(getSummary).toHaveBeenCalledTimes(1)
    dashboard.stopAutoRefresh()
    expect(vi.getTimerCount()).toBe(0)
  })

  it('begins anew for another user and leaves him nothing of the first', async () => {
    const { dashboard, getSummary } = setUp()
    let answerAnn = (_reply: object) => {}
    getSummary.mockReturnValueOnce(new Promise((resolve) => (answerAnn = resolve)))
    void dashboard.acquireAutoRefresh()
    // The first user's session ends with the request still open. The next user's load must not
    // join it, and the late accuracy of 1 must not replace the new 85.
    endSession()
    beginSession('ben')
    const loaded = dashboard.initializeDashboard()
    answerAnn(card(1))
    await loaded
    expect(dashboard.signalQualityAccuracy).toBe('85')

    // The figures outlast the end of a session and go once a different user begins one.
    endSession()
    beginSession('ben')
    expect(dashboard.summary).not.toBeNull()
    endSession()
    beginSession('ann')
    expect(dashboard.summary).toBeNull()
    expect(dashboard.hasInitialized).toBe(false)
  })
})
