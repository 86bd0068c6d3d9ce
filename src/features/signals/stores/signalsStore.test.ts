/*
 * Tests the signals store as a whole, with the service calls replaced by spies and the clock by a
 * fake one, so that polling, caching and day changes can be stepped through exactly. Each test
 * starts with an empty localStorage, a fresh Pinia and user "one" signed in. Unless a test queues
 * other replies, the feeds answer with empty lists, so whatever signals show up come from the test
 * itself.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { issStrategyService } from '@/core/services/api/issStrategyService'
import { signalPipelineService } from '@/core/services/api/signalPipeline'
import { signalsService } from '@/core/services/api/signals'
import { beginSession, endSession } from '@/core/session'
import { RequestError } from '@/core/utils/requestError'
import { useAccountManagementStore } from '@/features/accounts/stores/accountManagementStore'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useSignalsStore } from './signalsStore'

const NOON = Date.parse('2024-03-05T12:00:00Z')
const MODEL = 'ml_driver_h1_eur_usd_ensemble'

/**
 * The confidence of 0.7 comes out of the store as 70, which the test of the figures relies on.
 */
const record = (id: string, more: object = {}) => ({
  id,
  symbol: 'EUR_USD',
  type: 'BUY',
  confidence: 0.7,
  timestamp: new Date(NOON).toISOString(),
  strategy_id: 'rsi_simple',
  ...more,
})
const answer = (...signals: object[]) => Promise.resolve({ signals })
const ids = (signals: { id: string }[]) => signals.map(({ id }) => id).join(' ')

/**
 * Session and auth store have to name the same user: the session resets the store, while the
 * monitor builds its storage key from the auth store's user.
 */
function signIn(id: string): void {
  beginSession(id)
  const user = { id, email: '', first_name: '', last_name: '' }
  useAuthStore().$patch({ accessToken: 'token', user })
}

function signOut(): void {
  useAuthStore().$patch({ accessToken: null, user: null })
  endSession()
}

let executable: MockInstance<typeof signalPipelineService.getExecutableSignals>
let daily: MockInstance<typeof signalsService.getDailySignals>
let live: MockInstance<typeof signalsService.getLatestRealtimeSignals>
let registry: MockInstance<typeof issStrategyService.getStrategies>

beforeEach(() => {
  vi.useFakeTimers({ now: NOON })
  localStorage.clear()
  for (const level of ['log', 'warn', 'error', 'info'] as const) {
    vi.spyOn(console, level).mockImplementation(() => {})
  }
  executable = vi.spyOn(signalPipelineService, 'getExecutableSignals').mockReturnValue(answer())
  daily = vi.spyOn(signalsService, 'getDailySignals').mockReturnValue(answer())
  live = vi.spyOn(signalsService, 'getLatestRealtimeSignals').mockReturnValue(answer())
  // One active and one paused strategy, so that selecting all can be seen to take only the active
  // one.
  registry = vi.spyOn(issStrategyService, 'getStrategies').mockResolvedValue({
    strategies: [
      { strategy_id: 'rsi_simple', status: 'active' },
      { strategy_id: 'ema_simple', status: 'paused' },
    ],
  })
  vi.spyOn(issStrategyService, 'checkHealth').mockResolvedValue({ status: 'healthy' })
  vi.spyOn(signalsService, 'getSignalPipelineHealth').mockResolvedValue({ status: 'ok' })
  // The total of 40 is there to be overwritten by the size of the executable set; the success rate
  // of 61.5 is there to survive it.
  vi.spyOn(signalsService, 'getSignalPerformanceDashboard').mockResolvedValue({
    dashboard_data: { signal_generation: { total_signals_generated: 40, success_rate: 61.5 } },
  })
  // The spies are in place before any store exists, and signing in needs the active Pinia.
  setActivePinia(createPinia())
  signIn('one')
})

afterEach(() => {
  // Signing out comes first, so that the store's timers are cleared on the fake clock that made
  // them.
  signOut()
  vi.useRealTimers()
})

it('asks again when the pair changed while a request ran, and shows no answer for the old one', async () => {
  const store = useSignalsStore()
  executable.mockReturnValueOnce(answer(record('euro')))
  executable.mockReturnValueOnce(answer(record('pound', { symbol: 'GBP_USD' })))
  const first = store.fetchSignalsForDisplay()
  store.filters.symbol = 'GBP_USD'
  // Returns at once because a request is running, hence still one call. The running one then finds
  // that its query no longer matches the filters, drops the "euro" answer and asks again for
  // GBP_USD.
  void store.fetchSignalsForDisplay()
  expect(executable).toHaveBeenCalledTimes(1)
  await first
  expect(executable).toHaveBeenLastCalledWith(expect.objectContaining({ symbol: 'GBP_USD' }))
  expect(ids(store.signals)).toBe('pound')
  expect(store.isLoading).toBe(false)
})

it('keeps what was there when the pipeline fails, says so, and takes the figures from the gateway', async () => {
  const store = useSignalsStore()
  await store.fetchPerformanceDashboard('7d')
  // As soon as one signal comes from a model, the executable set holds only such signals, so
  // "other" is left out and the total is 1.
  executable.mockReturnValueOnce(answer(record('ai', { strategy_id: MODEL }), record('other')))
  await store.fetchSignalsForDisplay()
  expect(ids(store.signals)).toBe('ai')
  expect(store.performance).toMatchObject({
    totalSignals: 1,
    averageConfidence: 70,
    successRate: 61.5,
    topStrategy: MODEL,
  })
  executable.mockRejectedValueOnce(new RequestError({ message: '', status: 503 }))
  await store.fetchSignalsForDisplay()
  expect(store.error).toBe('Signal pipeline unavailable. Check that SPS is running.')
  expect(ids(store.signals)).toBe('ai')
  // A reply that arrives but reports no success is treated as a failure too, and its own text
  // becomes the error.
  executable.mockResolvedValueOnce({ success: false, error: 'Restarting' })
  await store.fetchSignalsForDisplay()
  expect(store.error).toBe('Restarting')
  expect(ids(store.signals)).toBe('ai')
  // Back to the default empty list. Unlike a failure, an empty answer is an answer: it clears the
  // error and the signals.
  await store.fetchSignalsForDisplay()
  expect(store.error).toBeNull()
  expect(store.signals).toEqual([])
})

it('asks the live feed from its own newest signal on and loses none to the other feeds', async () => {
  const store = useSignalsStore()
  const later = '2024-03-05T12:05:00Z'
  vi.setSystemTime('2024-03-05T12:06:00Z')
  // Stamped twenty years ahead. Were it taken as the newest, the next request would ask from 2044
  // on and get nothing; the store skips it and asks from 12:05.
  const ahead = record('ahead', { timestamp: '2044-03-05T12:00:00Z', type: 'HOLD' })
  live.mockReturnValueOnce(answer(record('one'), record('two', { timestamp: later }), ahead))
  await store.fetchLiveSignals()
  executable.mockReturnValueOnce(answer(record('three')))
  await store.fetchSignalsForDisplay()
  // "two" is known already, so only "four" counts as added.
  live.mockReturnValueOnce(answer(record('two'), record('four')))
  expect(ids(await store.fetchLiveSignals())).toBe('four')
  expect(live).toHaveBeenLastCalledWith('ALL', 'ALL', later)
  // Executable signals come before the live ones, and those keep the order in which they arrived.
  expect(ids(store.signals)).toBe('three one two four')
  store.filters.symbol = 'GBP_USD'
  // The pair is part of the live query. With another pair the time of the last signal no longer
  // applies, so the request goes out with null.
  await store.fetchLiveSignals()
  expect(live).toHaveBeenLastCalledWith('GBPUSD', 'ALL', null)
})

it('asks for the daily signals every five minutes, and at once on a new day', async () => {
  daily.mockImplementation(() => answer(record('daily')))
  const store = useSignalsStore()
  await store.fetchDailySignals()
  // At 299 s the cache is still fresh. One second later its age is 300 s, which is no longer below
  // the limit, so the next call asks again.
  vi.advanceTimersByTime(299_000)
  expect(ids(await store.fetchDailySignals())).toBe('daily')
  expect(daily).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(1000)
  await store.fetchDailySignals()
  expect(daily).toHaveBeenCalledTimes(2)
  vi.setSystemTime('2024-03-06T00:00:01Z')
  await store.fetchDailySignals()
  expect(daily).toHaveBeenCalledTimes(3)
})

it('refreshes while somebody holds a claim, the executable feed every fourth time', async () => {
  const store = useSignalsStore()
  await store.acquireSignalsPolling()
  // A second claim that is given back at once. The first still holds, so polling goes on and
  // nothing is read twice.
  void store.acquireSignalsPolling()
  store.releaseSignalsPolling()
  expect(executable).toHaveBeenCalledTimes(1)
  // The start and the first round have both read the live feed; from here on only later rounds
  // count.
  live.mockClear()
  // Rounds 2, 3 and 4, at 30, 60 and 90 s: three live requests, and on the fourth round the second
  // executable one.
  await vi.advanceTimersByTimeAsync(90_000)
  expect(live).toHaveBeenCalledTimes(3)
  expect(executable).toHaveBeenCalledTimes(2)
  store.releaseSignalsPolling()
  await vi.advanceTimersByTimeAsync(300_000)
  expect(live).toHaveBeenCalledTimes(3)
  // Covers the day timer as well as the poller's.
  expect(vi.getTimerCount()).toBe(0)
})

it('leaves no timer when the claim is released before it is served', async () => {
  const store = useSignalsStore()
  const claim = store.acquireSignalsPolling()
  // The first round is still waiting for its start here. It has to notice afterwards that nobody
  // holds a claim and end without a new timer.
  store.releaseSignalsPolling()
  await claim
  expect(vi.getTimerCount()).toBe(0)
})

it('starts up again until the registry has answered', async () => {
  registry.mockRejectedValueOnce(new Error(''))
  const store = useSignalsStore()
  await store.acquireSignalsPolling()
  expect(store).toMatchObject({ isInitialized: false, availableISSStrategies: [] })
  // The next round calls initialize() again, which repeats the registry's requests but not the
  // reading of the feeds.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(store).toMatchObject({ isInitialized: true, error: null })
  expect(store.availableISSStrategies).toHaveLength(2)
  store.selectAllStrategies()
  expect(store.selectedStrategies).toEqual(['rsi_simple'])
})

it('lets the chips decide about the models and keeps what else is selected', () => {
  const store = useSignalsStore()
  store.selectedStrategies = ['mine', 'ml_momentum_m5_eur_usd_ensemble']
  void store.narrowSignals('family', 'reversion')
  // The choice changes before the request is sent, so nothing needs awaiting. The 40 are "mine"
  // and 39 reversion models; the momentum model selected before is gone.
  expect(store.selectedStrategies).toHaveLength(40)
  void store.narrowSignals('family', '')
  expect(store.selectedStrategies).toEqual(['mine'])
})

it('remembers the monitor for each user and account, and runs it for nobody else', async () => {
  const store = useSignalsStore()
  await store.initialize()
  store.selectedStrategies = ['mine', MODEL, 'rsi_simple', 'ema_simple']
  store.filters.family = 'reversion'
  store.startSignalingMonitor()
  const key = 'signalingMonitorPersist_one_demo'
  const saved = localStorage.getItem(key)
  // Drops the calls of the start and the one the monitor makes at once, leaving those at 30 and 60
  // s.
  executable.mockClear()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(executable).toHaveBeenCalledTimes(2)

  signOut()
  signIn('two')
  // Nothing is saved under this user's key, so no monitor starts and the count stays at 2.
  await store.restoreSignalingMonitorIfPersisted()
  expect(store).toMatchObject({ isSignalingMonitorActive: false, selectedStrategies: [] })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(executable).toHaveBeenCalledTimes(2)

  signOut()
  signIn('one')
  // The registry has dropped "ema_simple", which was saved as one of its ids, so restoring leaves
  // it out. "mine" and the model were never the registry's and stay.
  registry.mockResolvedValue({ strategies: [{ strategy_id: 'rsi_simple', status: 'active' }] })
  await store.restoreSignalingMonitorIfPersisted()
  expect(store.isSignalingMonitorActive).toBe(true)
  expect(store.selectedStrategies).toEqual(['mine', MODEL, 'rsi_simple'])
  expect(store.filters.family).toBe('reversion')
  expect(localStorage.getItem(key)).toBe(saved)

  useAccountManagementStore().selectedAccount = 'oanda_1'
  // Lets the watcher on the storage key run. The other account has nothing saved, so the monitor
  // halts, but the entry of "demo" remains.
  await vi.advanceTimersByTimeAsync(0)
  expect(store.isSignalingMonitorActive).toBe(false)
  store.filters.symbol = 'GBP_USD'
  useAccountManagementStore().selectedAccount = 'demo'
  await vi.advanceTimersByTimeAsync(0)
  expect(store.isSignalingMonitorActive).toBe(true)
  // On restoring, the models follow the pair chosen meanwhile, so the saved EUR_USD model gives
  // way to its GBP_USD counterpart.
  expect(store.selectedStrategies).toContain('ml_driver_h1_gbp_usd_ensemble')
  expect(store.selectedStrategies).not.toContain(MODEL)
  store.stopSignalingMonitor()
  expect(localStorage.getItem(key)).toBeNull()
})

it('goes on with a monitor that was started before the account was known', async () => {
  const store = useSignalsStore()
  store.startSignalingMonitor()
  useAccountManagementStore().selectedAccount = 'oanda_1'
  await vi.advanceTimersByTimeAsync(0)
  expect(store.isSignalingMonitorActive).toBe(true)
  // The entry has moved to the account's key and none is left under the former one.
  expect(Object.keys(localStorage)).toEqual(['signalingMonitorPersist_one_oanda_1'])
})
