/*
 * Checks what saving broker credentials does to the rest of the application: which account is
 * selected afterwards, and what remains when saving fails. The real stores run against a simulated
 * server whose state the tests steer through three variables. Each test begins connected to
 * account 1 and tries to save account 2.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { answerRequests, Failure } from '@/core/services/api/answerRequests.fixture'
import { brokerApiClient } from '@/core/services/api/client'
import { realtimeAccountService } from '@/core/services/realtimeAccountService'
import { beginSession, endSession } from '@/core/session'
import { useAccountManagementStore } from '@/features/accounts/stores/accountManagementStore'
import { useAccountStore } from '@/features/accounts/stores/accountStore'
import { useBrokerageStore } from '@/features/trading/stores/brokerageStore'
import { useCredentialsStore } from './credentialsStore'

const entered = { access_token: 'a token', environment: 'live', default_account_id: '2' } as const

describe('credentials store', () => {
  // The server's side: what it has stored, whether that can be read back, and how it answers a
  // save.
  let stored: object
  let isReadable: boolean
  let answerToSaving: () => unknown

  beforeEach(async () => {
    setActivePinia(createPinia())
    beginSession('anna')
    // Timers fire by themselves one after another, so delays in the stores cost no real time.
    vi.useFakeTimers().setTimerTickMode('nextTimerAsync')
    vi.spyOn(realtimeAccountService, 'startPolling').mockImplementation(() => {})
    for (const level of ['info', 'warn', 'error'] as const) {
      vi.spyOn(console, level).mockImplementation(() => {})
    }
    stored = { exists: true, environment: 'practice', default_account_id: '1' }
    isReadable = true
    answerToSaving = () => ({ success: true })
    answerRequests(brokerApiClient, ({ method, url }) => {
      if (method === 'POST') {
        // The save is stored before the answer is made, so an answer that throws still leaves the
        // new account on the server. The token is blanked, as reading back doesn't return it.
        stored = { exists: true, ...entered, access_token: undefined }
        return answerToSaving()
      }
      if (url.includes('credentials')) return isReadable ? stored : new Failure(404)
      if (!url.endsWith('/data')) return { success: true, accounts: [] }
      return { success: true, data: { account_id: url.split('/')[5], summary: { balance: 1 } } }
    })
    // Connects to the stored account first, so that a later change of selection can be told from
    // the initial one.
    await useBrokerageStore().fetchBrokerAccounts()
    // Vitest runs a function returned from beforeEach as the cleanup after each test.
    return () => {
      endSession()
      vi.useRealTimers()
    }
  })

  async function expectNewAccountInForce() {
    // Polls, because the new account may come into force only after the save has settled.
    await vi.waitFor(() =>
      expect(useBrokerageStore()).toMatchObject({
        status: 'connected',
        selectedAccount: { id: 'oanda_2', type: 'LIVE' },
      }),
    )
    expect(useAccountManagementStore().selectedAccount).toBe('oanda_2')
  }

  it('takes the application to the new account, even when that cannot be read back', async () => {
    // Reading the credentials now gives a 404, so the new account has to be known from what was
    // entered.
    isReadable = false
    await useCredentialsStore().save(entered)
    await expectNewAccountInForce()
    expect(JSON.stringify(useAccountStore().oandaConfig)).not.toContain(entered.access_token)
  })

  it('follows credentials that were saved although no answer came', async () => {
    answerToSaving = () => {
      throw new Error('Network Error')
    }
    // The save still rejects, marked as unknown, while the switch goes ahead.
    await expect(useCredentialsStore().save(entered)).rejects.toMatchObject({ outcome: 'unknown' })
    await expectNewAccountInForce()
  })

  it('stays with the account when the new credentials are refused', async () => {
    const { oandaConfig } = useAccountStore()
    answerToSaving = () => ({ success: false, message: 'The token is not valid' })
    await expect(useCredentialsStore().save(entered)).rejects.toThrow('The token is not valid')
    // Compares identity: the configuration must be the very same object, not an equal one put in
    // its place.
    expect(useAccountStore().oandaConfig).toBe(oandaConfig)
    expect(useBrokerageStore().selectedAccountId).toBe('oanda_1')
  })
})
