/*
 * Yields the performance texts for the account on display. Figures that came with the account data
 * win; if there are none, a separate reading fetches them, and dashes stand in until it has data.
 */
import { computed, watch } from 'vue'
import { tradingService } from '@/core/services/api/trading'
import { createReading } from '@/core/utils/reading'
import { useAccountManagementStore } from '../stores/accountManagementStore'
import { performanceTexts, toPerformance, type DetailedAccountData } from '../utils/figures'

/** The demo account has no trades. */
const NO_TRADES = { win_rate: '0%', profit_factor: '0', drawdown: '0%', trades: '0' }
const UNKNOWN = { win_rate: '—', profit_factor: '—', drawdown: '—', trades: '—' }

/** How trading on the account on display goes; not every gateway says so with the account. */
export function useAccountPerformance() {
  const management = useAccountManagementStore()
  const sent = computed(() => (management.accountData as DetailedAccountData | null)?.performance)
  const ofAllTrades = createReading({
    read: () => tradingService.getPerformance(),
    subject: () => management.displayedAccountId,
    fallback: 'Failed to load the performance',
  })

  // The source gives the account's id rather than `true`, so moving between two accounts that both
  // lack figures starts a new reading, while fresh data for the same account doesn't. Demo
  // accounts are answered below before any reading is looked at.
  watch(
    () => management.accountData !== null && !sent.value && management.displayedAccountId,
    (isMissing) => {
      if (isMissing) void ofAllTrades.refresh()
    },
    { immediate: true },
  )

  return computed(() => {
    if (management.isDemoAccount) return NO_TRADES
    const performance = sent.value ?? ofAllTrades.data.value
    return performance ? performanceTexts(toPerformance(performance)) : UNKNOWN
  })
}
