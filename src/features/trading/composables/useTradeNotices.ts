import { useNotification } from '@/core/composables/useNotification'
import { ActionError } from '@/core/utils/actionError'

/** Tells how something ended that moves money. */
export function useTradeNotices() {
  const { showSuccess, showError, showWarning } = useNotification()

  function showFailure(cause: unknown, lead: string): void {
    const text = cause instanceof Error ? cause.message : String(cause)
    // Nobody may miss that his order could be standing after all.
    if (cause instanceof ActionError && cause.outcome === 'unknown') {
      showWarning(text, 'Outcome Unknown', 0)
    } else {
      showError(`${lead}: ${text}`)
    }
  }

  return { showSuccess, showFailure }
}
