/*
 * Drives the account management store through whole sessions, with the gateway, the realtime feed
 * and the clock replaced. Each test sets the variables `credentials`, `accounts` and
 * `readAccount`, which the fake gateway consults at the moment of a request, so a test can change
 * its answers halfway. The feed never polls: its callback is caught in `announce`, and tests call
 * that to deliver data as the feed would. Requests are collected in `sent`, from which readings of
 * account data are counted.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import {
  answerRequests,
  Failure,
  type SentRequest,
} from '@/core/services/api/answerRequests.fixture'
import { brokerApiClient } from '@/core/services/api/client'
import { realtimeAccountService } from '@/core/services/realtimeAccountService'
import { beginSession, endSession } from '@/core/session'
import type { AccountData } from '@/core/types/accounts'
import { useAccountManagementStore } from './accountManagementStore'
import { useAccountStore } from './accountStore'

type Store = ReturnType<typeof useAccountManagementStore>

const listed = (number: string) => ({
  id: `oanda_${number}`,
  broker_type: 'oanda',
  display_name: `OANDA ${number}`,
})

const dataOf = (id: string, balance: number) =>
  ({
    account_id: id,
    broker_type: 'oanda',
    summary: { balance },
    positions: [],
  }) as unknown as AccountData

describe('account management store', () => {
  let sent: SentRequest[]
  let credentials: object
  let accounts: object[]
  let readAccount: (url: string) => unknown
  let announce: (data: AccountData) => void

  // Only readings of account data end in `/data`, so requests for the credentials and for the list
  // do not count here.
  const accountReadings = () => sent.filter(({ url }) => url.endsWith('/data'))

  beforeEach(() => {
    setActivePinia(createPinia())
    beginSession('anna')
    // The clock must be fake before a store starts any wait, so that the pauses between repeated
    // readings pass only when a test advances them.
    vi.useFakeTimers()
    credentials = { exists: true, default_account_id: '1' }
    accounts = [listed('1'), listed('2')]
    // The account id is the sixth piece of the URL when it is cut at the slashes, so each account
    // is answered with data under its own id.
    readAccount = (url) => ({ success: true, data: dataOf(url.split('/')[5]!, 500) })
    sent = answerRequests(brokerApiClient, ({ url }) => {
      if (url.includes('credentials')) return credentials
      return url.endsWith('/data') ? readAccount(url) : { success: true, accounts }
    })
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    vi.spyOn(realtimeAccountService, 'startPolling').mockImplementation(() => {})
    // The callback reaches `announce` only when the store starts listening. A test must therefore
    // have opened a broker account before it can announce anything.
    vi.spyOn(realtimeAccountService, 'onAccountUpdate').mockImplementation(
      (callback) => (announce = callback),
    )
    // Vitest runs a function returned from `beforeEach` after the test, so the session ends and
    // the real clock returns even when the test fails.
    return () => {
      endSession()
      vi.useRealTimers()
    }
  })

  it('chooses the first OANDA account once for all who initialize, and loads it once', async () => {
    const management = useAccountManagementStore()
    // Both calls are made before the first has finished, so the second gets the promise of the
    // first, and only one reading goes out.
    await Promise.all([management.initialize(), management.initialize()])
    expect(management).toMatchObject({
      selectedAccount: 'oanda_1',
      selectedAccountDisplayName: 'OANDA 1',
      isConnected: true,
      accountInfo: { balance: 500 },
    })
    expect(accountReadings()).toHaveLength(1)
  })

  // The first entry of each pair fills the `%s` in the title; the second is the step by which the
  // user leaves the broker account.
  it.each<[string, (store: Store) => Promise<void> | void]>([
    ['chose the demo account', (store) => store.selectAccount('demo')],
    ['disconnected', (store) => store.disconnectBroker()],
  ])('does not choose for a user who %s, until he signs in again', async (_case, leave) => {
    const management = useAccountManagementStore()
    await management.initialize()
    await leave(management)
    // A second run finds the demo account selected, as a fresh store would. Only the remembered
    // choice keeps it from opening oanda_1 again.
    await management.initialize()
    expect(management.selectedAccount).toBe('demo')
    expect(management.accountInfo.balance).toBe(100_000)

    // Ending the session forgets the choice, although the store instance stays the same.
    endSession()
    beginSession('anna')
    await management.initialize()
    expect(management.selectedAccount).toBe('oanda_1')
  })

  it('finds the demo account again after a reload, until the credentials lead back', async () => {
    const management = useAccountManagementStore()
    await management.initialize()
    management.disconnectBroker()

    // A new Pinia stands for the reload: the new store has lost its own flag, so the demo choice
    // must come from what `demoChoice` kept.
    setActivePinia(createPinia())
    const reloaded = useAccountManagementStore()
    await reloaded.initialize()
    expect(reloaded).toMatchObject({ selectedAccount: 'demo', isAccountKnown: true })
    await reloaded.handleCredentialsUpdated()
    expect(reloaded.selectedAccount).toBe('oanda_1')
  })

  it('opens the account that the credentials name, whatever else is listed', async () => {
    credentials = { exists: true, default_account_id: '2' }
    // The empty entry must be dropped rather than break the list: three options remain, the demo
    // account and the two real ones.
    accounts = [null, listed('1'), listed('2')] as object[]
    const management = useAccountManagementStore()
    await management.initialize()
    expect(management.selectedAccount).toBe('oanda_2')
    expect(management.accountDropdownOptions).toHaveLength(3)
  })

  it('shows no play money while the credentials cannot be read, and heals by itself', async () => {
    // With a refused reading and an empty list nothing tells whether an account exists. The store
    // then stops before it loads any figures, so the balance stays 0 instead of showing the demo
    // amount.
    credentials = new Failure(403)
    accounts = []
    const management = useAccountManagementStore()
    await management.initialize()
    expect(management).toMatchObject({
      isAccountKnown: false,
      accountInfo: { balance: 0 },
      error: 'Your broker credentials could not be read.',
    })
    credentials = { exists: true, default_account_id: '1' }
    // Nobody calls the store here. The account store reads the credentials again by itself, and
    // the watcher on them starts a new run, which gets oanda_1 from the credentials because the
    // list is still empty.
    await vi.advanceTimersByTimeAsync(5000)
    expect(management).toMatchObject({ selectedAccount: 'oanda_1', error: null })
  })

  it('follows credentials that were changed in another tab', async () => {
    const management = useAccountManagementStore()
    await management.initialize()
    credentials = { exists: true, default_account_id: '2' }
    // The old account answers 404, which makes the store read credentials and list again and open
    // oanda_2 within the same awaited call.
    readAccount = (url) => (url.includes('oanda_1') ? new Failure(404) : dataOf('oanda_2', 222))
    await management.fetchAccountData('oanda_1')
    expect(management).toMatchObject({ selectedAccount: 'oanda_2', accountInfo: { balance: 222 } })

    // Now no credentials exist and the list is empty without an error, the one case in which a
    // missing account leads to the demo account.
    credentials = { exists: false }
    accounts = []
    readAccount = () => new Failure(404)
    await management.fetchAccountData('oanda_2')
    expect(management).toMatchObject({ isDemoAccount: true, isConnected: false, error: null })
  })

  it('ends a warning with any good reply, although nothing has changed', async () => {
    const management = useAccountManagementStore()
    await management.initialize()
    // A 400 is not repeated, so the call ends without advancing the clock. The figures stay on
    // display, which makes them outdated.
    readAccount = () => new Failure(400, 'Try again')
    await management.fetchAccountData('oanda_1')
    expect(management).toMatchObject({ error: 'Try again', isOutdated: true })
    // Raising the counter stands for a good reply of the feed without new data. The watcher runs
    // with the next tick, hence the wait.
    realtimeAccountService.replies.value++
    await nextTick()
    expect(management).toMatchObject({ error: null, isOutdated: false })
  })

  it('builds the account from the credentials while the gateway lists none', async () => {
    accounts = []
    // Without a default account the number comes from `account_id`. Option 0 is the demo account,
    // so the built entry is option 1.
    credentials = { exists: true, account_id: '7' }
    const management = useAccountManagementStore()
    await management.initialize()
    expect(management.accountDropdownOptions[1]).toEqual({
      value: 'oanda_7',
      label: 'OANDA Account (7)',
    })
    expect(management.selectedAccount).toBe('oanda_7')
  })

  it('follows new credentials to their account and lets go of deleted ones', async () => {
    const management = useAccountManagementStore()
    await management.initialize()
    await management.selectAccount('demo')
    credentials = { exists: true, default_account_id: '2' }
    // `handleCredentialsUpdated` asks for the list but does not call for the credentials, so they
    // are read before it.
    await useAccountStore().fetchOandaConfig()
    await management.handleCredentialsUpdated()
    expect(management.selectedAccount).toBe('oanda_2')

    accounts = []
    await management.handleCredentialsDeleted()
    expect(management).toMatchObject({ selectedAccount: 'demo', isConnected: false })
    expect(management.accountDropdownOptions).toHaveLength(1)
  })

  it('repeats a reading that failed for the moment, and no other', async () => {
    const management = useAccountManagementStore()
    // Pauses of 1000 and 2000 ms follow the two failures, so the third reply arrives at 3000 ms:
    // still loading at 2900, done 100 ms later.
    const replies = [new Failure(503), new Failure(503), dataOf('1', 700)]
    readAccount = () => replies.shift()
    const opening = management.selectAccount('oanda_1')
    await vi.advanceTimersByTimeAsync(2900)
    expect(management.loading).toBe(true)
    await vi.advanceTimersByTimeAsync(100)
    await opening
    expect(management.accountInfo.balance).toBe(700)

    // A 404 is final. One more reading makes four in all, and the balance of 700 stays although it
    // is outdated.
    readAccount = () => new Failure(404, 'No such account')
    await management.fetchAccountData('oanda_1')
    expect(accountReadings()).toHaveLength(4)
    expect(management).toMatchObject({
      error: 'No such account',
      isOutdated: true,
      accountInfo: { balance: 700 },
    })
  })

  it('never shows one account under the name of another', async () => {
    const management = useAccountManagementStore()
    let answerSlowly = (_data: unknown) => {}
    readAccount = (url) =>
      url.includes('oanda_1')
        ? new Promise((resolve) => (answerSlowly = resolve))
        : dataOf('oanda_2', 222)
    const first = management.selectAccount('oanda_1')
    // `answerSlowly` holds the real resolver only once the first request is out, so the test waits
    // for that before it switches accounts.
    await vi.waitFor(() => expect(accountReadings()).toHaveLength(1))
    await management.selectAccount('oanda_2')
    // The late answer for oanda_1 is dropped, because a newer load has begun and another account
    // is selected.
    answerSlowly(dataOf('oanda_1', 111))
    await first
    expect(management.accountInfo.balance).toBe(222)

    // The feed may name an account by its bare number: 1 does not match oanda_2 and is ignored,
    // while 2 matches and is shown.
    announce(dataOf('1', 112))
    expect(management.accountInfo.balance).toBe(222)
    announce(dataOf('2', 223))
    expect(management.accountInfo.balance).toBe(223)
  })

  it('shows an empty account as empty, and one without a balance as unknown', async () => {
    const management = useAccountManagementStore()
    readAccount = () => dataOf('oanda_1', 0)
    await management.selectAccount('oanda_1')
    expect(management.displayBalance).toBe('0 USD')
    // An empty summary passes the check of the reply but yields no figures, so the error arises
    // when they are converted. A balance of 0, in contrast, is a valid figure.
    readAccount = () => ({ account_id: 'oanda_2', summary: {} })
    await management.selectAccount('oanda_2')
    expect(management).toMatchObject({
      displayBalance: 'Data unavailable',
      error: 'Failed to load account data',
    })
  })

  it('keeps what the feed delivered when a slower reading fails', async () => {
    const management = useAccountManagementStore()
    await management.selectAccount('oanda_1')
    readAccount = () => {
      // The feed delivers while the reading is still under way, so the 404 that follows counts as
      // older news and raises no error.
      announce(dataOf('oanda_1', 600))
      return new Failure(404)
    }
    await management.fetchAccountData('oanda_1')
    expect(management).toMatchObject({ error: null, accountInfo: { balance: 600 } })
  })

  it('runs the feed at the fastest pace asked for since the last stop', async () => {
    const management = useAccountManagementStore()
    await management.selectAccount('oanda_1')
    // Opening the account has already asked for 5000 ms, and the smaller of 5000 and 15000 wins.
    // After a stop that request is forgotten, so 15000 holds.
    management.startRealtimeUpdates(15_000)
    expect(realtimeAccountService.startPolling).toHaveBeenLastCalledWith('oanda_1', 5000)
    expect(realtimeAccountService.onAccountUpdate).toHaveBeenCalledOnce()
    management.stopRealtimeUpdates()
    management.startRealtimeUpdates(15_000)
    expect(realtimeAccountService.startPolling).toHaveBeenLastCalledWith('oanda_1', 15_000)
  })

  it('leaves nothing to the next user', async () => {
    const management = useAccountManagementStore()
    await management.initialize()
    // The reading is left running on purpose, so that its reply falls into the session of the next
    // user. Neither the figures nor the loading state may be touched by it.
    const reading = management.fetchAccountData('oanda_1')
    endSession()
    beginSession('ben')
    await reading
    expect(management).toMatchObject({
      selectedAccount: 'demo',
      availableAccounts: [],
      accountInfo: { id: '', balance: 0 },
      accountData: null,
      loading: false,
    })
    expect(useAccountStore().oandaConfig).toBeNull()
    expect(sessionStorage.length).toBe(0)
  })
})
