import { readonly, shallowRef, type DeepReadonly, type Ref } from 'vue'
import { rememberSession } from '@/core/session'
import { failureText, isOutcomeUnknown } from './requestError'

export type ActionOutcome<T> =
  | { kind: 'confirmed'; value: T }
  /** The gateway said no; `reason` is its explanation. */
  | { kind: 'refused'; reason: string; error: unknown }
  /** No reply came: the action may have happened. */
  | { kind: 'unknown'; reason: string; error: unknown }
  /** Nothing was sent, because the same action is still under way. */
  | { kind: 'busy' }

export interface SingleActionOptions<A extends unknown[], T> {
  send: (...args: A) => Promise<T>
  /** Shown when a failure brings no explanation of its own. */
  fallback: string
  /** Reads the state again after an unknown outcome, before the action is offered once more. */
  reread?: (...args: A) => Promise<unknown>
}

export interface SingleAction<A extends unknown[], T> {
  isBusy: DeepReadonly<Ref<boolean>>
  run: (...args: A) => Promise<ActionOutcome<T>>
  /** Forgets an action of the former user, whose reply may never come. */
  reset: () => void
}

/** For whatever moves money or saves: it runs once at a time and never guesses how it ended. */
export function createSingleAction<A extends unknown[], T>(
  options: SingleActionOptions<A, T>,
): SingleAction<A, T> {
  const isBusy = shallowRef(false)
  let runNumber = 0

  async function attempt(args: A): Promise<ActionOutcome<T>> {
    const isSameSession = rememberSession()
    try {
      return { kind: 'confirmed', value: await options.send(...args) }
    } catch (error) {
      const reason = failureText(error, options.fallback)
      if (!isOutcomeUnknown(error)) return { kind: 'refused', reason, error }
      // A failed reading leaves the last known state; the caller has to say "unknown" anyway.
      if (isSameSession()) await options.reread?.(...args).catch(() => undefined)
      return { kind: 'unknown', reason, error }
    }
  }

  return {
    isBusy: readonly(isBusy),
    async run(...args) {
      if (isBusy.value) return { kind: 'busy' }
      const number = ++runNumber
      isBusy.value = true
      try {
        return await attempt(args)
      } finally {
        if (number === runNumber) isBusy.value = false
      }
    },
    reset() {
      runNumber++
      isBusy.value = false
    },
  }
}
