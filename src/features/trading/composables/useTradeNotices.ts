import { useConfirm, type Question } from '@/core/composables/useConfirm'
import { useOutcome, type OutcomeReport } from '@/core/composables/useOutcome'
import { ActionError } from '@/core/utils/actionError'
import { extractAccountNumber } from '@/core/utils/brokerAccountId'
import { useBrokerageStore } from '../stores/brokerageStore'

/** Tells how an order, a close or a cancellation ended. */
export function useTradeNotices() {
  const brokerage = useBrokerageStore()
  const outcome = useOutcome()
  const { confirm } = useConfirm()

  async function report<T>(act: () => Promise<T>, told: OutcomeReport<T>): Promise<T | undefined> {
    const accountId = brokerage.selectedAccountId
    // Once another account is on display, the notice has to name its own.
    const about = () =>
      accountId === brokerage.selectedAccountId
        ? undefined
        : `Account ${extractAccountNumber(accountId)}`
    return outcome.report(act, { ...told, about })
  }

  /** Acts once the user agrees, and only on the account that he was asked about. */
  async function askAndReport<T>(
    question: Question,
    act: () => Promise<T>,
    told: OutcomeReport<T>,
  ): Promise<void> {
    const accountId = brokerage.selectedAccountId
    if (!(await confirm(question))) return
    const isSameAccount = accountId === brokerage.selectedAccountId
    await report(isSameAccount ? act : refuse, told)
  }

  return { report, askAndReport }
}

/** There the same id may stand for something else. */
const refuse = () =>
  Promise.reject(new ActionError('Another account was connected meanwhile.', 'refused'))
