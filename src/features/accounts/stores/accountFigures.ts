/*
 * Holds the figures of the selected account and fills them by two paths: `fetchAccountData`
 * replaces everything in one go, while the single-group fetches merge their part into
 * `accountInfo`. `accountInfo` is what the formatted texts and the histories are drawn from. Full
 * loads share one `LatestRequest`, so that only the newest may write its result, its error or the
 * loading flag. Selecting the demo account cancels such a load before showing fixed figures.
 */
import { computed, reactive, shallowRef, type Ref } from 'vue'
import { accountsService } from '@/core/services/api/accounts'
import { tradingService } from '@/core/services/api/trading'
import { rememberSession } from '@/core/session'
import type { AccountInfo, AccountSummary } from '@/core/types/accounts'
import { isSameAccount } from '@/core/utils/brokerAccountId'
import { LatestRequest } from '@/core/utils/latestRequest'
import { failureText } from '@/core/utils/requestError'
import {
  DEMO_ACCOUNT_ID,
  DEMO_ACCOUNT_INFO,
  DEMO_BROKER_NAME,
  EMPTY_ACCOUNT_INFO,
} from '../utils/demoAccount'
import { recordFigure, type HistoryPoint } from '../utils/figureHistory'
import {
  performanceTexts,
  readFigures,
  toPerformance,
  type AccountBalance,
  type AccountEquity,
  type AccountMargin,
  type DetailedAccountData,
  type TradingPerformance,
} from '../utils/figures'
import { moneyText } from '../utils/money'

const NO_PERFORMANCE = { win_rate: '0%', profit_factor: '0.0', drawdown: '0%', trades: '0' }

/**
 * Both refs belong to the caller but are written here, on a successful load, on a failure and on
 * selecting the demo account.
 */
interface BrokerConnection {
  isConnected: Ref<boolean>
  brokerName: Ref<string>
  /** Resolves once the saved credentials were read. */
  ready: () => Promise<void>
}

/** The account store's own figures: the demo account's, or those of the first broker account. */
export function createAccountFigures({ isConnected, brokerName, ready }: BrokerConnection) {
  // Being shallow, this ref notices only a new object: changing a field in place would not update
  // the formatted texts.
  const accountInfo = shallowRef<AccountInfo>({ ...EMPTY_ACCOUNT_INFO })
  const accountBalance = shallowRef<AccountBalance | null>(null)
  const accountEquity = shallowRef<AccountEquity | null>(null)
  const accountMargin = shallowRef<AccountMargin | null>(null)
  const accountSummary = shallowRef<Partial<AccountSummary> | null>(null)
  const tradingPerformance = shallowRef<TradingPerformance | null>(null)
  const riskSummary = shallowRef<Record<string, unknown> | null>(null)
  const selectedAccount = shallowRef(DEMO_ACCOUNT_ID)
  const balanceHistory = reactive<HistoryPoint[]>([])
  const equityHistory = reactive<HistoryPoint[]>([])
  const performanceMetrics = shallowRef(NO_PERFORMANCE)
  const accountVisibility = shallowRef(true)
  const loading = shallowRef(false)
  const error = shallowRef<string | null>(null)
  const lastUpdated = shallowRef<string | null>(null)
  const requests = new LatestRequest()
  // Id of the account whose points the two histories hold; empty until the first point is
  // recorded.
  let historyOwner = ''

  async function fetchAccountData(): Promise<void> {
    // Taken before the wait for the credentials, so a selection made during that wait already
    // outdates this load.
    const isLatest = requests.begin()
    loading.value = true
    error.value = null
    try {
      await ready()
      const data: DetailedAccountData = await accountsService.getAllAccountData()
      // A failure of the separate performance request is swallowed, since it should not cost the
      // user the balance, equity and margin that did arrive.
      const performance = toPerformance(
        data.performance ?? (await tradingService.getPerformance().catch(() => null)),
      )
      if (isLatest()) takeFigures(data, performance)
    } catch (cause) {
      if (isLatest()) reportFailure(cause)
    } finally {
      // An outdated load must leave the flag alone, because a newer one may still be running.
      if (isLatest()) loading.value = false
    }
  }

  function takeFigures(data: DetailedAccountData, performance: TradingPerformance): void {
    const { summary, balance, equity, margin } = readFigures(data)
    const info = {
      id: summary.account_id || data.account_id || '',
      ...balanceInfo(balance),
      ...equityInfo(equity),
      ...marginInfo(margin),
    }
    // Id and balance must both match, so a real account that merely has the same balance passes.
    // The check comes before the first write: a throw leaves the shown figures as they were and
    // ends in `reportFailure`.
    if (info.balance === DEMO_ACCOUNT_INFO.balance && info.id === DEMO_ACCOUNT_INFO.id) {
      throw new Error('Received demo data instead of real account data')
    }
    showAccountInfo(info)
    accountBalance.value = balance
    accountEquity.value = equity
    accountMargin.value = margin
    accountSummary.value = summary
    tradingPerformance.value = performance
    riskSummary.value = data.risk ?? null
    performanceMetrics.value = performanceTexts(performance)
    isConnected.value = true
    brokerName.value = 'OANDA'
    lastUpdated.value = new Date().toISOString()
  }

  /** For figures that were read elsewhere, too: the histories follow whatever account is shown. */
  function showAccountInfo(info: AccountInfo): void {
    accountInfo.value = info
    generateHistoryData()
  }

  // With `oanda` selected, the shown figures are blanked so that no outdated amounts stand beside
  // the error. Otherwise they stay, and the connection is marked as lost.
  function reportFailure(cause: unknown): void {
    if (selectedAccount.value === 'oanda') {
      error.value = 'Failed to load OANDA account data. Please check your credentials.'
      accountInfo.value = { ...EMPTY_ACCOUNT_INFO }
    } else {
      error.value = failureText(cause, 'Failed to fetch account data')
      isConnected.value = false
    }
  }

  /** Loads one group of figures; the caller hears of a failure. */
  async function fetchGroup<Group>(
    name: string,
    kept: Ref<Group | null>,
    request: () => Promise<Group>,
    toInfo: (group: Group) => Partial<AccountInfo>,
  ): Promise<void> {
    // A reply that arrives after the session changed is dropped without an error, so resolving
    // doesn't prove that anything was written.
    const isSameSession = rememberSession()
    try {
      const group = await request()
      if (!isSameSession()) return
      kept.value = group
      // Only this group's fields change; a margin reply, for example, leaves balance and equity
      // alone. No history point is recorded here.
      accountInfo.value = { ...accountInfo.value, ...toInfo(group) }
    } catch (cause) {
      console.error(`Failed to fetch account ${name}:`, failureText(cause, 'Request failed'))
      throw cause
    }
  }

  /** Adds the present figures; another account begins with histories of its own. */
  function generateHistoryData(): void {
    // Does nothing while no account id is known, so blank figures never enter the histories.
    const { id, balance, equity } = accountInfo.value
    if (!id) return
    if (!isSameAccount(id, historyOwner)) forgetHistories()
    historyOwner = id
    recordFigure(balanceHistory, balance)
    recordFigure(equityHistory, equity)
  }

  /** Emptied in place: the account cards hold on to the lists. */
  function forgetHistories(): void {
    balanceHistory.length = equityHistory.length = 0
  }

  // Any value other than `oanda` shows the demo account's figures.
  function selectAccount(account: string): void {
    selectedAccount.value = account
    if (account === 'oanda') {
      void fetchAccountData()
      return
    }
    // Has to come first: a broker reply still under way would otherwise overwrite the demo
    // figures.
    stop()
    showAccountInfo({ ...DEMO_ACCOUNT_INFO })
    isConnected.value = true
    brokerName.value = DEMO_BROKER_NAME
    performanceMetrics.value = NO_PERFORMANCE
  }

  // The cancelled load no longer counts as the latest and so won't reset the flag itself.
  function stop(): void {
    requests.cancel()
    loading.value = false
  }

  // Cancels nothing, so `stop` has to run first; otherwise a late reply could refill what was just
  // emptied.
  function clear(): void {
    accountInfo.value = { ...EMPTY_ACCOUNT_INFO }
    for (const group of [
      accountBalance,
      accountEquity,
      accountMargin,
      accountSummary,
      tradingPerformance,
      riskSummary,
      error,
      lastUpdated,
    ]) {
      group.value = null
    }
    selectedAccount.value = DEMO_ACCOUNT_ID
    performanceMetrics.value = NO_PERFORMANCE
    accountVisibility.value = true
    forgetHistories()
  }

  // Reads amount and currency from the same object, so both change together.
  const formatted = (figure: 'balance' | 'equity' | 'marginUsed' | 'marginAvailable') =>
    computed(() => moneyText(accountInfo.value[figure], accountInfo.value.currency))

  return {
    session: { stop, clear },
    members: {
      accountInfo,
      accountBalance,
      accountEquity,
      accountMargin,
      accountSummary,
      tradingPerformance,
      riskSummary,
      selectedAccount,
      balanceHistory,
      equityHistory,
      performanceMetrics,
      accountVisibility,
      loading,
      error,
      lastUpdated,
      formattedBalance: formatted('balance'),
      formattedEquity: formatted('equity'),
      formattedMarginUsed: formatted('marginUsed'),
      formattedMarginAvailable: formatted('marginAvailable'),
      realTimeBalance: computed(() => accountBalance.value),
      realTimeEquity: computed(() => accountEquity.value),
      realTimeMargin: computed(() => accountMargin.value),
      realTimeSummary: computed(() => accountSummary.value),
      realTimePerformance: computed(() => tradingPerformance.value),
      realTimeRisk: computed(() => riskSummary.value),
      showAccountInfo,
      fetchAccountData,
      fetchAccountBalance: () =>
        fetchGroup(
          'balance',
          accountBalance,
          () => accountsService.getAccountBalance(),
          balanceInfo,
        ),
      fetchAccountEquity: () =>
        fetchGroup('equity', accountEquity, () => accountsService.getAccountEquity(), equityInfo),
      fetchAccountMargin: () =>
        fetchGroup('margin', accountMargin, () => accountsService.getAccountMargin(), marginInfo),
      generateHistoryData,
      initializeMetricHistories: generateHistoryData,
      selectAccount,
      // Does nothing for the demo account, whose figures are fixed.
      async refreshAccountData(): Promise<void> {
        if (selectedAccount.value === 'oanda') await fetchAccountData()
      },
      // Changes the displayed amount only; `accountBalance` and the histories keep their values.
      updateBalance(balance: number): void {
        accountInfo.value = { ...accountInfo.value, balance }
      },
      toggleAccountVisibility(): void {
        accountVisibility.value = !accountVisibility.value
      },
    },
  }
}

/**
 * The defaults here and below replace missing fields only, not `null`. A margin reply of `{
 * margin_used: 120 }` becomes 120 used and 0 available.
 */
const balanceInfo = ({ balance = 0, currency = 'USD' }: AccountBalance) => ({ balance, currency })

const equityInfo = ({ equity = 0, unrealized_pnl = 0 }: AccountEquity) => ({
  equity,
  floatingPL: unrealized_pnl,
})

const marginInfo = ({ margin_used = 0, margin_available = 0 }: AccountMargin) => ({
  marginUsed: margin_used,
  marginAvailable: margin_available,
})
