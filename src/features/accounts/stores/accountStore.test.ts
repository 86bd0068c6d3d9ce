/*
 * Checks how the account store reads, keeps and forgets the saved credentials, and how it turns
 * figures into texts. The fake gateway answers with whatever `credentials` holds at that moment.
 * Reloads are imitated with a new Pinia and a preserved copy in the session storage, which shows
 * what survives for the same user and what does not for another.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { answerRequests, Failure } from '@/core/services/api/answerRequests.fixture'
import { apiClient, brokerApiClient } from '@/core/services/api/client'
import { beginSession, endSession } from '@/core/session'
import { OANDA_STUB_STORAGE_KEY } from '../utils/oandaStub'
import { useAccountStore } from './accountStore'

describe('account store', () => {
  let credentials: unknown

  beforeEach(() => {
    setActivePinia(createPinia())
    sessionStorage.clear()
    beginSession('anna')
    // The token is there to prove that it does not reach the session storage.
    credentials = { exists: true, account_id: '101', access_token: 'never stored' }
    answerRequests(brokerApiClient, () => credentials)
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    return endSession
  })

  /** What a reload leaves: the tab's storage and the same user. */
  function reloaded(userId = 'anna') {
    setActivePinia(createPinia())
    // Ending the session clears the stored copy, which a real reload would not do, so it is saved
    // before and put back after.
    const stored = sessionStorage.getItem(OANDA_STUB_STORAGE_KEY)
    endSession()
    if (stored) sessionStorage.setItem(OANDA_STUB_STORAGE_KEY, stored)
    beginSession(userId)
    return useAccountStore()
  }

  it('knows the account after a reload before the gateway answers, for the same user only', async () => {
    await useAccountStore().fetchOandaConfig()
    expect(sessionStorage.getItem(OANDA_STUB_STORAGE_KEY)).not.toContain('never stored')

    let store = reloaded()
    // The gateway fails, so what the store knows can come only from the stored copy.
    credentials = new Failure(404)
    await store.fetchOandaConfig()
    expect(store.oandaConfig).toMatchObject({
      default_account_id: '101',
      environment: 'practice',
    })

    // The copy is still in the storage, but it belongs to another user and must be ignored.
    store = reloaded('ben')
    await store.fetchOandaConfig()
    expect(store.oandaConfig).toBeNull()
  })

  it('believes the gateway when it knows of no credentials', async () => {
    await useAccountStore().fetchOandaConfig()
    const store = reloaded()
    // Unlike a failure, this is a clear answer, so it overrules the stored copy and removes it.
    credentials = { exists: false }
    await store.fetchOandaConfig()
    expect(store.oandaConfig).toBeNull()
    expect(sessionStorage.getItem(OANDA_STUB_STORAGE_KEY)).toBeNull()
  })

  it('does not bring deleted credentials back with a late reply', async () => {
    const store = useAccountStore()
    // Not awaited, so that the credentials are forgotten while their reply is still on its way.
    const reading = store.fetchOandaConfig()
    store.forgetOandaConfig()
    await reading
    expect(store.oandaConfig).toBeNull()
  })

  it('reads the figures of the first account and writes them as texts', async () => {
    const summary = { balance: 1000, equity: 990, currency: 'EUR', account_id: '101' }
    answerRequests(brokerApiClient, ({ url }) => {
      if (url.includes('credentials')) return credentials
      return url.endsWith('/data')
        ? { summary }
        : { success: true, accounts: [{ id: 'oanda_101' }] }
    })
    // Ratios become whole percentages: 0.685 gives 69% and 0.032 gives 3%. The missing profit
    // factor appears as 0.0.
    answerRequests(apiClient, () => ({ win_rate: 0.685, max_drawdown: 0.032, total_trades: 12 }))
    const store = useAccountStore()
    await store.fetchAccountData()
    expect(store).toMatchObject({
      formattedBalance: '€1,000.00',
      accountInfo: { equity: 990, marginUsed: 0 },
      performanceMetrics: { win_rate: '69%', profit_factor: '0.0', drawdown: '3%', trades: '12' },
    })
    expect(store.balanceHistory).toMatchObject([{ value: 1000 }])
    expect(store.equityHistory).toMatchObject([{ value: 990 }])

    // Switching accounts starts the history anew: one point with the demo balance, without the
    // earlier 1000.
    store.selectAccount('demo')
    expect(store.balanceHistory).toMatchObject([{ value: 100_000 }])
  })
})
