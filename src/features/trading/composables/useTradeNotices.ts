import { useOutcome, type OutcomeReport } from '@/core/composables/useOutcome'
import { extractAccountNumber } from '@/core/utils/brokerAccountId'
import { useBrokerageStore } from '../stores/brokerageStore'

/** Tells how an order, a close or a cancellation ended. */
export function useTradeNotices() {
  const brokerage = useBrokerageStore()
  const outcome = useOutcome()

  async function report<T>(act: () => Promise<T>, told: OutcomeReport<T>): Promise<T | undefined> {
    const accountId = brokerage.selectedAccountId
    // Once another account is on display, the notice has to name its own.
    const about = () =>
      accountId === brokerage.selectedAccountId
        ? undefined
        : `Account ${extractAccountNumber(accountId)}`
    return outcome.report(act, { ...told, about })
  }

  return { report }
}
