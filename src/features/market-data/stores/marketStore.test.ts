/*
 * Runs the market store against a fake clock, a fake tick socket and spied gateway calls, so that
 * each test decides when an answer, a tick or a broken stream arrives. The tests cover candles and
 * their cache, live prices with their fallback, chart layouts shared between tabs, and the change
 * of users. Each starts with empty storage, a new Pinia and one signed-in user, and ends signed
 * out. Most late answers are held back as promises whose resolver the test keeps. The last test
 * uses real time, because it depends on garbage collection.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import { createPinia, getActivePinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { watch } from 'vue'
import { marketService } from '@/core/services/api/market'
import { beginSession, endSession } from '@/core/session'
import { useHealthStore } from '@/core/stores/system/healthStore'
import type { OhlcDataRow } from '@/core/types/market'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useMarketStore } from './marketStore'

const HOUR_MS = 3_600_000
/**
 * Half past the hour, so the newest hourly candle is half done and the next begins 30 minutes
 * later.
 */
const NOW = Date.parse('2026-03-02T12:30:00Z')

/** The gateway's side of the tick stream. */
class FakeSocket {
  /**
   * In the order of creation, across reconnects and changes of pair. It is static, so beforeEach
   * has to empty it.
   */
  static opened: FakeSocket[] = []
  static get newest() {
    return FakeSocket.opened.at(-1)!
  }
  /**
   * The store assigns these handlers, and the tests call them to play the server.
   */
  onopen?: () => void
  onmessage?: (event: { data: string }) => void
  onclose?: () => void
  send = vi.fn()
  close = vi.fn()
  addEventListener = vi.fn()
  constructor(readonly url: string) {
    FakeSocket.opened.push(this)
  }
  /**
   * Bid and ask are equal, so the price in between is the given one too.
   */
  tick(price: number) {
    const time = new Date().toISOString()
    this.onmessage?.({ data: JSON.stringify({ bid: price, ask: price, time }) })
  }
}

function hours(count: number, price: number, lastHour = Date.now()): OhlcDataRow[] {
  // Rounds down to the full hour. At 12:30 three rows start at 10:00, 11:00 and 12:00, oldest
  // first.
  const last = lastHour - (lastHour % HOUR_MS)
  return Array.from({ length: count }, (_, i) => {
    const time = new Date(last - (count - 1 - i) * HOUR_MS).toISOString()
    return { time, open: price, high: price, low: price, close: price }
  })
}

function signIn(id = 'anna') {
  beginSession(id)
  // The stream address carries this token. Its spaces show whether it gets encoded.
  localStorage.setItem('access_token', `token of ${id}`)
  const user = { id, email: '', first_name: '', last_name: '' }
  useAuthStore().$patch({ accessToken: 'token', user })
}

function signOut() {
  useAuthStore().$patch({ accessToken: null, user: null })
  endSession()
}

/** Another tab shares nothing with this one but the storage and the user. */
async function openOtherTab() {
  const { user } = useAuthStore()
  // Fresh modules give the other tab its own module state, while localStorage stays common to
  // both.
  vi.resetModules()
  const { useAuthStore: useOtherAuth } = await import('@/features/auth/stores/authStore')
  const { useMarketStore: useOtherMarket } = await import('./marketStore')
  // Calling a store with a Pinia makes that one active, so this tab's own is remembered and put
  // back below.
  const here = getActivePinia()
  const there = createPinia()
  Object.assign(useOtherAuth(there), { accessToken: 'token', user })
  const market = useOtherMarket(there)
  setActivePinia(here)
  return market
}

/**
 * Lets promise callbacks and timers that are due run, without moving the clock.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)

let getCandles: MockInstance<typeof marketService.getCandles>
let getLatestPrice: MockInstance<typeof marketService.getLatestPrice>

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  vi.stubGlobal('WebSocket', FakeSocket)
  for (const method of ['info', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {})
  }
  FakeSocket.opened = []
  localStorage.clear()
  sessionStorage.clear()
  getCandles = vi.spyOn(marketService, 'getCandles').mockResolvedValue([])
  // Polls fail unless a test says otherwise, so a price that shows up comes from a tick.
  getLatestPrice = vi.spyOn(marketService, 'getLatestPrice').mockRejectedValue(new Error('down'))
  setActivePinia(createPinia())
  signIn()
})

afterEach(() => {
  // Done while the fake clock is still in place, so the store's timers are stopped on the clock
  // that started them.
  signOut()
  vi.unstubAllEnvs()
  vi.useRealTimers()
})

it('shows the selected pair whatever order the answers come in', async () => {
  const market = useMarketStore()
  // Keeps the resolver of each instrument's latest request, which lets the test answer in an order
  // of its choice.
  const answers: Record<string, (rows: OhlcDataRow[]) => void> = {}
  getCandles.mockImplementation(
    (instrument) => new Promise((resolve) => (answers[instrument] = resolve)),
  )
  void market.fetchCandles('EUR_USD', 'H1')
  void market.selectPair('GBP_USD')
  // The euro answer comes after the user has moved on, so the pound must stay empty and loading.
  answers.EUR_USD!(hours(3, 1.08))
  await settled()
  expect(market.candles).toEqual([])
  expect(market.status).toBe('loading')

  // The late answer was kept for its own pair, and coming back shows its three candles without
  // waiting.
  void market.selectPair('EUR_USD')
  expect(market.candles).toHaveLength(3)
  void market.selectPair('USD_JPY')
  void market.selectPair('GBP_USD')
  // The pound was left for the yen and selected again before its answer came.
  answers.GBP_USD!(hours(4, 1.27))
  await settled()
  expect(market.candles).toHaveLength(4)
  expect(market.lastCandle?.close).toBe(1.27)
  expect(market.status).toBe('loaded')
})

it('keeps the longer history when a shorter answer follows', async () => {
  const market = useMarketStore()
  // The price equals the number of candles asked for, so each candle tells which answer it came
  // from.
  getCandles.mockImplementation((_instrument, _timeframe, count) =>
    Promise.resolve(hours(count!, count!)),
  )
  await market.fetchCandles('EUR_USD', 'H1', 50)
  vi.advanceTimersByTime(6 * 60_000)
  // Another spelling of the same pair and timeframe has to reach the same series.
  await market.fetchCandles('EUR/USD', '1H', 20)
  expect(market.candles).toHaveLength(50)
  // The 20 new candles replace the last 20 of 50: index 29 still has the price 50, and index 30 is
  // the first with 20.
  expect(market.candles.map(({ close }) => close).slice(29, 31)).toEqual([50, 20])
  await market.fetchCandles('EUR_USD', 'H1', 50)
  // The 50 candles in memory suffice, so the count stays at two until pastCache demands a request.
  expect(getCandles).toHaveBeenCalledTimes(2)
  await market.fetchCandles('EUR_USD', 'H1', 50, { pastCache: true })
  expect(getCandles).toHaveBeenCalledTimes(3)
})

it('keeps the candles and says why when a load fails, and forgets it after a good one', async () => {
  const market = useMarketStore()
  getCandles.mockResolvedValueOnce(hours(3, 1))
  await market.fetchCandles('EUR_USD', 'H1', 3)
  // The error has no text of its own, so the store's general message must appear.
  getCandles.mockRejectedValueOnce(new Error(''))
  // Asks for five because three are already there and would not need a request.
  await market.fetchCandles('EUR_USD', 'H1', 5)
  expect(market).toMatchObject({ status: 'error', error: 'Failed to fetch chart data.' })
  expect(market.candles).toHaveLength(3)
  // The default answer is an empty list: it clears the error as well.
  await market.fetchCandles('EUR_USD', 'H1', 5)
  expect(market).toMatchObject({ status: 'loaded', error: null })
})

it('folds a tick into the last candle without another list', async () => {
  const market = useMarketStore()
  getCandles.mockResolvedValue(hours(3, 1.1))
  await market.fetchCandles('EUR_USD', 'H1', 3)
  const [listChanged, candleChanged] = [vi.fn(), vi.fn()]
  // Synchronous watchers count each change by itself. The default would merge two ticks into one
  // call.
  watch(() => market.candles, listChanged, { flush: 'sync' })
  watch(() => market.lastCandle, candleChanged, { flush: 'sync' })

  market.acquirePriceUpdates()
  FakeSocket.newest.tick(1.2)
  FakeSocket.newest.tick(1.15)
  // The first tick lifts the high to 1.2 and the second sets the close to 1.15. Open and low stay
  // at 1.1.
  expect(market.candles.at(-1)).toMatchObject({ open: 1.1, high: 1.2, low: 1.1, close: 1.15 })
  expect(market.lastPriceDirection).toBe('down')
  expect(candleChanged).toHaveBeenCalledTimes(2)
  expect(listChanged).not.toHaveBeenCalled()
})

it('loads the new candle once the period of the last one is over', async () => {
  const market = useMarketStore()
  // Builds the rows at each call, so the second answer ends with the hour that has begun by then.
  getCandles.mockImplementation(() => Promise.resolve(hours(3, 1.1)))
  await market.fetchCandles('EUR_USD', 'H1', 3)
  market.acquirePriceUpdates()
  // Exactly 13:00, the first moment outside the 12:00 candle.
  vi.setSystemTime(NOW + HOUR_MS / 2)
  FakeSocket.newest.tick(1.3)
  await settled()
  // The answer for 11:00 to 13:00 joins the series from 10:00, which makes four candles, and the
  // tick's 1.3 shows in the newest.
  expect(market.candles.map(({ high }) => high)).toEqual([1.1, 1.1, 1.1, 1.3])
})

it('reads the newest candle again while its volume grows, one request at a time', async () => {
  const market = useMarketStore()
  getCandles.mockResolvedValueOnce(hours(3, 1.1))
  await market.fetchCandles('EUR_USD', 'H1', 3)
  market.acquirePriceUpdates()
  let answer = (_rows: OhlcDataRow[]) => {}
  // Stays unanswered through the minute of ticks below, so a second request would raise the count
  // above two.
  getCandles.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  for (let second = 0; second < 60; second++) {
    await vi.advanceTimersByTimeAsync(1000)
    FakeSocket.newest.tick(1.1)
  }
  expect(getCandles).toHaveBeenCalledTimes(2)
  answer(hours(2, 1.1).map((row) => ({ ...row, volume: 250 })))
  await settled()
  // The answer covers the last two hours and brings their volume. The first candle had none and
  // reads 0.
  expect(market.candles.map(({ volume }) => volume)).toEqual([0, 250, 250])
})

it('takes no old candle for a live price while the feed stands still', async () => {
  // The polled times bear no zone. Read as New York time they would lie five hours later, and an
  // hour-old price would seem to come from the future instead of being old.
  vi.stubEnv('TZ', 'America/New_York')
  const market = useMarketStore()
  const polled = (minutesAgo: number) => {
    const time = new Date(Date.now() - minutesAgo * 60_000).toISOString().replace('Z', '')
    return { instrument: 'EUR_USD', bid: 1, ask: 3, price: 2, time }
  }
  // Sixty minutes is beyond the three that a polled price may be old, so it is shown but marked
  // stale.
  getLatestPrice.mockImplementation(() => Promise.resolve(polled(60)))
  market.acquirePriceUpdates()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(market).toMatchObject({ isQuoteStale: true, data: { askPrice: 3 } })
  // Nobody may have traded for a minute or two.
  getLatestPrice.mockImplementation(() => Promise.resolve(polled(2)))
  // One poll interval, enough for the price of two minutes ago to arrive and count as live.
  await vi.advanceTimersByTimeAsync(5000)
  expect(market.isQuoteStale).toBe(false)
})

it('lets no price of the former pair into the new one', async () => {
  const market = useMarketStore()
  let answerPoll = (_price: object) => {}
  // The first poll, asked for the euro, is answered only after the pair has changed.
  getLatestPrice.mockReturnValueOnce(new Promise((resolve) => (answerPoll = resolve as never)))
  getCandles.mockImplementation((instrument) =>
    Promise.resolve(hours(2, instrument === 'USD_JPY' ? 150 : 1.08)),
  )
  market.acquirePriceUpdates()
  const euroStream = FakeSocket.newest
  euroStream.tick(1.08)
  void market.selectPair('USD_JPY')
  expect(FakeSocket.newest.url).toContain('/ws/ticks/USD_JPY?token=token%20of%20anna')
  expect(market.data.currentPrice).toBeNull()
  // The old socket still delivers after the switch, as does the old poll below, and neither may
  // set a price or touch the yen candle.
  euroStream.tick(1.09)
  answerPoll({ instrument: 'EUR_USD', bid: 1.08, ask: 1.08, price: 1.08, time: '' })
  await settled()
  expect(market.data.currentPrice).toBeNull()
  expect(market.lastCandle).toMatchObject({ low: 150, close: 150 })
  expect(euroStream.close).toHaveBeenCalled()
})

it('bridges a cut stream with polls, opens it again and says when the price is old', async () => {
  const market = useMarketStore()
  market.acquirePriceUpdates()
  FakeSocket.newest.onopen!()
  FakeSocket.newest.tick(1.1)
  expect(market.status).toBe('connected')
  const health = useHealthStore()
  expect(health.getWebSocketStatus.healthy).toBe(true)

  FakeSocket.newest.onclose!()
  expect(health.getWebSocketStatus.healthy).toBe(false)
  // The wait doubles up to 30 seconds. One millisecond before its end no new socket may exist, and
  // at its end exactly one more.
  const delays = [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000]
  for (const [i, delay] of delays.entries()) {
    await vi.advanceTimersByTimeAsync(delay - 1)
    expect(FakeSocket.opened).toHaveLength(i + 1)
    await vi.advanceTimersByTimeAsync(1)
    expect(FakeSocket.opened).toHaveLength(i + 2)
    FakeSocket.newest.onclose!()
  }
  // The polls have failed all along, so more than 15 seconds have passed without a price.
  expect(market).toMatchObject({ status: 'disconnected', isQuoteStale: true })

  getLatestPrice.mockResolvedValue({ instrument: 'EUR_USD', bid: 1, ask: 3, price: 2, time: '' })
  // After six failures the polls rest for 30 seconds, so this span is needed to be sure of one.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(market).toMatchObject({ status: 'connected', isQuoteStale: false })
  expect(market.data).toMatchObject({ bidPrice: 1, askPrice: 3, midPrice: 2, spread: 2 })

  market.releasePriceUpdates()
  // Both counts must stand still for a minute after the last hold is gone.
  const [polls, streams] = [getLatestPrice.mock.calls.length, FakeSocket.opened.length]
  await vi.advanceTimersByTimeAsync(60_000)
  expect(getLatestPrice).toHaveBeenCalledTimes(polls)
  expect(FakeSocket.opened).toHaveLength(streams)
  expect(market.isQuoteStale).toBe(true)
})

/**
 * Saved as selected, which shows whether a selection comes back with a loaded layout.
 */
const drawing = {
  id: 'support_1',
  type: 'support',
  start: { time: 1, price: 1 },
  end: { time: 1, price: 1 },
  visible: true,
  selected: true,
}

it('keeps every chart its own drawings', async () => {
  const market = useMarketStore()
  // Written straight into storage, under a key made of user, pair and timeframe.
  localStorage.setItem(
    'chartLayout_anna_EUR_USD_H1',
    JSON.stringify({ version: 1, drawings: [drawing], indicators: [{ id: 'rsi_14' }] }),
  )
  // No chart has loaded the layout yet, so leaving the pair must not write over it.
  await market.selectPair('GBP_USD')
  market.addDrawing({ ...drawing, id: 'pound' })
  await market.selectPair('EUR_USD')
  // The drawing returns from storage unselected.
  expect(market.drawings).toEqual([{ ...drawing, selected: false }])
  expect(market.activeIndicatorConfigs).toEqual([{ id: 'rsi_14' }])
  await market.selectPair('GBP_USD')
  expect(market.drawings.map(({ id }) => id)).toEqual(['pound'])
})

it('changes a layout as another tab has left it', async () => {
  const [market, otherTab] = [useMarketStore(), await openOtherTab()]
  market.addDrawing(drawing)
  market.setDrawingSelection(drawing.id, true)
  // Each wait of 300 ms lets a pending save reach storage before the other tab changes the layout.
  vi.advanceTimersByTime(300)
  otherTab.addIndicator({ id: 'rsi_14' })
  otherTab.addDrawing({ ...drawing, id: 'other' })
  vi.advanceTimersByTime(300)
  market.addIndicator({ id: 'sma_20' })
  vi.advanceTimersByTime(300)
  // The indicator added by the other tab survives the one added here, in the order in which they
  // were saved.
  expect(market.indicators.map(({ id }) => id)).toEqual(['rsi_14', 'sma_20'])
  // This tab keeps its own selection while it takes over the other's drawing.
  expect(market.drawings.map(({ id, selected }) => [id, selected])).toEqual([
    [drawing.id, true],
    ['other', false],
  ])
  otherTab.removeIndicator('rsi_14')
  vi.advanceTimersByTime(300)
  // Removing one indicator there must not undo the one added here in the meantime.
  expect(otherTab.indicators).toEqual([{ id: 'sma_20' }])
})

it('shows the next user nothing of the former one, and follows no prices signed out', async () => {
  const market = useMarketStore()
  let answerPoll = (_price: object) => {}
  // The poll stays open past the sign-out, and its answer must not bring a price back.
  getLatestPrice.mockReturnValue(new Promise((resolve) => (answerPoll = resolve as never)))
  market.initialize()
  await market.selectPair('GBP_USD')
  market.addDrawing(drawing)
  signOut()
  expect(FakeSocket.newest.close).toHaveBeenCalled()
  answerPoll({ instrument: 'GBP_USD', bid: 1, ask: 1, price: 1, time: '' })
  await settled()
  expect(market).toMatchObject({ status: 'disconnected', data: { currentPrice: null } })
  // With nobody signed in, neither saving nor selecting a pair may have an effect, so the pound
  // stays selected.
  market.persistChartLayoutNow()
  await market.selectPair('USD_JPY')
  expect(market.selectedPair).toBe('GBP_USD')

  signIn('ben')
  expect(market).toMatchObject({ selectedPair: 'EUR_USD', drawings: [], error: null })
  await market.selectPair('GBP_USD')
  expect(market.drawings).toEqual([])
  // The first user's layout remains in storage, although the second user sees none of it on the
  // same pair.
  expect(localStorage.getItem('chartLayout_anna_GBP_USD_H1')).toContain('support_1')
})

it('lets go of series that nobody has looked at for long', async () => {
  vi.useRealTimers()
  // The flag affects contexts created afterwards, so `gc` is taken from a new one.
  setFlagsFromString('--expose-gc')
  const collectGarbage = runInNewContext('gc') as () => void
  const market = useMarketStore()
  getCandles.mockImplementation(() => Promise.resolve(hours(3, 1)))
  await market.fetchCandles('EUR_AUD', 'H1', 3)
  // Only a weak reference, since an ordinary variable would itself keep the list alive.
  const candles = new WeakRef(market.seriesOf('EUR_AUD', 'H1').candles)
  // Loads 26 other series, enough to push the first one out of memory.
  for (const quote of 'ABCDEFGHIJKLMNOPQRSTUVWXYZ')
    await market.fetchCandles(`USD_XX${quote}`, 'H1', 3)
  // A weak reference keeps its target until the current job ends, so collection has to wait for a
  // new one.
  await new Promise((resolve) => setTimeout(resolve))
  collectGarbage()
  expect(candles.deref()).toBeUndefined()
})
