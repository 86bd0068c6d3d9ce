import { useNotification } from '@/core/composables/useNotification'
import { ActionError } from '@/core/utils/actionError'
import { extractAccountNumber } from '@/core/utils/brokerAccountId'
import { useBrokerageStore } from '@/features/trading/stores/brokerageStore'

interface NoticeTexts {
  /** Without it, success speaks for itself. */
  success?: string
  title?: string
  /** Comes before the reason. */
  failure: string
}

/** Tells how something ended that moves money. */
export function useTradeNotices() {
  const { showSuccess, showError, showWarning } = useNotification()
  const brokerage = useBrokerageStore()

  /** Resolves with the reply, or with nothing after a failure. */
  async function report<T>(act: () => Promise<T>, texts: NoticeTexts): Promise<T | undefined> {
    const accountId = brokerage.selectedAccountId
    // Once another account is on display, the notice has to name its own.
    const titleOr = (title?: string) =>
      accountId === brokerage.selectedAccountId
        ? title
        : `Account ${extractAccountNumber(accountId)}`
    try {
      const reply = await act()
      if (texts.success) showSuccess(texts.success, titleOr(texts.title))
      return reply
    } catch (cause) {
      const text = cause instanceof Error ? cause.message : String(cause)
      // Nobody may miss that his order could be standing after all.
      if (cause instanceof ActionError && cause.outcome === 'unknown') {
        showWarning(text, titleOr('Outcome Unknown'), 0)
      } else {
        showError(`${texts.failure}: ${text}`, titleOr())
      }
      return undefined
    }
  }

  return { report }
}
