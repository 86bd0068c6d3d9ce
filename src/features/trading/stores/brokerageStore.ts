/*
 * Holds the connection to the broker account that orders go to, together with its positions,
 * orders, trades and tradable instruments as last read. Connecting takes the account id from the
 * saved credentials, reads the account and sets the status by how that ended. Connecting and
 * refreshing share one reading function, and two guards drop results that come too late: one for
 * connection attempts, one for account replies. The trade actions work on this state through
 * callbacks, so they see the same lists and can ask for a new reading. The end of a session resets
 * the actions and disconnects.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef, watch } from 'vue'
import { ACCOUNT_SILENCE_MS, accountsService } from '@/core/services/api/accounts'
import { tradingService } from '@/core/services/api/trading'
import { bindToSession, rememberSession } from '@/core/session'
import type { AccountData, BrokerOrder, BrokerTrade } from '@/core/types/accounts'
import { toBrokerAccountId } from '@/core/utils/brokerAccountId'
import { LatestRequest } from '@/core/utils/latestRequest'
import { appLogger } from '@/core/utils/logger'
import { ReplyOrder } from '@/core/utils/replyOrder'
import { failureDetail, RequestError } from '@/core/utils/requestError'
import { useAccountStore } from '@/features/accounts/stores/accountStore'
import { toBrokerageSummary, type BrokerageSummary } from '../utils/brokerageSummary'
import { normalizePosition, type BrokerPosition } from '../utils/brokerPosition'
import { createTradeActions } from './tradeActions'

export const STORE_NAME = 'brokerage'

export type BrokerageStatus = 'disconnected' | 'loading' | 'connected' | 'error'

export interface BrokerageAccount {
  /** The broker account id. */
  id: string
  name: string
  type: 'LIVE' | 'PRACTICE'
  currency: string
  broker: string
  isDefault: boolean
}

/**
 * The watcher on the account id compares `actionError` with this very text to see whether it
 * should connect again, so both places must use the constant.
 */
const CREDENTIALS_UNREAD = 'Your broker credentials could not be read.'

/**
 * The account that orders go to, whoever places them; the saved credentials name it. What the
 * application has on display is another selection, that of the account management store.
 */
export const useBrokerageStore = defineStore(STORE_NAME, () => {
  const accountStore = useAccountStore()

  // Shallow refs notify on replacement, not on a change inside the value. Updates must therefore
  // assign a new array, as `remove` does with `filter`.
  const summary = shallowRef<BrokerageSummary | null>(null)
  const positions = shallowRef<BrokerPosition[]>([])
  const orders = shallowRef<BrokerOrder[]>([])
  const trades = shallowRef<BrokerTrade[]>([])
  const instruments = shallowRef<string[]>([])
  const brokerAccounts = shallowRef<BrokerageAccount[]>([])
  /** The id of the account that orders go to. */
  const selectedAccountId = shallowRef<string | null>(null)
  const status = shallowRef<BrokerageStatus>('disconnected')
  const actionError = shallowRef<string | null>(null)
  /** Ends with the next refresh that works; until then positions and figures may be old. */
  const refreshError = shallowRef<string | null>(null)

  // Whoever begins a connection attempt outdates the one before, and `disconnect` outdates
  // whichever is running. An outdated attempt returns without touching the status.
  const connections = new LatestRequest()
  const accountReplies = new ReplyOrder()

  // False during 'loading' too. While the account is being connected again, `refreshData` returns
  // at once and the trade actions find no connected id.
  const isConnected = computed(() => status.value === 'connected')
  const orderAccount = computed(() =>
    brokerAccounts.value.find(({ id }) => id === selectedAccountId.value),
  )
  const isOutdated = computed(() => refreshError.value !== null)

  // `reset` is taken out so that spreading `tradeActions` into the store doesn't expose it; the
  // session binding below calls it.
  const { reset: resetActions, ...tradeActions } = createTradeActions({
    connectedId: () => (isConnected.value ? selectedAccountId.value : null),
    // Unlike `connectedId`, this holds in any status, so an action that fails after the connection
    // dropped can still show its error.
    isSelected: (accountId) => accountId === selectedAccountId.value,
    positions: () => positions.value,
    orders: () => orders.value,
    remove(entryId) {
      // A reading that began earlier would bring it back.
      accountReplies.cancel()
      positions.value = positions.value.filter(({ id }) => id !== entryId)
      orders.value = orders.value.filter(({ id }) => id !== entryId)
    },
    // `refreshData` doesn't reject when a reading fails, so success has to be read from the state
    // afterwards.
    async refresh() {
      await refreshData()
      return isConnected.value && !isOutdated.value
    },
    setError: (text) => (actionError.value = text),
  })

  // Reads the credentials first and then leaves the rest to `connect`, which begins an attempt of
  // its own. The result is the account list even when connecting failed; that failure shows in
  // `status` and `error`.
  async function fetchBrokerAccounts(): Promise<BrokerageAccount[]> {
    const isLatest = connections.begin()
    status.value = 'loading'
    actionError.value = null
    const accountId = await takeConfiguredAccount()
    if (!isLatest()) return brokerAccounts.value
    if (!accountId) {
      // Comes before the "not configured" text, because a failed reading of the credentials leaves
      // the id empty as well.
      if (failedWithoutCredentials()) return brokerAccounts.value
      actionError.value = 'OANDA account ID is not configured. Add credentials in Settings.'
      status.value = 'disconnected'
      appLogger.warning('Brokerage: Missing OANDA config.')
      return []
    }
    await connect()
    return brokerAccounts.value
  }

  async function connect(): Promise<void> {
    const isLatest = connections.begin()
    const accountId = await takeConfiguredAccount()
    if (!isLatest()) return
    if (!accountId) {
      if (failedWithoutCredentials()) return
      actionError.value = 'OANDA account ID is not configured.'
      appLogger.warning('Brokerage connection failed: Missing OANDA config.')
      return
    }
    status.value = 'loading'
    actionError.value = null
    try {
      const { instruments: tradable } = await readAccountData(accountId)
      if (!isLatest()) return
      // The other lists were stored by `readAccountData`. Instruments are taken on connecting
      // alone, so a refresh leaves them as they are.
      instruments.value = namesOf(tradable)
      status.value = 'connected'
      appLogger.info('Brokerage account connected and data loaded.')
    } catch (cause) {
      if (!isLatest()) return
      // A failed connection leaves no figures on display, whereas a failed refresh keeps the old
      // ones and marks them as outdated.
      emptyAccountData()
      status.value = 'error'
      actionError.value = describe(
        cause,
        'Failed to connect to brokerage.',
        'Brokerage connection failed:',
      )
      void followMovedCredentials(cause)
    }
  }

  /** That they can't be read doesn't mean that there are none. */
  function failedWithoutCredentials(): boolean {
    if (accountStore.configError === null) return false
    status.value = 'error'
    actionError.value = CREDENTIALS_UNREAD
    return true
  }

  // They are read again until it works.
  watch(configuredAccountId, (id) => {
    // After `disconnect` the error is null, so credentials that arrive later don't connect an
    // account that was given up on purpose.
    if (id && actionError.value === CREDENTIALS_UNREAD) void connect()
  })

  /** An account that isn't found may have been replaced or given up in another tab. */
  async function followMovedCredentials(cause: unknown): Promise<void> {
    if (!(cause instanceof RequestError) || cause.status !== 404) return
    const missingId = selectedAccountId.value
    await accountStore.fetchOandaConfig()
    const id = configuredAccountId()
    // The selection changed during the wait, so the 404 concerns an account that no longer
    // matters.
    if (missingId !== selectedAccountId.value) return
    // Connects only to a different account. If A is missing and the credentials now name B, B is
    // connected; if they still name A, the error stays, since another try could end in the same
    // 404 and come back here without end.
    if (id && id !== missingId) await connect()
    else if (!id && accountStore.configError === null) forgetAccount()
  }

  /** The account that the saved credentials name: new credentials bring their own. */
  async function takeConfiguredAccount(): Promise<string | null> {
    // Credentials that already give an id are not fetched again.
    if (!configuredAccountId()) await accountStore.fetchOandaConfig()
    const id = configuredAccountId()
    if (!id) return null
    // The list holds this one entry. Any environment other than 'live', a missing one included,
    // counts as PRACTICE.
    brokerAccounts.value = [
      {
        id,
        name: 'OANDA Account',
        type: accountStore.oandaConfig?.environment === 'live' ? 'LIVE' : 'PRACTICE',
        currency: 'USD',
        broker: 'OANDA',
        isDefault: true,
      },
    ]
    // Has to run before the new id is stored, as it compares with the old one. For the same
    // account the lists stay visible while it connects again.
    if (id !== selectedAccountId.value) emptyAccountData()
    selectedAccountId.value = id
    return id
  }

  function configuredAccountId(): string {
    return toBrokerAccountId('oanda', accountStore.accountNumber)
  }

  // Throws when the reply reports no success or has no data. An outdated reply is still returned,
  // but it isn't stored.
  async function readAccountData(accountId: string): Promise<AccountData> {
    const isCurrent = accountReplies.begin()
    const { success, data } = await accountsService.getAccountData(accountId)
    if (!success || !data) throw new Error('The reply holds no account data.')
    if (isCurrent()) {
      summary.value = toBrokerageSummary(data, accountId)
      positions.value = (data.positions ?? []).map(normalizePosition)
      orders.value = data.orders ?? []
      trades.value = data.trades ?? []
      refreshError.value = null
    }
    return data
  }

  function emptyAccountData(): void {
    // Without this, a reading still under way would fill the lists again.
    accountReplies.cancel()
    summary.value = null
    positions.value = []
    orders.value = []
    trades.value = []
    refreshError.value = null
  }

  async function refreshData(): Promise<void> {
    if (!isConnected.value || !selectedAccountId.value) return
    const isSameSession = rememberSession()
    // Once the session has changed or the connection has ended, a late failure must not mark the
    // account as outdated.
    const isCurrent = () => isSameSession() && isConnected.value
    const silence = setTimeout(() => {
      // `??=` keeps the text of an earlier failure, which says more. A later reply clears this
      // notice and a later failure replaces it.
      if (isCurrent()) refreshError.value ??= 'Your account has not answered for a while.'
    }, ACCOUNT_SILENCE_MS)
    try {
      await readAccountData(selectedAccountId.value)
      appLogger.info('Brokerage data refreshed.')
    } catch (cause) {
      if (!isCurrent()) return
      // The status stays 'connected' and the lists stay filled, so trading goes on; `isOutdated`
      // turns true.
      refreshError.value = describe(
        cause,
        'Failed to refresh brokerage data.',
        'Brokerage refresh failed:',
      )
      void followMovedCredentials(cause)
    } finally {
      clearTimeout(silence)
    }
  }

  async function fetchTrades(): Promise<BrokerTrade[]> {
    if (!selectedAccountId.value) return []
    const isSameSession = rememberSession()
    try {
      const rows = await tradingService.getTrades({ limit: 100 })
      // A reply that isn't an array counts as no trades.
      if (isSameSession()) trades.value = Array.isArray(rows) ? (rows as BrokerTrade[]) : []
    } catch (cause) {
      if (!isSameSession()) return []
      trades.value = []
      actionError.value = describe(cause, 'Failed to fetch trades.', 'Trades fetch failed:')
    }
    return trades.value
  }

  function selectAccount(accountId: string): void {
    // An id outside the list is ignored, so the selection can't point to an account without an
    // entry.
    if (!brokerAccounts.value.some(({ id }) => id === accountId)) return
    selectedAccountId.value = accountId
    if (isConnected.value) void connect()
  }

  function disconnect(): void {
    // Keeps a connection attempt under way from setting the status back to 'connected' later. The
    // selected id and the account list survive; `forgetAccount` removes those.
    connections.cancel()
    emptyAccountData()
    status.value = 'disconnected'
    actionError.value = null
    appLogger.info('Brokerage account disconnected.')
  }

  /** For deleted credentials: nothing of their account remains. */
  function forgetAccount(): void {
    disconnect()
    brokerAccounts.value = []
    selectedAccountId.value = null
    instruments.value = []
  }

  bindToSession(STORE_NAME, {
    stop() {
      resetActions()
      // Positions of an earlier session would pass for the present ones.
      disconnect()
    },
    clear: forgetAccount,
  })

  // Several entries offer the same state under a second name. In `error`, the failure of an action
  // comes before a notice about old figures.
  return {
    summary,
    positions,
    orders,
    trades,
    instruments,
    brokerAccounts,
    selectedAccountId,
    status,
    error: computed(() => actionError.value ?? refreshError.value),
    isOutdated,
    isConnected,
    connectionStatus: computed(() => status.value),
    accountSummary: computed(() => summary.value),
    openPositions: computed(() => positions.value),
    pendingOrders: computed(() => orders.value),
    activeTrades: computed(() => trades.value),
    availableAccounts: computed(() => brokerAccounts.value),
    /** The account that orders go to; new code reads it as `orderAccount`. */
    selectedAccount: orderAccount,
    orderAccount,
    availableInstruments: computed(() => instruments.value),
    fetchBrokerAccounts,
    refreshBrokerAccounts: fetchBrokerAccounts,
    connect,
    normalizePosition,
    refreshData,
    fetchTrades,
    selectAccount,
    disconnect,
    forgetAccount,
    ...tradeActions,
  }
})

/**
 * Takes plain names as well as objects with a `name` and drops the rest: 'EUR_USD', { name:
 * 'USD_JPY' } and {} give 'EUR_USD' and 'USD_JPY'.
 */
function namesOf(instruments: AccountData['instruments'] | undefined): string[] {
  if (!Array.isArray(instruments)) return []
  return instruments
    .map((entry) => (typeof entry === 'string' ? entry : entry?.name))
    .filter((name): name is string => Boolean(name))
}

/** The text for the user, which the log gets as well. */
function describe(cause: unknown, fallback: string, logLine: string): string {
  const text = failureDetail(cause) ?? fallback
  appLogger.error(logLine, text)
  return text
}
