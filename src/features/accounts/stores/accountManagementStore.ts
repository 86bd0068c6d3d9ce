/*
 * Keeps one selected account, demo or broker, together with its figures, and mirrors those figures
 * into the account store. Opening an account sets the selection first, then loads its data, then
 * starts or stops the realtime feed; loads and feed both write through the same step. Replies can
 * arrive late, so after a wait the code checks that the session, the selected account and the load
 * are still the ones it began with. The user's own choice is remembered apart from automatic ones,
 * and only the latter give way to what the credentials name. A 404 for the account leads to a
 * fresh look at credentials and list, which may open another account.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef, watch } from 'vue'
import { accountsService } from '@/core/services/api/accounts'
import { realtimeAccountService } from '@/core/services/realtimeAccountService'
import { bindToSession, rememberSession } from '@/core/session'
import type { AccountData, AccountInfo } from '@/core/types/accounts'
import { toAccountInfo } from '@/core/utils/accountInfo'
import { isSameAccount } from '@/core/utils/brokerAccountId'
import { LatestRequest } from '@/core/utils/latestRequest'
import { failureText, isTimeout, RequestError } from '@/core/utils/requestError'
import { retry } from '@/core/utils/retry'
import {
  DEMO_ACCOUNT_ID,
  DEMO_ACCOUNT_INFO,
  DEMO_ACCOUNT_LABEL,
  DEMO_BROKER_NAME,
  EMPTY_ACCOUNT_INFO,
} from '../utils/demoAccount'
import { demoChoice } from '../utils/demoChoice'
import { createAccountList } from './accountList'
import { useAccountStore } from './accountStore'

/**
 * The timeout message in `fetchAccountData` spells out 30 seconds, so the two must change
 * together.
 */
const ACCOUNT_DATA_TIMEOUT_MS = 30_000
const ACCOUNT_DATA_ATTEMPTS = 4
const SELECTED_ACCOUNT_POLL_MS = 5000

/**
 * The text also serves as a marker: the watcher on the credentials compares the current error with
 * it to decide whether to start again.
 */
const CREDENTIALS_UNREAD = 'Your broker credentials could not be read.'

const isMissing = (cause: unknown) => cause instanceof RequestError && cause.status === 404

/**
 * Decides which failures are worth repeating: a timeout, a request without any status, or a status
 * from 500 up. A 503 is repeated; a 403 or 404 would only fail again.
 */
function isTransient(error: unknown): boolean {
  if (isTimeout(error)) return true
  return error instanceof RequestError && (error.status === undefined || error.status >= 500)
}

/**
 * The broker account on display: the one that the whole application works with, and how it stands.
 * Orders by hand go to another one, that of the brokerage store.
 */
export const useAccountManagementStore = defineStore('accountManagement', () => {
  const accountStore = useAccountStore()

  // Replaced as a whole and not changed in place: `fetchAccountData` compares object identity to
  // learn whether newer figures came in, and a shallow ref does not notice inner changes.
  const accountInfo = shallowRef<AccountInfo>({ ...EMPTY_ACCOUNT_INFO })
  const accountData = shallowRef<AccountData | null>(null)
  /** The id of the account on display; new code reads it as `displayedAccountId`. */
  const selectedAccount = shallowRef(DEMO_ACCOUNT_ID)
  const isConnected = shallowRef(false)
  const brokerName = shallowRef(DEMO_BROKER_NAME)
  const lastUpdated = shallowRef<string | null>(null)
  const dataError = shallowRef<string | null>(null)
  // A count instead of a flag, because loads overlap: the first to finish must not end the loading
  // state of the second.
  const runningLoads = shallowRef(0)
  // `list` keeps the remaining members, whose `stop` and `clear` run when the session ends.
  // `initialize` is wrapped in a function so that it is called only when a retry is due.
  const {
    availableAccounts,
    listError,
    fetchAvailableAccounts,
    findAccountOfCredentials,
    findFirstAccount,
    listAccountOfCredentials,
    ...list
  } = createAccountList({ accountStore, whileLoading, retry: () => initialize() })

  const loads = new LatestRequest()
  let initializing: Promise<void> | undefined
  /** From then on no account is chosen for the user, until he signs in again. */
  let hasUserChosen = false
  // Infinity means that no pace has been asked for, so the first request wins the `Math.min`
  // whatever its value.
  let realtimeMinIntervalMs = Infinity
  let isListening = false

  const isDemoAccount = computed(() => selectedAccount.value === DEMO_ACCOUNT_ID)
  /** False until it is clear whether the user has a broker account. */
  const isAccountKnown = computed(() => !isDemoAccount.value || accountInfo.value.id !== '')
  const selectedEntry = computed(() =>
    availableAccounts.value.find(({ id }) => id === selectedAccount.value),
  )

  /** The sidebar and the pages all ask for this when they open; they share one run. */
  function initialize(): Promise<void> {
    if (initializing) return initializing
    // A session change can drop this run and let a new one begin. The comparison keeps the old run
    // from erasing the new one when it ends late.
    const run = chooseAndLoad().finally(() => {
      if (initializing === run) initializing = undefined
    })
    initializing = run
    return run
  }

  async function chooseAndLoad(): Promise<void> {
    const isSameSession = rememberSession()
    await Promise.all([checkBrokerCredentials(), fetchAvailableAccounts()])
    if (!isSameSession()) return
    // Needs both replies: the credentials tell which account to add, and the list shows whether it
    // is there already.
    listAccountOfCredentials()
    // Only the untouched starting state lets the store choose: demo account selected, no choice in
    // this session and none kept from before a reload.
    const mayChoose = isDemoAccount.value && !hasUserChosen && !demoChoice.isKept()
    // Among several accounts only the credentials tell which one orders go to.
    const isClear = isConnected.value || availableAccounts.value.length === 1
    if (mayChoose && areCredentialsUnread() && !isClear) {
      // No play money in place of an account that is there.
      dataError.value = CREDENTIALS_UNREAD
      return
    }
    // Without an account to choose, the current one is loaded again. For a user without a broker
    // account that is the demo account, which puts its play money on display.
    const first = mayChoose && isClear ? findFirstAccount() : undefined
    await (first ? openAccount(first.id) : fetchAccountData(selectedAccount.value))
  }

  // A failed reading alone is not enough: as long as an account number is known from earlier, the
  // store can work with it.
  const areCredentialsUnread = () =>
    accountStore.configError !== null && accountStore.accountNumber === ''

  // They are read again until it works; the account that they name is then taken up.
  watch(areCredentialsUnread, (isUnread) => {
    if (!isUnread && dataError.value === CREDENTIALS_UNREAD) void initialize()
  })

  // `fetchOandaConfig` reports no failure to its caller. After a failed reading the credentials
  // known before still count as found.
  async function checkBrokerCredentials(): Promise<void> {
    const isSameSession = rememberSession()
    await accountStore.fetchOandaConfig()
    if (!isSameSession()) return
    const isFound = accountStore.oandaConfig !== null
    accountStore.isConnected = isConnected.value = isFound
    accountStore.brokerName = brokerName.value = isFound ? 'OANDA' : DEMO_BROKER_NAME
  }

  async function fetchAccountData(accountId: string): Promise<void> {
    // Begun even for the demo account, so that a load of a broker account still under way is
    // overtaken by it.
    const isLatest = loads.begin()
    const isWanted = () => isLatest() && accountId === selectedAccount.value
    dataError.value = null
    if (accountId === DEMO_ACCOUNT_ID) {
      if (isWanted()) showDemoAccount()
      return
    }
    // Only the reference is kept. `showFigures` puts a new object in place, so a different object
    // later means that the feed has delivered meanwhile.
    const figuresBefore = accountInfo.value
    // The realtime feed may have been faster than this load, and then it knows better.
    const hasNewerFigures = () => accountInfo.value !== figuresBefore
    try {
      const data = await whileLoading(() => readAccountData(accountId, isWanted))
      if (!isWanted()) return
      // Data without usable figures gives no info, and the error thrown for it is handled below
      // like a failed request.
      const info = toAccountInfo(data)
      if (!info) throw new Error('Failed to load account data')
      if (!hasNewerFigures()) {
        showFigures(info)
        accountData.value = data
      }
      // Reached also when the feed was faster: the reply still proves the connection, though its
      // figures are left unused.
      isConnected.value = true
      brokerName.value = data.broker_type?.toUpperCase() || brokerName.value
    } catch (cause) {
      // A failure says nothing about figures that arrived after the load began, so those stay
      // without a warning.
      if (!isWanted() || hasNewerFigures()) return
      dataError.value = isTimeout(cause)
        ? 'Request timeout after 30 seconds'
        : failureText(cause, 'Failed to fetch account data')
      if (isMissing(cause)) await followMovedCredentials(accountId)
    }
  }

  /** They can have been changed in another tab, and with them the account that there is. */
  async function followMovedCredentials(missingId: string): Promise<void> {
    const isSameSession = rememberSession()
    await Promise.all([accountStore.fetchOandaConfig(), fetchAvailableAccounts()])
    // The user may have opened another account during the wait, and that one must not be replaced.
    if (!isSameSession() || selectedAccount.value !== missingId) return
    const account = findAccountOfCredentials()
    if (account && account.id !== missingId) return openAccount(account.id)
    // An empty list proves something only if it was read without an error; a list that failed to
    // load may be empty for that reason alone.
    const isNoneLeft = availableAccounts.value.length === 0 && listError.value === null
    if (isNoneLeft && !accountStore.oandaConfig && !areCredentialsUnread()) {
      // Opened without recording a choice, so that an account found by a later run may still be
      // taken up.
      await openAccount(DEMO_ACCOUNT_ID)
    }
  }

  async function readAccountData(accountId: string, isWanted: () => boolean): Promise<AccountData> {
    const reply = await retry(
      () => accountsService.getAccountData(accountId, ACCOUNT_DATA_TIMEOUT_MS),
      {
        attempts: ACCOUNT_DATA_ATTEMPTS,
        // The pause grows with each failure: 1000 ms after the first, 2000 after the second, 3000
        // after the third.
        pauseMs: (attempt) => 1000 * attempt,
        isRetryable: isTransient,
        isWanted,
      },
    )
    // Checked after the retries, so a reply that arrives but reports a failure or lacks a summary
    // is not asked for again.
    if (!reply.success || !reply.data?.summary) {
      throw new Error(reply.error || 'Failed to load account data')
    }
    return reply.data
  }

  // The one place where figures go on display, for loads, feed and demo account alike, which keeps
  // both stores and the time of the update in step.
  function showFigures(info: AccountInfo): void {
    accountInfo.value = info
    accountStore.showAccountInfo(info)
    lastUpdated.value = new Date().toISOString()
  }

  function showDemoAccount(): void {
    showFigures({ ...DEMO_ACCOUNT_INFO })
    accountData.value = null
    isConnected.value = false
    brokerName.value = DEMO_BROKER_NAME
  }

  async function selectAccount(accountId: string): Promise<void> {
    chosen(accountId)
    await openAccount(accountId)
  }

  // Records a choice twice: the flag lasts for the session in this store, while `demoChoice`
  // carries the demo account across a reload.
  function chosen(accountId: string): void {
    hasUserChosen = true
    if (accountId === DEMO_ACCOUNT_ID) demoChoice.keep()
    else demoChoice.forget()
  }

  async function openAccount(accountId: string): Promise<void> {
    const isSameSession = rememberSession()
    // Reloading the same account skips this, so its old figures remain visible during the load and
    // after a failure.
    if (accountId !== selectedAccount.value) {
      // One account's money never shows under the name of another.
      accountInfo.value = { ...EMPTY_ACCOUNT_INFO }
      accountData.value = null
      lastUpdated.value = null
    }
    // Must come before the load, which discards its result unless the account it asked for is the
    // selected one.
    selectedAccount.value = accountId
    await fetchAccountData(accountId)
    // A 404 may have led to another account during the load. The nested call has then set up the
    // feed for that one.
    if (!isSameSession() || accountId !== selectedAccount.value) return
    if (isDemoAccount.value) stopRealtimeUpdates()
    else startRealtimeUpdates(SELECTED_ACCOUNT_POLL_MS)
  }

  /** New credentials bring their account with them; saved ones lead back to theirs. */
  async function handleCredentialsUpdated(): Promise<void> {
    const isSameSession = rememberSession()
    // Only the kept choice is dropped. The flag of this session can stay, because the account is
    // opened directly below without asking it.
    demoChoice.forget()
    await fetchAvailableAccounts()
    if (!isSameSession()) return
    listAccountOfCredentials()
    const account = findFirstAccount()
    if (account) await openAccount(account.id)
  }

  async function handleCredentialsDeleted(): Promise<void> {
    availableAccounts.value = []
    disconnectBroker()
    // Read last, because `disconnectBroker` clears the list error and would wipe out a failure of
    // this reading.
    await fetchAvailableAccounts()
  }

  /** Back to the demo account; the saved credentials and the list of accounts stay. */
  function disconnectBroker(): void {
    chosen(DEMO_ACCOUNT_ID)
    // Cancelling invalidates loads under way, even if the user returns to the same account before
    // their replies arrive.
    loads.cancel()
    stopRealtimeUpdates()
    selectedAccount.value = DEMO_ACCOUNT_ID
    showDemoAccount()
    listError.value = dataError.value = null
  }

  /** Several callers may ask; the feed runs at the fastest pace asked for since the last stop. */
  function startRealtimeUpdates(intervalMs = 10_000): void {
    if (!selectedAccount.value || isDemoAccount.value) return
    realtimeMinIntervalMs = Math.min(realtimeMinIntervalMs, intervalMs)
    // Registered once however many callers ask, while `startPolling` below runs on every call to
    // pass on the current account and pace.
    if (!isListening) realtimeAccountService.onAccountUpdate(takeRealtimeData)
    isListening = true
    realtimeAccountService.startPolling(selectedAccount.value, realtimeMinIntervalMs)
  }

  function stopRealtimeUpdates(): void {
    realtimeAccountService.stopPolling()
    realtimeAccountService.removeCallback(takeRealtimeData)
    isListening = false
    // Forgets the paces asked for. Otherwise a single request for 5000 ms would hold for all later
    // callers.
    realtimeMinIntervalMs = Infinity
  }

  function takeRealtimeData(data: AccountData): void {
    const info = data && toAccountInfo(data)
    // Compared through `isSameAccount` because the feed may use the bare number: 2 belongs to
    // oanda_2. Messages for an account left behind are dropped here.
    if (!info?.id || !isSameAccount(info.id, selectedAccount.value)) return
    showFigures(info)
    // A message with the summary alone updates the figures but leaves the fuller data in place, so
    // positions and orders do not vanish.
    if (data.positions || data.orders) accountData.value = data
    dataError.value = null
  }

  // An account that stands still brings nothing new, but its good replies count as well.
  watch(realtimeAccountService.replies, () => {
    // Without figures on display the error stays, since a reply alone does not supply what is
    // missing.
    if (accountInfo.value.id !== '') dataError.value = null
  })
  // Watches a boolean, so a series of 404 failures triggers one search for the moved account and
  // not one per failure.
  watch(
    () => isMissing(realtimeAccountService.failure.value),
    (isGone) => {
      if (isGone) void followMovedCredentials(selectedAccount.value)
    },
  )

  async function whileLoading<T>(load: () => Promise<T>): Promise<T> {
    const isSameSession = rememberSession()
    runningLoads.value++
    try {
      // The `await` is needed: without it `finally` would run at once and end the loading state
      // before the load is done.
      return await load()
    } finally {
      // Ending the session sets the counter to 0. A load from before would otherwise push it to -1
      // or end the loading state of the next user.
      if (isSameSession()) runningLoads.value--
    }
  }

  bindToSession('accountManagement', {
    stop() {
      stopRealtimeUpdates()
      list.stop()
      demoChoice.forget()
      // Lets the next user start a run of his own instead of joining one that belongs to the
      // session before.
      initializing = undefined
      hasUserChosen = false
      runningLoads.value = 0
    },
    clear() {
      accountInfo.value = { ...EMPTY_ACCOUNT_INFO }
      accountData.value = null
      list.clear()
      selectedAccount.value = DEMO_ACCOUNT_ID
      isConnected.value = false
      brokerName.value = DEMO_BROKER_NAME
      lastUpdated.value = null
      dataError.value = null
    },
  })

  return {
    accountInfo,
    accountData,
    availableAccounts,
    selectedAccount,
    isConnected,
    brokerName,
    lastUpdated,
    loading: computed(() => runningLoads.value > 0),
    error: computed(() => dataError.value ?? listError.value),
    /** The figures on display are older than a reading that failed. */
    isOutdated: computed(() => {
      // Without figures there is nothing that could be outdated, so a failed first load shows an
      // error only.
      const hasFailed = dataError.value !== null || realtimeAccountService.hasFailed.value
      return hasFailed && accountInfo.value.id !== ''
    }),
    displayedAccountId: computed(() => selectedAccount.value),
    isDemoAccount,
    isAccountKnown,
    selectedAccountDisplayName: computed(() =>
      isDemoAccount.value
        ? DEMO_ACCOUNT_LABEL
        : (selectedEntry.value?.display_name ?? 'Unknown Account'),
    ),
    selectedBrokerName: computed(() =>
      isDemoAccount.value
        ? DEMO_BROKER_NAME
        : (selectedEntry.value?.broker_type?.toUpperCase() ?? 'Unknown Broker'),
    ),
    displayBalance: computed(() => {
      // The empty id, not the balance, marks missing figures: a balance of 0 with an id gives "0
      // USD".
      const { id, balance, currency } = accountInfo.value
      return id ? `${balance.toLocaleString()} ${currency}` : 'Data unavailable'
    }),
    accountDropdownOptions: computed(() => [
      { value: DEMO_ACCOUNT_ID, label: DEMO_ACCOUNT_LABEL },
      ...availableAccounts.value.map(({ id, display_name }) => ({
        value: id,
        label: display_name,
      })),
    ]),
    initialize,
    checkBrokerCredentials,
    fetchAvailableAccounts,
    refreshAccounts: fetchAvailableAccounts,
    fetchAccountData,
    selectAccount,
    handleCredentialsUpdated,
    handleCredentialsDeleted,
    disconnectBroker,
    startRealtimeUpdates,
    stopRealtimeUpdates,
  }
})
