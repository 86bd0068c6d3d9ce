/*
 * Runs the brokerage store against a staged gateway. Both API clients are answered by one
 * function, which reads the variables declared at the top of the suite; a test changes them to
 * decide what the gateway says next. Tests that need an account call connected() first, then set
 * the answers, then act on the store. Together they cover connecting, placing, cancelling and
 * closing, with emphasis on what may be told when an answer is lost, late or contradicted by the
 * account, and on keeping accounts and users apart.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { useNotification } from '@/core/composables/useNotification'
import {
  answerRequests,
  Failure,
  type SentRequest,
} from '@/core/services/api/answerRequests.fixture'
import { apiClient, brokerApiClient } from '@/core/services/api/client'
import { beginSession, endSession } from '@/core/session'
import { useAccountStore } from '@/features/accounts/stores/accountStore'
import { buildOrderRequest } from '@/features/trading/utils/orderRequest'
import { useBrokerageStore } from './brokerageStore'

const order = buildOrderRequest({ instrument: 'EUR_USD', side: 'buy', units: 1000 })
/**
 * The fill's id, 18, is also the id under which the position turns up in the account later.
 */
const filled = { orderCreateTransaction: { id: '17' }, orderFillTransaction: { id: '18' } }

describe('brokerage store', () => {
  // Requests of apiClient only; what brokerApiClient sends is answered but not recorded here.
  let sent: SentRequest[]
  let credentials: object
  let positions: object[]
  let orders: object[]
  // While this is pending, readings of the account hang; undefined lets them pass at once.
  let delay: Promise<void> | undefined
  /** What the gateway answers to anything that moves money. */
  let reply: () => unknown
  let isAccountReadable: boolean
  // What a reading of the account gets while isAccountReadable is false.
  let unreadable: Failure

  // Closing a position is a POST as well, so closes are counted here too.
  const ordersSent = () => sent.filter(({ method }) => method === 'POST')

  beforeEach(() => {
    setActivePinia(createPinia())
    beginSession('anna')
    // Timers run on by themselves, so the store's waits cost no real time. Tests that check exact
    // moments switch to manual.
    vi.useFakeTimers().setTimerTickMode('nextTimerAsync')
    credentials = { exists: true, environment: 'practice', default_account_id: '101' }
    // Both names share one array, so tests assign new arrays instead of adding to this one.
    positions = orders = []
    delay = undefined
    isAccountReadable = true
    unreadable = new Failure(503)
    reply = () => filled
    const answer = async ({ method, url }: SentRequest) => {
      // The order of these checks matters: anything that isn't a GET gets the reply, and
      // credentials stay readable even when the account isn't.
      if (method !== 'GET') return reply()
      if (url.includes('credentials')) return credentials
      if (!isAccountReadable) return unreadable
      // The positions and orders are taken after the wait, so a delayed answer shows them as they
      // are when it is released.
      await delay
      const summary = { balance: 500 }
      // The url comes back as the account's id, which lets a test see from summary.id which
      // account was read.
      return { success: true, data: { account_id: url, summary, positions, orders } }
    }
    sent = answerRequests(apiClient, answer)
    answerRequests(brokerApiClient, answer)
    vi.spyOn(console, 'info').mockImplementation(() => {})
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    vi.spyOn(console, 'error').mockImplementation(() => {})
    // Vitest runs the returned function after each test.
    return () => {
      endSession()
      useNotification().clearAllNotifications()
      vi.useRealTimers()
    }
  })

  async function connected() {
    const brokerage = useBrokerageStore()
    await brokerage.fetchBrokerAccounts()
    // Emptied in place, because the fixture goes on adding to this same array. From here on only
    // what the test itself causes is counted.
    sent.length = 0
    return brokerage
  }

  it('connects to the account of the credentials, and to another one with new credentials', async () => {
    const brokerage = useBrokerageStore()
    expect(await brokerage.fetchBrokerAccounts()).toMatchObject([
      { id: 'oanda_101', type: 'PRACTICE' },
    ])
    expect(brokerage.isConnected).toBe(true)

    // The account is named by account_id here and by default_account_id before; the store has to
    // accept both.
    credentials = { exists: true, environment: 'live', account_id: '202' }
    // The account store reads the new credentials before connect() is called.
    await useAccountStore().fetchOandaConfig()
    await brokerage.connect()
    expect(brokerage.selectedAccount).toMatchObject({ id: 'oanda_202', type: 'LIVE' })
    expect(brokerage.summary?.id).toContain('oanda_202')
  })

  it('lets go of an account whose credentials were deleted in another tab', async () => {
    const brokerage = await connected()
    credentials = { exists: false }
    // The 404 on the account is the only hint during the refresh; the store has to find out about
    // the credentials itself.
    isAccountReadable = false
    unreadable = new Failure(404)
    await brokerage.refreshData()
    await vi.waitFor(() =>
      expect(brokerage).toMatchObject({ status: 'disconnected', orderAccount: undefined }),
    )
  })

  it('says when there are no credentials, and sends no order', async () => {
    credentials = { exists: false }
    const brokerage = useBrokerageStore()
    expect(await brokerage.fetchBrokerAccounts()).toEqual([])
    expect(brokerage.error).toBe('OANDA account ID is not configured. Add credentials in Settings.')
    // Refused before anything is sent, as the next line confirms.
    await expect(brokerage.createOrder(order)).rejects.toThrow('Not connected to brokerage.')
    expect(ordersSent()).toEqual([])
  })

  it('waits for credentials that cannot be read, and then connects by itself', async () => {
    const saved = credentials
    credentials = new Failure(403)
    const brokerage = useBrokerageStore()
    await brokerage.fetchBrokerAccounts()
    expect(brokerage).toMatchObject({
      status: 'error',
      error: 'Your broker credentials could not be read.',
    })
    // Nothing is called after this, so the connection can only come from the store's own retry.
    credentials = saved
    await vi.waitFor(() => expect(brokerage).toMatchObject({ isConnected: true, error: null }))
  })

  it('tells a fill while the account is slow; the position follows', async () => {
    const brokerage = await connected()
    positions = [{ trade_id: '18', instrument: 'EUR_USD', units: 1000, avg_price: 1.1 }]
    let answerReading = () => {}
    // Readings hang from here until answerReading() is called, while the order is still answered
    // at once.
    delay = new Promise((resolve) => (answerReading = resolve))
    await brokerage.createOrder(order)
    expect(ordersSent()).toMatchObject([{ url: '/api/v1/user/accounts/oanda_101/orders' }])
    // createOrder has ended on the fill alone; the position is missing until the account answers.
    expect(brokerage).toMatchObject({ positions: [], error: null })
    answerReading()
    // The entry has no id of its own and no unrealized result, so it goes by its trade_id and
    // counts 0.
    await vi.waitFor(() =>
      expect(brokerage.positions).toMatchObject([{ id: '18', averagePrice: 1.1, unrealizedPL: 0 }]),
    )
  })

  // In the last case the request itself succeeds, and only the cancelling transaction in the reply
  // tells of the failure. Its code is put into words: MARKET_HALTED becomes "Market halted".
  it.each([
    ['the gateway refuses', () => new Failure(400, 'Insufficient margin'), 'Insufficient margin'],
    ['the gateway refuses without a reason', () => new Failure(400), 'Failed to create order.'],
    [
      'the broker cancels the accepted order',
      () => ({ orderCancelTransaction: { reason: 'MARKET_HALTED' } }),
      'Market halted',
    ],
  ])('fails with the reason when %s', async (_case, refusal, reason) => {
    const brokerage = await connected()
    reply = refusal
    await expect(brokerage.createOrder(order)).rejects.toMatchObject({
      message: reason,
      outcome: 'refused',
    })
    expect(brokerage.error).toBe(reason)

    // The next order that goes through clears the former error.
    reply = () => filled
    await brokerage.createOrder(order)
    expect(brokerage.error).toBeNull()
  })

  it('takes a double click for one order, however fast the gateway answers', async () => {
    const brokerage = await connected()
    vi.setTimerTickMode('manual')
    const first = brokerage.createOrder(order)
    // The gateway answers at once, yet after 400 ms the first order still counts as under way. The
    // second click is therefore refused, and 100 ms later the first one ends.
    await vi.advanceTimersByTimeAsync(400)
    await expect(brokerage.createOrder(order)).rejects.toMatchObject({ outcome: 'busy' })
    await vi.advanceTimersByTimeAsync(100)
    await first
    expect(brokerage.isPlacingOrder()).toBe(false)
    expect(ordersSent()).toHaveLength(1)
  })

  // Matches the order above, although the units are text and the side is long instead of buy.
  const bought = { instrument: 'EUR_USD', side: 'long', units: '1000' }
  // Equal but for their ids, as if the same order had been filled twice.
  const boughtTwice = [
    { ...bought, id: '18' },
    { ...bought, id: '20' },
  ]

  it('warns when the account shows an order twice that was filled', async () => {
    const brokerage = await connected()
    positions = boughtTwice
    await brokerage.createOrder(order)
    // createOrder has already succeeded by now; the double entry only shows in the reading that
    // follows, so it is told by a warning and not by a rejection.
    await vi.waitFor(() => expect(brokerage.error).toContain('placed twice'))
    const { notifications } = useNotification()
    expect(notifications.value).toMatchObject([{ type: 'warning', sticky: true }])
  })

  const broken = new Error('Network Error')
  // After a failure the account decides. An order that shows up makes the outcome unknown, even
  // after a 400 that names a reason. With nothing there, a 500 that gives its reason counts as
  // refused, while a 504 or a lost connection stays unknown, since the order may still arrive.
  it.each<[string, unknown, object[], string, string]>([
    ['a fill', new Failure(500, 'No reply'), [boughtTwice[0]!], 'unknown', 'shows the order'],
    ['two fills', broken, boughtTwice, 'unknown', 'placed twice'],
    ['two fills', new Failure(400, 'Insufficient margin'), boughtTwice, 'unknown', 'placed twice'],
    ['nothing', new Failure(500, 'Database locked'), [], 'refused', 'Database locked'],
    ['nothing so far', new Failure(504), [], 'unknown', 'may have been placed'],
    ['nothing so far', broken, [], 'unknown', 'may have been placed'],
  ])('lets the account tell: %s after %o', async (_case, failure, entries, outcome, text) => {
    const brokerage = await connected()
    reply = () => {
      // The entries appear only once the order has been sent, so the account was without them
      // before.
      positions = entries
      // A lost connection is thrown, as there is no answer to return.
      if (failure instanceof Error) throw failure
      return failure
    }
    await expect(brokerage.createOrder(order)).rejects.toMatchObject({
      outcome,
      message: expect.stringContaining(text) as string,
    })
  })

  const cancelled = { orderCancelTransaction: { reason: 'CLIENT_REQUEST' } }
  // The list of waiting orders decides, not the answer alone. A 404 is fine if the order is gone
  // without a new position, but an error if it was filled; an empty object is no proof while the
  // order still waits.
  it.each<[string, unknown, 'gone' | 'waiting' | 'filled', string | null]>([
    ['is confirmed', cancelled, 'gone', null],
    ['is confirmed without a word', '', 'gone', null],
    ['got lost', broken, 'gone', null],
    ['answers the second try', new Failure(404, 'Order 7 is not pending'), 'gone', null],
    ['is an error', { error: 'The market is halted' }, 'waiting', 'The market is halted'],
    ['is a detail', { detail: 'The market is halted' }, 'waiting', 'The market is halted'],
    ['claims what is not so', {}, 'waiting', 'Order 7 is still waiting.'],
    ['comes too late', new Failure(404, 'Order 7 is not pending'), 'filled', 'was filled before'],
  ])('cancels an order whose answer %s: %o', async (_case, answer, fate, text) => {
    orders = [{ id: '7', instrument: 'EUR_USD', units: 1000 }]
    const brokerage = await connected()
    reply = () => {
      if (fate !== 'waiting') orders = []
      // Gone from the orders and present among the positions means filled, not cancelled.
      if (fate === 'filled') positions = [boughtTwice[0]!]
      if (answer instanceof Error) throw answer
      return answer
    }
    const cancelling = brokerage.cancelOrder('7')
    if (text) await expect(cancelling).rejects.toThrow(text)
    else await cancelling
    // The orders are up to date after a failed cancellation too.
    expect(brokerage.orders).toHaveLength(fate === 'waiting' ? 1 : 0)
  })

  it('says nothing of one account beside another', async () => {
    const brokerage = await connected()
    reply = () => new Failure(400, 'Insufficient margin')
    // The expectation is attached before the account changes, so that the rejection is handled
    // whenever it comes. Whoever placed the order still learns its reason.
    const order101 = expect(brokerage.createOrder(order)).rejects.toThrow('Insufficient margin')
    credentials = { exists: true, environment: 'live', account_id: '202' }
    await useAccountStore().fetchOandaConfig()
    isAccountReadable = false
    await Promise.all([order101, brokerage.connect()])
    // The shared state speaks of the new account only: neither the first one's balance nor its
    // refused order is left, just the failed connection.
    expect(brokerage).toMatchObject({
      selectedAccountId: 'oanda_202',
      summary: null,
      error: 'Failed to connect to brokerage.',
    })
  })

  it('keeps new orders back after silence until the account was read again', async () => {
    const brokerage = await connected()
    vi.setTimerTickMode('manual')
    reply = () => {
      throw new Error('Network Error')
    }
    // Neither the order nor the account answers now, so nothing can tell whether the order was
    // placed.
    isAccountReadable = false
    // Left pending on purpose: it settles only after the account can be read again.
    const outcome = expect(brokerage.createOrder(order)).rejects.toMatchObject({
      outcome: 'unknown',
    })
    await vi.advanceTimersByTimeAsync(60_000)
    // Even after a minute a new order is held back, because it might double the first.
    expect(brokerage.isPlacingOrder()).toBe(true)
    expect(brokerage.error).toContain('may have been placed')
    await expect(brokerage.createOrder(order)).rejects.toMatchObject({ outcome: 'busy' })

    isAccountReadable = true
    // The store keeps trying by itself, and within these 15 seconds a reading succeeds and frees
    // the way for new orders.
    await vi.advanceTimersByTimeAsync(15_000)
    await outcome
    expect(brokerage.isPlacingOrder()).toBe(false)
    expect(ordersSent()).toHaveLength(1)
  })

  it('breaks the silence about an order that is answered late', async () => {
    const brokerage = await connected()
    vi.setTimerTickMode('manual')
    let answerOrder = (_reply: unknown) => {}
    // answerOrder gets its real function only when the request arrives, so it may not be called
    // before that.
    reply = () => new Promise((resolve) => (answerOrder = resolve))
    const placing = brokerage.createOrder(order)
    await vi.advanceTimersByTimeAsync(5000)
    // After five seconds the user is told that the order is still open; the late fill then takes
    // that message back.
    expect(brokerage.error).toContain('No answer yet')
    answerOrder(filled)
    await placing
    expect(brokerage.error).toBeNull()
  })

  it('closes two positions at once, and neither of them twice', async () => {
    positions = [
      { id: 'a', trade_id: '1', instrument: 'EUR_USD', units: 1 },
      { id: 'b', trade_id: '2', instrument: 'USD_JPY', units: 1 },
    ]
    const brokerage = await connected()
    const closes = [brokerage.closeTrade('a'), brokerage.closeTrade('b')]
    // Only the position that is being closed is blocked; the other one goes through beside it.
    await expect(brokerage.closeTrade('a')).rejects.toMatchObject({ outcome: 'busy' })
    await Promise.all(closes)
    // The gateway is addressed by the trade_id, 1 and 2, and not by the id that closeTrade was
    // given.
    expect(ordersSent().map(({ url }) => url)).toEqual([
      '/api/v1/trading/positions/1/close',
      '/api/v1/trading/positions/2/close',
    ])
  })

  it.each([
    ['the answer got lost', new Error('Network Error')],
    ['the browser asked twice', new Failure(404, 'Trade 1 is not open')],
  ])('calls a position closed that is gone, although %s', async (_case, failure) => {
    positions = [{ id: '1', instrument: 'EUR_USD', units: 1 }]
    const brokerage = await connected()
    reply = () => {
      // The position disappears although the request fails, so the account proves that it was
      // closed.
      positions = []
      if (failure instanceof Error) throw failure
      return failure
    }
    await brokerage.closeTrade('1')
    expect(brokerage).toMatchObject({ positions: [], error: null })

    // This position can be named by its id or its trade_id. Both calls get as far as the gateway's
    // refusal, and the first failure doesn't block the second try.
    positions = [{ id: 'a', trade_id: '2', instrument: 'EUR_USD', units: 1 }]
    await brokerage.refreshData()
    reply = () => new Failure(400, 'The market is halted')
    await expect(brokerage.closeTrade('a')).rejects.toThrow('The market is halted')
    await expect(brokerage.closeTrade('2')).rejects.toThrow('The market is halted')
  })

  it('keeps the last figures after a failed refresh or a silent one, marked as such until the next', async () => {
    const brokerage = await connected()
    isAccountReadable = false
    await brokerage.refreshData()
    // The store stays connected and keeps the old balance; isOutdated is what tells it from a
    // fresh one.
    expect(brokerage).toMatchObject({
      status: 'connected',
      summary: { balance: 500 },
      isOutdated: true,
      error: 'Failed to refresh brokerage data.',
    })
    isAccountReadable = true
    await brokerage.refreshData()
    expect(brokerage).toMatchObject({ isOutdated: false, error: null })

    vi.setTimerTickMode('manual')
    let answerReading = () => {}
    delay = new Promise((resolve) => (answerReading = resolve))
    const refreshing = brokerage.refreshData()
    // Ten seconds without an answer mark the figures as outdated while the reading is still under
    // way; its late answer takes the mark away.
    await vi.advanceTimersByTimeAsync(10_000)
    expect(brokerage.isOutdated).toBe(true)
    answerReading()
    await refreshing
    expect(brokerage.isOutdated).toBe(false)
  })

  it('tells the next user nothing of an order under way', async () => {
    positions = [{ id: 'a', instrument: 'EUR_USD', units: 1 }]
    const brokerage = await connected()
    let answerOrder = (_reply: unknown) => {}
    reply = () => new Promise((resolve) => (answerOrder = resolve))
    // Serves for success and failure alike, so one check shows that neither was told.
    const settled = vi.fn()
    void brokerage.createOrder(order).then(settled, settled)
    // The order has to be on its way before the session ends, or there would be no late answer to
    // test.
    await vi.waitFor(() => expect(ordersSent()).toHaveLength(1))

    endSession()
    beginSession('ben')
    expect(brokerage).toMatchObject({
      status: 'disconnected',
      summary: null,
      positions: [],
      brokerAccounts: [],
      selectedAccountId: null,
    })
    // The former user's open order doesn't block the next one's.
    expect(brokerage.isPlacingOrder()).toBe(false)
    answerOrder(new Failure(400, "Anna's order was refused"))
    // One turn of the timers lets the late refusal get through to the store.
    await new Promise((resolve) => setTimeout(resolve))
    // The promise stays pending instead of rejecting, so nothing can show the old refusal to the
    // new user.
    expect(settled).not.toHaveBeenCalled()
    expect(brokerage.error).toBeNull()
  })
})
