/*
 * Connects the trading and account stores to a screen for as long as its scope lives. `refresh`
 * reads trades, figures and sessions, and it runs again when the account or the analysed session
 * changes. The reports have a loading state and an error of their own, so they are registered as a
 * second reading.
 */
import { onScopeDispose, toRef, watch } from 'vue'
import { useReading } from '@/core/composables/useReading'
import { useAccountManagementStore } from '@/features/accounts/stores/accountManagementStore'
import { useAutoTradingStore } from '@/features/auto-trading/stores/autoTradingStore'

/** Keeps a screen supplied with the account's trades, their figures and the reports on them. */
export function useTradeReadings() {
  const trading = useAutoTradingStore()
  const accounts = useAccountManagementStore()

  async function refresh(): Promise<boolean> {
    // The three loads run side by side, and the result is true only if each of them reports
    // success.
    const outcomes = await Promise.all([
      trading.loadRecentTrades(),
      trading.loadTradingStats(),
      trading.refreshSessions(),
    ])
    return outcomes.every(Boolean)
  }

  void accounts.initialize()
  trading.setAnalyticsScope('all')
  // Other screens show all trades.
  onScopeDispose(() => trading.setAnalyticsScope('all'))

  useReading({
    isLoading: toRef(() => trading.isReadingHistory),
    error: toRef(() => trading.historyError ?? trading.statsError),
    refresh,
  })
  useReading({
    isLoading: toRef(() => trading.reportsLoading),
    error: toRef(() => trading.reportsError),
    refresh: () => trading.loadReports(),
  })
  // Reacts to changes only; an account that is already selected at setup doesn't trigger it.
  watch(
    () => accounts.selectedAccount,
    (account) => {
      void trading.loadReports(account)
      void refresh()
    },
  )
  watch(() => trading.analyticsSessionId, refresh)

  return { refresh }
}
