/*
 * Runs the economic calendar store against a mocked service, a fake clock and a fresh Pinia. The
 * tests move the clock and count the requests to learn when the store loads, follows a watched
 * release or falls silent. `actual` and `release` shape the answers, and local storage carries the
 * calendar from one store to the next within a test.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { analysisService } from '@/core/services/api/analysis'
import { beginSession, endSession } from '@/core/session'
import { useEconomicEventsStore } from './economicEventsStore'

const MINUTE_MS = 60_000
const NOW = Date.parse('2026-03-02T12:00:00Z')

/**
 * The mock reads `actual` and `release` at every call, so a test can change the next answer
 * midway.
 */
let actual: string | null
let release: number
let getEconomicEvents: MockInstance<typeof analysisService.getEconomicEvents>
let collect: MockInstance<typeof analysisService.collectEconomicEvents>

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // A calendar left by an earlier test would otherwise count as stored.
  localStorage.clear()
  actual = null
  release = NOW + 20 * MINUTE_MS
  getEconomicEvents = vi.spyOn(analysisService, 'getEconomicEvents').mockImplementation(() => {
    const event_date = new Date(release).toISOString()
    const event = { event_id: 7, event_name: 'CPI', event_date, impact_level: 'High', actual }
    return Promise.resolve({ data: { events: [event] } })
  })
  collect = vi.spyOn(analysisService, 'collectEconomicEvents').mockResolvedValue({})
  setActivePinia(createPinia())
  beginSession('anna')
})

afterEach(() => {
  // The session ends while the fake clock still runs, so that timers begun on it are also ended on
  // it.
  endSession()
  vi.useRealTimers()
})

it('follows a watched release closely until its figure is out', async () => {
  const calendar = useEconomicEventsStore()
  await calendar.fetchEvents()
  expect(calendar.toggleWatch('7')).toBe(true)
  expect(calendar.watchPollingActive).toBe(true)
  await vi.advanceTimersByTimeAsync(90_000)
  // One request comes with the watch and one after 90 seconds.
  expect(collect).toHaveBeenCalledTimes(2)

  // A figure of zero is a figure too, and must end the polling like any other.
  actual = '0'
  await vi.advanceTimersByTimeAsync(90_000)
  expect(calendar).toMatchObject({ watchPollingActive: false, events: [{ actual: '0' }] })
  // Ten more rounds pass, and the count stays at the three requests made before.
  await vi.advanceTimersByTimeAsync(10 * 90_000)
  expect(collect).toHaveBeenCalledTimes(3)
})

it('stops following at sign-out and when the release is long past', async () => {
  const calendar = useEconomicEventsStore()
  await calendar.fetchEvents()
  calendar.toggleWatch('7')
  endSession()
  await vi.advanceTimersByTimeAsync(5 * MINUTE_MS)
  expect(collect).toHaveBeenCalledTimes(1)

  beginSession('anna')
  // The watch has outlived the sign-out: polling resumes without another toggle.
  calendar.syncWatchPolling()
  expect(calendar.watchPollingActive).toBe(true)
  // The clock now stands 65 minutes after the start and 45 after the release. `actual` is still
  // null, so time alone ends the polling.
  await vi.advanceTimersByTimeAsync(60 * MINUTE_MS)
  expect(calendar.watchPollingActive).toBe(false)
})

it('shows the stored calendar at a start and loads only when that is old', async () => {
  await useEconomicEventsStore().fetchEvents()
  // Imitates a restart: a new Pinia forgets everything in memory, while local storage stays.
  const restart = async () => {
    setActivePinia(createPinia())
    const calendar = useEconomicEventsStore()
    await calendar.initialize()
    return calendar
  }
  // After 10 minutes the stored calendar suffices, and the request count stays at one.
  vi.setSystemTime(NOW + 10 * MINUTE_MS)
  expect((await restart()).events).toMatchObject([{ title: 'CPI', impact: 'high' }])
  expect(getEconomicEvents).toHaveBeenCalledTimes(1)

  vi.setSystemTime(NOW + 20 * MINUTE_MS)
  // After 20 minutes a load is tried. It fails, and the old events stay on show beside the error.
  getEconomicEvents.mockRejectedValueOnce(new Error('no network'))
  expect(await restart()).toMatchObject({ events: [{ title: 'CPI' }], error: 'no network' })

  // After 25 hours the stored events are too old to show even when the load fails.
  vi.setSystemTime(NOW + 25 * 60 * MINUTE_MS)
  getEconomicEvents.mockRejectedValueOnce(new Error('no network'))
  expect((await restart()).events).toEqual([])
})

it('lets everybody who asks at the same time wait for one request', async () => {
  const calendar = useEconomicEventsStore()
  // Deliberately not awaited, so that `fetchEvents` arrives while the first request is still under
  // way.
  void calendar.initialize()
  await calendar.fetchEvents()
  expect(calendar.events).toHaveLength(1)
  expect(getEconomicEvents).toHaveBeenCalledTimes(1)
  expect(calendar.debugState()).toMatchObject({
    eventsCount: 1,
    isCacheValid: true,
    cacheAgeMinutes: 0,
    weekEventsDebug: [{ parsedDate: new Date(release).toISOString(), isInWeek: true }],
  })
})

it('refreshes every quarter of an hour while somebody holds it', async () => {
  const calendar = useEconomicEventsStore()
  calendar.acquireBackgroundRefresh()
  await vi.advanceTimersByTimeAsync(45 * MINUTE_MS)
  // One request at the start and one each after 15, 30 and 45 minutes.
  expect(getEconomicEvents).toHaveBeenCalledTimes(4)
  // It is 12:45 by now, and the only release was due at 12:20.
  expect(calendar.upcomingCount).toBe(0)
  calendar.releaseBackgroundRefresh()
  await vi.advanceTimersByTimeAsync(45 * MINUTE_MS)
  expect(getEconomicEvents).toHaveBeenCalledTimes(4)
})
