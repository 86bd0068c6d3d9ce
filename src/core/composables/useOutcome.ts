import { onScopeDispose, readonly, shallowRef } from 'vue'
import { ActionError } from '@/core/utils/actionError'
import { useNotification } from './useNotification'

export interface Outcome {
  kind: 'success' | 'failure' | 'unknown'
  title: string
  text: string
}

export interface OutcomeReport<T> {
  /** Without it, success speaks for itself. */
  success?: string | ((value: T) => string | undefined)
  title?: string
  /** What failed; in a notice it comes before the reason. */
  failure: string
  /** Heads the outcome instead once the user looks at something else, another account for one. */
  about?: () => string | undefined
}

export interface OutcomeOptions {
  /**
   * For a form that shows `outcome` itself, as long as it is there to be seen. What ends later is
   * told in a notice.
   */
  isShown?: () => boolean
}

/** Tells how something ended that saves or moves money; nobody may miss it, closed dialog or not. */
export function useOutcome({ isShown }: OutcomeOptions = {}) {
  const outcome = shallowRef<Outcome | null>(null)
  const { showSuccess, showError, showWarning } = useNotification()
  let isLeft = false
  onScopeDispose(() => (isLeft = true))

  function tell(told: Outcome, failure = ''): void {
    const { kind, title, text } = told
    if (isShown?.() && !isLeft) outcome.value = told
    else if (kind === 'success') showSuccess(text, title)
    // It may have happened after all, so the notice stays until it is closed.
    else if (kind === 'unknown') showWarning(text, title, 0)
    else showError(`${failure}: ${text}`, title)
  }

  /** Resolves with the value, or with nothing after a failure. */
  async function report<T>(
    act: () => Promise<T>,
    { success, title = 'Success', failure, about }: OutcomeReport<T>,
  ): Promise<T | undefined> {
    outcome.value = null
    const headed = (usual: string) => about?.() ?? usual
    try {
      const value = await act()
      const text = typeof success === 'function' ? success(value) : success
      if (text) tell({ kind: 'success', title: headed(title), text })
      return value
    } catch (cause) {
      const text = cause instanceof Error ? cause.message : String(cause)
      const isUnknown = cause instanceof ActionError && cause.outcome === 'unknown'
      if (isUnknown) tell({ kind: 'unknown', title: headed('Outcome Unknown'), text })
      else tell({ kind: 'failure', title: headed('Error'), text }, failure)
      return undefined
    }
  }

  return { outcome: readonly(outcome), report, forget: () => (outcome.value = null) }
}
