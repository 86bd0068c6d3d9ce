/*
 * Runs the account feed on a fake clock, with the broker client's requests recorded and answered
 * by the test. Addresses ending in "/data" get the account reply and others get the trades; both
 * can be swapped in mid-test to imitate a change, a slow answer or a failure. Timer advances of
 * zero just let pending promises settle.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { AccountData } from '@/core/types/accounts'
import { answerRequests, Failure, type SentRequest } from './api/answerRequests.fixture'
import { brokerApiClient } from './api/client'
import { RealtimeAccountService } from './realtimeAccountService'

describe('realtime account feed', () => {
  let feed: RealtimeAccountService
  let sent: SentRequest[]
  let accountReply: (url: string) => unknown
  let trades: unknown
  const onData = vi.fn<(data: AccountData) => void>()
  const onActivity = vi.fn()

  const dataOf = (balance: number) => ({ success: true, data: { summary: { balance } } })
  // One balance per delivery, so the list shows how often listeners were called as well as with
  // what.
  const balances = () => onData.mock.calls.map(([{ summary }]) => summary.balance)
  const accountRequests = () => sent.filter(({ url }) => url.endsWith('/data'))

  beforeEach(() => {
    vi.useFakeTimers()
    vi.spyOn(console, 'error').mockImplementation(() => {})
    vi.spyOn(console, 'debug').mockImplementation(() => {})
    onData.mockReset()
    onActivity.mockReset()
    accountReply = () => dataOf(100)
    trades = []
    sent = answerRequests(brokerApiClient, ({ url }) =>
      url.endsWith('/data') ? accountReply(url) : trades,
    )
    feed = new RealtimeAccountService()
    feed.onAccountUpdate(onData)
    feed.onTradingActivity(onActivity)
  })
  afterEach(() => {
    feed.stopPolling()
    vi.useRealTimers()
  })

  it('delivers changes, and unchanged data after a restart or on demand', async () => {
    feed.startPolling('oanda_1', 1000)
    // Repeating the same start changes nothing. Requests go out at 0, 1000 and 2000 ms, which
    // makes three, and the identical replies are delivered once.
    feed.startPolling('oanda_1', 1000)
    await vi.advanceTimersByTimeAsync(2500)
    expect(accountRequests()).toHaveLength(3)
    expect(balances()).toEqual([100])
    feed.redeliver()
    await vi.advanceTimersByTimeAsync(1000)
    expect(balances()).toEqual([100, 100])
    feed.stopPolling()
    // Starting again asks for redelivery by itself, so the unchanged balance arrives a third time.
    feed.startPolling('oanda_1', 1000)
    await vi.advanceTimersByTimeAsync(0)
    expect(balances()).toEqual([100, 100, 100])
  })

  it('polls another account at once and drops the late reply of the former one', async () => {
    // Answers after 5000 ms, long after the switch to the second account, whose balance of 2 must
    // remain the only delivery.
    const slow = new Promise((resolve) => setTimeout(() => resolve(dataOf(1)), 5000))
    accountReply = (url) => (url.includes('oanda_1/') ? slow : dataOf(2))
    trades = [{ trade_id: 'T1', instrument: 'EUR_USD' }]
    feed.startPolling('oanda_1', 60_000)
    await vi.advanceTimersByTimeAsync(0)
    trades = []
    feed.startPolling('oanda_2', 60_000)
    // Checked before any reply can arrive: the start itself has emptied the list and told the
    // listeners.
    expect(feed.getCurrentTradingActivity()).toEqual([])
    expect(onActivity).toHaveBeenLastCalledWith([])
    await vi.advanceTimersByTimeAsync(10_000)
    expect(balances()).toEqual([2])
  })

  it('counts as failed while an answer takes long', async () => {
    // Fifteen seconds is slow but within the request's timeout, so the failure comes from the
    // silence timer and the late answer clears it.
    accountReply = () => new Promise((resolve) => setTimeout(() => resolve(dataOf(1)), 15_000))
    feed.startPolling('oanda_1', 60_000)
    await vi.advanceTimersByTimeAsync(10_000)
    expect(feed.hasFailed.value).toBe(true)
    await vi.advanceTimersByTimeAsync(5000)
    expect(feed.hasFailed.value).toBe(false)
  })

  it.each([
    [504, 3],
    [500, 1],
  ])('after a %i makes %i attempts and keeps the last data', async (status, attempts) => {
    feed.startPolling('oanda_1', 10_000)
    await vi.advanceTimersByTimeAsync(0)
    accountReply = () => new Failure(status)
    // The failing reading starts at the 10 s tick. A 504 is tried three times with 800 ms pauses,
    // which ends before the next tick at 20 s; a 500 is not repeated.
    await vi.advanceTimersByTimeAsync(15_000)
    expect(accountRequests()).toHaveLength(1 + attempts)
    expect(feed.getCurrentAccountData()).toEqual({ summary: { balance: 100 } })
  })

  it('describes open trades, whatever a failing listener does', async () => {
    onActivity.mockImplementationOnce(() => {
      throw new Error('broken')
    })
    const second = vi.fn()
    feed.onTradingActivity(second)
    trades = [{ trade_id: 'T1', instrument: 'EUR_USD', current_units: '100', realized_pnl: 5 }]
    feed.startPolling('oanda_101-001')
    await vi.advanceTimersByTimeAsync(0)
    // The account request leaves first, so the trades request is second. The id is split at the
    // underscore into broker and account.
    expect(sent[1]!.url).toBe('/api/v1/brokers/oanda/accounts/101-001/open-trades?limit=20')
    expect(second).toHaveBeenCalledWith([
      expect.objectContaining({ id: 'T1', type: 'trade', size: '100', pnl: 5, status: 'open' }),
    ])
    // The getter returns the rows as received, not the descriptions given to listeners.
    expect(feed.getCurrentTradingActivity()).toBe(trades)
  })
})
