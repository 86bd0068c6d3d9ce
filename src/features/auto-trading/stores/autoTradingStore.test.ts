/*
 * Tests the trading store against a pretend gateway whose list of sessions, kept in "running", is
 * the truth that the store has to find out. Answers to requests are set apart from that list, so
 * an answer can be lost, or be wrong, while a session runs or not. Time is faked, because the
 * store waits between its checks; a test has to move the clock, mostly through ended, before an
 * action can finish.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { dashboardService } from '@/core/services/api/dashboard'
import { tradingService } from '@/core/services/api/trading'
import { beginSession, endSession } from '@/core/session'
import { RequestError } from '@/core/utils/requestError'
import { useAutoTradingStore } from './autoTradingStore'

const success = { status: 'success', data: {} }
/**
 * An error without a status, as when no answer came back; the request may or may not have had its
 * effect.
 */
const silence = () => Promise.reject(new RequestError({ message: 'Network Error' }))

/** What the gateway lists. */
let running: { id: string; status: string }[]
/**
 * Set to false, it makes reading the list fail with status 503, which is not the same as an empty
 * list.
 */
let isListReadable: boolean

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  setActivePinia(createPinia())
  // The store keeps its setup and sends its requests under this user's id.
  beginSession('ada')
  running = []
  isListReadable = true
  // The list is copied for each reply, so a session pushed later can't slip into a list that was
  // already delivered.
  vi.spyOn(tradingService, 'getSessions').mockImplementation(() =>
    isListReadable
      ? Promise.resolve({ status: 'success', data: { sessions: [...running] } })
      : Promise.reject(new RequestError({ message: '', status: 503 })),
  )
  vi.spyOn(tradingService, 'getConfig').mockResolvedValue({})
  vi.spyOn(dashboardService, 'getRiskSettings').mockResolvedValue({})
})
afterEach(() => {
  endSession()
  vi.useRealTimers()
})

/** How an action ended, once all its checks are through. */
async function ended(action: Promise<unknown>): Promise<string> {
  // The handlers are attached before the clock moves; a rejection during those ten seconds would
  // otherwise count as unhandled.
  const outcome = action.then(
    () => 'done',
    (cause: Error) => cause.message,
  )
  await vi.advanceTimersByTimeAsync(10_000)
  return outcome
}

/**
 * The session joins the list before the answer is given, which is how a start can succeed although
 * its answer gets lost. Passing false for runs leaves the list as it was.
 */
const start = (answer: () => Promise<unknown>, runs = true) =>
  vi.spyOn(tradingService, 'startSession').mockImplementation(() => {
    if (runs) running.push({ id: `s${running.length + 1}`, status: 'running' })
    return answer()
  })

test.each([
  ['was confirmed', () => Promise.resolve(success), true, 'done'],
  ['ran although its answer got lost', silence, true, 'done'],
  ['was refused', () => Promise.resolve({ status: 'error', message: 'No' }), false, 'No'],
  ['got no answer and may still come', silence, false, expect.stringContaining('may be trading')],
])('a start that %s is told as what it is', async (_, answer, runs, expected) => {
  start(answer, runs)
  const store = useAutoTradingStore()
  expect(await ended(store.startAutoTrading(null))).toEqual(expected)
  // Whether trading is active follows the list, not the answer to the start.
  expect(store.isActive).toBe(runs)
})

test('a double click starts one session, and an unreadable list none', async () => {
  const request = start(() => Promise.resolve(success))
  const store = useAutoTradingStore()
  // The second call comes before the first has got anywhere, and both promises have to resolve
  // with a single request sent.
  const both = [store.startAutoTrading(null), store.startAutoTrading(null)]
  expect(await ended(Promise.all(both))).toBe('done')
  expect(request).toHaveBeenCalledTimes(1)

  // Without a readable list nobody can tell whether a session runs, so nothing may be sent. The
  // count stays at 1, and the session known from before is still shown as active, but marked as
  // not certain.
  isListReadable = false
  expect(await ended(store.startAutoTrading(null))).toContain('none was started')
  expect([request.mock.calls.length, store.isActive, store.areSessionsKnown]).toEqual([
    1,
    true,
    false,
  ])
})

test('a start is for the account that was shown, and for nobody once its user has left', async () => {
  const request = start(() => Promise.resolve(success))
  const store = useAutoTradingStore()
  store.setSelectedAccount('oanda_1')
  const first = store.startAutoTrading(null)
  // The account changes while the first start is still at its checks, before its request is sent.
  store.setSelectedAccount('oanda_2')
  expect(await ended(first)).toContain('Another account')

  void store.startAutoTrading(null)
  endSession()
  // The same user name again, so comparing names would not notice the change; the start has to be
  // tied to the session in which it was asked for.
  beginSession('ada')
  await vi.advanceTimersByTimeAsync(10_000)
  expect([request.mock.calls.length, store.isLoading]).toEqual([0, false])
})

test('a session that another device has started is not joined by a second one', async () => {
  const request = start(() => Promise.resolve(success))
  const store = useAutoTradingStore()
  // The store first learns that nothing runs. The session added afterwards can be found just by
  // reading the list again as part of the start.
  await ended(store.loadActiveSessions())
  // The status in capitals has to count as running too.
  running = [{ id: 's1', status: 'ACTIVE' }]
  expect(await ended(store.startAutoTrading(null))).toContain('already running')
  expect([request.mock.calls.length, store.isEnabled]).toEqual([0, true])
})

test('where a session has just ended or paused, none can be started at once', async () => {
  const store = useAutoTradingStore()
  // The first reading of each round shows a running session and the second shows it paused or
  // stopped; that change is what begins the waiting time.
  for (const status of ['paused', 'stopped']) {
    running = [{ id: 's1', status: 'running' }]
    await store.loadActiveSessions()
    running = [{ id: 's1', status }]
    await store.loadActiveSessions()
    expect(store.hasSettled).toBe(false)
    // Three seconds later, at the latest, a new start is possible again.
    await vi.advanceTimersByTimeAsync(3000)
    expect(store.hasSettled).toBe(true)
  }
})

// Each row pairs an answer with what really happened to the session. The outcome has to follow the
// list: a confirmed stop fails if the session runs on, and a lost answer is fine if it is gone.
test.each([
  ['confirmed, but the session runs on', () => Promise.resolve(success), false],
  ['refused with status 200', () => Promise.resolve({ status: 'error' }), false],
  ['lost, but the session is gone', silence, true],
])('a stop that was %s', async (_, answer, stops) => {
  running = [
    { id: 'a', status: 'running' },
    { id: 'b', status: 'paused' },
  ]
  vi.spyOn(tradingService, 'stopSession').mockImplementation((id) => {
    if (stops) running = running.filter((session) => session.id !== id)
    return answer()
  })
  const store = useAutoTradingStore()
  await ended(store.loadActiveSessions())
  expect(await ended(store.stopAutoTrading())).toBe(
    stops ? 'done' : 'The session is still running.',
  )
  // Stopping takes "a", the running one, and leaves the paused "b", so the store then reads as
  // paused. If the stop fails, both remain and "a" still trades.
  expect(store.activeSessions.map(({ id }) => id)).toEqual(stops ? ['b'] : ['a', 'b'])
  expect(store.isPaused).toBe(stops)
})

test('a pause is for the session that trades, not for one that is paused already', async () => {
  // The paused session comes first, so taking the first in the list would pause the wrong one.
  running = [
    { id: 'a', status: 'paused' },
    { id: 'b', status: 'running' },
  ]
  const pause = vi.spyOn(tradingService, 'pauseSession').mockImplementation((id) => {
    running = running.map((session) => (session.id === id ? { id, status: 'paused' } : session))
    return Promise.resolve(success)
  })
  const store = useAutoTradingStore()
  await ended(store.loadActiveSessions())
  await ended(store.pauseTrading())
  expect([pause.mock.lastCall, store.isPaused]).toEqual([['b'], true])
})

test('sends the gates of scalping with scalping alone, and the gateway’s limits by one name', async () => {
  // The gateway says max_open_trades where the store says maxOpenPositions; the 7 has to arrive
  // under the store's name alone.
  vi.mocked(dashboardService.getRiskSettings).mockResolvedValue({
    status: 'success',
    data: { max_risk_per_trade: 0.5, max_open_trades: 7 },
  })
  const request = start(() => Promise.resolve(success))
  const store = useAutoTradingStore()
  // A scalping setting, changed here so that it would show up in the request if it were not held
  // back for day trading.
  store.riskSettings.tradeCooldownMinutesM15 = 30
  store.selectedTradingTypes = ['day_trading']
  // An empty choice of pairs means all of them and is sent as null.
  await ended(store.startAutoTrading([]))
  const sent = request.mock.calls[0]![0]
  expect(sent).toMatchObject({ trade_types: ['day_trading'], symbols: null, user_id: 'ada' })
  // Here 0.5 and 7 come from the gateway, and the other four are the store's defaults. The whole
  // object is compared, so the cooldown of 30 would make this fail.
  expect(sent.risk_settings).toEqual({
    maxRiskPerTrade: 0.5,
    maxDailyLoss: '5%',
    positionSize: 'Standard',
    stopLossPercentage: 2,
    takeProfitPercentage: 4,
    maxOpenPositions: 7,
  })
})

test('counts the whole history, however much of it is listed, and a session by itself', async () => {
  const trade = (id: number) => ({ id, profit_loss: 2, close_time: '2027-01-01T10:00:00Z' })
  const trades = Array.from({ length: 200 }, (_, id) => trade(id))
  // A query for one session gets an empty list, any other the 200 trades.
  vi.spyOn(tradingService, 'getTrades').mockImplementation((query) =>
    Promise.resolve({ status: 'success', data: query?.session_id ? [] : trades }),
  )
  vi.spyOn(tradingService, 'getAutoTradingStats').mockResolvedValue({
    status: 'success',
    data: { total_trades: 500, total_pnl: 900 },
  })
  const store = useAutoTradingStore()
  await Promise.all([store.loadRecentTrades(), store.loadTradingStats()])
  // The listed trades alone would give 200 trades and a profit of 400, so 500 and 900 can come
  // just from the gateway's totals.
  expect(store.tradingStats).toMatchObject({ totalTrades: 500, totalPnL: 900 })

  store.setAnalyticsScope('session', 's1')
  await store.loadRecentTrades()
  // For a single session its own trades count, here none; the totals of the whole history must not
  // show through.
  expect(store.tradingStats).toMatchObject({ totalTrades: 0, totalPnL: 0 })

  vi.mocked(tradingService.getTrades).mockImplementation(silence)
  store.setAnalyticsScope('all')
  // A failed reading returns false and leaves the 200 trades and the totals in place.
  expect(await store.loadRecentTrades()).toBe(false)
  expect(store.tradingStats).toMatchObject({ totalTrades: 500, totalPnL: 900 })
  expect(store.recentTrades).toHaveLength(200)
})

test('every user has his own setup, and reading it writes nothing', async () => {
  const store = useAutoTradingStore()
  store.setSelectedStrategy('macd_simple')
  store.riskSettings.maxRiskPerTrade = '1%'
  // Gives Vue's watchers their turn while Ada is still the user, before the session changes.
  await nextTick()
  beginSession('ben')
  await nextTick()
  // Ben has saved nothing, so he gets the defaults and nothing of Ada's.
  expect([store.selectedStrategyId, store.riskSettings.maxRiskPerTrade]).toEqual(['', '2%'])
  expect(localStorage.getItem('autoTradingSettings_ben')).toBeNull()
  beginSession('ada')
  // Read without waiting for a tick: her setup has to be back as soon as the session begins.
  expect([store.selectedStrategyId, store.riskSettings.maxRiskPerTrade]).toEqual([
    'macd_simple',
    '1%',
  ])
})
