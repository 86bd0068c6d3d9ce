/*
 * Tests how broker credentials are read, shared, changed and retried, with `brokerApiClient`
 * answered by the fixture. Tests swap `answer` to shape the replies and look in `sent` for the
 * number and order of requests. The last case uses the same client to check how account data is
 * unwrapped.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { endSession } from '@/core/session'
import { accountsService } from './accounts'
import { answerRequests, Failure, type SentRequest } from './answerRequests.fixture'
import { brokersService } from './brokers'
import { brokerApiClient } from './client'

describe('broker credentials', () => {
  let sent: SentRequest[]
  let answer: (request: SentRequest) => unknown

  beforeEach(() => {
    vi.useFakeTimers()
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    answer = () => ({ exists: true })
    // The arrow function looks `answer` up at each request, so a test can still replace it after
    // this setup.
    sent = answerRequests(brokerApiClient, (request) => answer(request))
    // Vitest runs a function returned from `beforeEach` as clean-up after the test.
    return () => vi.useRealTimers()
  })

  it('shares one reading among callers of one session', async () => {
    const replies = [
      brokersService.getBrokerCredentials('OANDA'),
      brokersService.getBrokerCredentials(),
    ]
    // `'OANDA'` and no argument lead to the same key and share a request. The call after the
    // session's end must send its own, hence two.
    endSession()
    replies.push(brokersService.getBrokerCredentials())
    await Promise.all(replies)
    expect(sent).toHaveLength(2)
  })

  it('reads again after a change', async () => {
    const before = brokersService.getBrokerCredentials()
    await brokersService.saveBrokerCredentials({
      credentials: { api_key: 'secret', account_id: '101' },
    })
    await Promise.all([before, brokersService.getBrokerCredentials()])
    expect(sent.map(({ method }) => method)).toEqual(['GET', 'POST', 'GET'])
    expect(sent[1]!.body).toEqual({
      credentials: {
        broker_type: 'oanda',
        access_token: 'secret',
        environment: 'practice',
        default_account_id: '101',
      },
    })
  })

  it.each([
    [503, 2],
    [404, 1],
  ])('after a %i makes %i attempts', async (status, attempts) => {
    answer = () => new Failure(status)
    // The expectation is attached before the timers run; otherwise the rejection would come while
    // nobody handles it.
    const outcome = expect(brokersService.getBrokerCredentials()).rejects.toMatchObject({ status })
    await vi.runAllTimersAsync()
    await outcome
    expect(sent).toHaveLength(attempts)
  })

  it('wraps bare account data and passes envelopes on', async () => {
    answer = () => ({ summary: {} })
    expect(await accountsService.getAccountData('oanda_1')).toEqual({
      success: true,
      data: { summary: {} },
    })
    answer = ({ url }) =>
      url.endsWith('accounts')
        ? { success: true, accounts: [{ id: 'oanda_1' }] }
        : { success: false, data: null, error: 'Broker is closed' }
    await expect(accountsService.getAllAccountData()).rejects.toThrow('Broker is closed')
  })
})
