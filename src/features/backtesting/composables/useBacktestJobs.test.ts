// @vitest-environment node
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import WebSocket from 'ws'
import { createGateway } from '../../../../gateway/createGateway'
import {
  captureRun,
  defaultDates,
  QUICK_SETTINGS,
  type ChartRunSettings,
} from '../utils/chartBacktestRun'

/**
 * The fake clock moves on by this much after a loss, enough for the next socket to be opened.
 */
const RETRY_MS = 3000
const RESULTS = { net_profit: 12, total_trades: 1 }

function newRun(settings: Partial<ChartRunSettings> = {}) {
  return captureRun(
    { strategy: { id: 'ema_trend_cross', name: 'EMA Trend Cross' }, origin: 'template' },
    { ...QUICK_SETTINGS, ...defaultDates('H1'), initialBalance: 10_000, ...settings },
    { instrument: 'EUR_USD', timeframe: 'H1' },
  )
}

/**
 * Imports at call time, so that modules dropped by vi.resetModules are loaded again under the
 * stubs then in place. Emitter and session come from the same load as the store; otherwise
 * listeners and sign-ins would reach other instances.
 */
async function openStore() {
  const { emitter, useBacktestDataAndLogic } = await import('../stores/backtestStore')
  const session = await import('@/core/session')
  setActivePinia(createPinia())
  return { emitter, session, store: useBacktestDataAndLogic() }
}

beforeEach(() => {
  for (const method of ['info', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {})
  }
})

// Runs against a real gateway and sockets of the ws package, with the real clock. One run goes
// through runBacktest and one with the same settings through startBacktest, and both have to end
// with the same number of trades and the same profit.
it('carries out a run like a request does, and tells of changes in the library', async () => {
  const gateway = await createGateway()
  const user = await gateway.users.add({ email: 'a@b', first_name: '', last_name: '' }, 'secret')
  const token = gateway.users.issueToken('access', user!, 60_000, 'test')
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => (key === 'access_token' ? token : null),
  })
  vi.stubGlobal('WebSocket', WebSocket)
  vi.stubEnv('VITE_API_BASE_URL', gateway.url)
  // A module that read the address when it was loaded would otherwise keep the former one.
  vi.resetModules()
  const { store, emitter } = await openStore()
  const heard = vi.fn()
  emitter.on('strategy-saved-updated', heard)

  await store.runBacktest(newRun())
  const answered = store.backtestResults[0]
  expect(answered?.totalTrades).toBeGreaterThan(0)
  await store.startBacktest(newRun())
  // startBacktest resolves once the job is sent, so its result is still to come.
  expect(store.runsInFlight).toHaveLength(1)
  await vi.waitFor(() => expect(store.runsInFlight).toEqual([]), 5000)
  expect(store.backtestFailures).toEqual([])
  // Another object than before, so the comparisons below can't be met by the first run's result.
  expect(store.backtestResults[0]).not.toBe(answered)
  expect(store.backtestResults[0]?.trades).toHaveLength(answered!.totalTrades!)
  expect(store.backtestResults[0]?.netProfit).toBe(answered!.netProfit)

  await fetch(`${gateway.url}/api/v1/strategies`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: '{"name":"Mine"}',
  })
  // The socket stays open after the job and brings the notice of the new strategy.
  await vi.waitFor(() => expect(heard).toHaveBeenCalledOnce())
  expect(heard.mock.lastCall![0]).toMatchObject({ name: 'Mine' })
  store.disconnectWebSocket()
  await gateway.close()
  // Gives later tests modules loaded without the gateway's address.
  vi.unstubAllEnvs()
  vi.resetModules()
})

// From here on the clock and the socket are fake, so each test decides when the engine accepts,
// answers or drops the connection.
describe('a job', () => {
  /** The engine's side of the socket. */
  class FakeSocket {
    static readonly OPEN = 1
    static opened: FakeSocket[] = []
    static get newest() {
      return FakeSocket.opened.at(-1)!
    }
    readyState = 0
    onopen?: () => void
    onmessage?: (event: { data: string }) => void
    onclose?: (event: { code: number }) => void
    sent: Record<string, unknown>[] = []
    close = vi.fn()
    addEventListener = vi.fn()
    constructor() {
      FakeSocket.opened.push(this)
    }
    send(text: string) {
      this.sent.push(JSON.parse(text) as Record<string, unknown>)
    }
    /**
     * Opens the connection; advancing by 0 ms lets the awaiting code run up to sending its job.
     */
    accept() {
      this.readyState = 1
      this.onopen?.()
      return vi.advanceTimersByTimeAsync(0)
    }
    /**
     * Drops the connection, by default with 1006, the code for an abnormal closure, and waits out
     * the retry delay, so newest is then the next attempt if there is one.
     */
    fail(code = 1006) {
      this.readyState = 3
      this.onclose?.({ code })
      return vi.advanceTimersByTimeAsync(RETRY_MS)
    }
    /**
     * Answers under the job this socket was asked to run, unless another id is given; a
     * reconnected socket was sent no job and needs the id passed.
     */
    reply(news: object, id = this.jobId) {
      this.onmessage?.({ data: JSON.stringify({ client_job_id: id, ...news }) })
    }
    get jobId() {
      const { payload } = this.sent.find(({ type }) => type === 'run_backtest') ?? {}
      return (payload as { clientJobId: string } | undefined)?.clientJobId
    }
  }

  beforeEach(() => {
    vi.useFakeTimers()
    vi.stubGlobal('WebSocket', FakeSocket)
    FakeSocket.opened = []
    return () => vi.useRealTimers()
  })

  async function submit() {
    const { store, session } = await openStore()
    session.beginSession('anna')
    // Not awaited, because it stays pending until accept opens the socket.
    void store.startBacktest(newRun())
    await FakeSocket.newest.accept()
    return { store, session, socket: FakeSocket.newest }
  }
  const complete = { status: 'completed', results: RESULTS }

  it('waits for five more attempts, and for no sixth', async () => {
    const { store } = await openStore()
    void store.startBacktest(newRun())
    // The first socket and one more after each of five losses make 6; the run stays in flight
    // meanwhile, and only the sixth loss ends it.
    for (let attempt = 1; attempt <= 5; attempt++) {
      await FakeSocket.newest.fail()
      expect(FakeSocket.opened).toHaveLength(attempt + 1)
      expect(store.runsInFlight).toHaveLength(1)
    }
    await FakeSocket.newest.fail()
    expect(FakeSocket.opened).toHaveLength(6)
    expect(store.runsInFlight).toEqual([])
    expect(store.backtestFailures[0]?.error).toBe('Connection lost during backtest. Code: 1006')

    // A new run starts with fresh attempts: it gets over a loss and is still sent to the engine.
    void store.startBacktest(newRun())
    await FakeSocket.newest.fail()
    await FakeSocket.newest.accept()
    expect(FakeSocket.newest.jobId).toBeDefined()
  })

  it('fails when the socket is lost, although it comes back', async () => {
    const { store, socket } = await submit()
    socket.reply({ status: 'running' })
    expect(store.currentJob?.status).toBe('RUNNING')
    await socket.fail()
    await FakeSocket.newest.accept()
    // The late result carries the right id, yet the job ended with the loss, so it changes
    // nothing.
    FakeSocket.newest.reply(complete, socket.jobId)
    expect(store.backtestFailures[0]?.error).toContain('Connection lost')
    expect(store.backtestResults).toEqual([])
  })

  it('keeps its result when the socket is lost afterwards', async () => {
    const { store, socket } = await submit()
    socket.reply(complete, 'another')
    expect(store.backtestResults).toEqual([])
    socket.reply(complete)
    expect(store.backtestResults[0]?.netProfit).toBe(12)
    // More losses than there are attempts, but with no job under way none of them may become a
    // failure.
    for (let attempt = 0; attempt < 6; attempt++) await FakeSocket.newest.fail()
    expect(store).toMatchObject({ backtestFailures: [], runsInFlight: [], currentJob: null })
    expect(store.backtestResults).toHaveLength(1)
  })

  it.each(['cancelBacktest', 'disconnectWebSocket', 'endSession'] as const)(
    'counts for nothing after %s',
    async (operation) => {
      const { store, session, socket } = await submit()
      ;({ ...store, ...session })[operation]()
      expect(store.currentJob).toBeNull()
      // The id of the reply matches nothing once the job is gone.
      socket.reply(complete)
      expect(store.runsInFlight).toEqual([])
      expect([...store.backtestResults, ...store.backtestFailures]).toEqual([])
    },
  )

  // The reason comes from the message, the error object, the status alone, or results that report
  // a failure under a COMPLETED status.
  it.each([
    [{ status: 'FAILED', message: 'No candles' }, 'No candles'],
    [{ error: { message: 'No rules' } }, 'No rules ({"message":"No rules"}...)'],
    [{ status: 'error' }, 'Backtest ended with status: ERROR'],
    [{ status: 'COMPLETED', results: { status: 'failed', error: 'No data' } }, 'No data'],
  ])('tells why it failed: %o', async (reply, reason) => {
    const { store, socket } = await submit()
    socket.reply(reply)
    expect(store.backtestFailures[0]?.error).toBe(reason)
  })

  it.each([
    [{ initialBalance: 0 }, 'Invalid Initial Cash amount.'],
    [{ startDate: '2026-03-01', endDate: '2026-03-01' }, 'Start date must be before end date.'],
    [{ endDate: 'soon' }, 'Invalid date format.'],
  ])('asks for no test of %o', async (settings, reason) => {
    const { store } = await openStore()
    await store.startBacktest(newRun(settings))
    expect(store.backtestFailures[0]?.error).toBe(reason)
    // The settings are checked first, so not even a socket is opened.
    expect(FakeSocket.opened).toEqual([])
  })
})
