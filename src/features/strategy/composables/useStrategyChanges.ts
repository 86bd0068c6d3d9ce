/*
 * Carries out changes to a strategy through the store and turns their end into notices. Both
 * actions run inside `change`, which finds the id, waits for the store and handles a rejection, so
 * callers need not catch a failed store call. The notices share a key per strategy.
 */
import { useConfirm } from '@/core/composables/useConfirm'
import { useNotification } from '@/core/composables/useNotification'
import type { StrategyRecord } from '@/core/types/strategies'
import type { ActionError } from '@/core/utils/actionError'
import { useStrategyStore } from '@/features/strategy/stores/strategyStore'
import {
  isStrategyActive,
  strategyIdOf,
  type StrategyId,
} from '@/features/strategy/utils/strategyRecord'

/** The newest notice about a strategy replaces what was said of it before. */
const noticeOf = (id: StrategyId) => ({ actionKey: `strategy ${id}` })

/** Switches strategies on and off and deletes them, and tells how that ended. */
export function useStrategyChanges() {
  const store = useStrategyStore()
  const { confirm } = useConfirm()
  const { showSuccess, showError, showWarning } = useNotification()

  async function toggleStrategy(strategy: StrategyRecord): Promise<void> {
    await change(strategy, 'Toggle Failed', async (id) => {
      // The state of the record at the time of the click decides the direction; it is read before
      // the store is asked to change anything.
      if (isStrategyActive(strategy)) {
        await store.deactivateStrategy(id)
        showWarning(
          `${strategy.name} is now inactive.`,
          'Strategy Deactivated',
          undefined,
          noticeOf(id),
        )
      } else {
        await store.activateStrategy(id)
        showSuccess(
          `${strategy.name} is now active.`,
          'Strategy Activated',
          undefined,
          noticeOf(id),
        )
      }
    })
  }

  async function removeStrategy(strategy: StrategyRecord): Promise<void> {
    const text = isStrategyActive(strategy)
      ? `Delete ${strategy.name}? It is active and will stop trading.`
      : `Delete ${strategy.name}?`
    // Nothing is sent until the user agrees. After a successful delete no notice is shown from
    // here.
    if (!(await confirm({ text, action: 'Delete', isDangerous: true }))) return
    await change(strategy, 'Delete Failed', store.deleteStrategy)
  }

  async function change(
    strategy: StrategyRecord,
    failure: string,
    act: (id: StrategyId) => Promise<void>,
  ): Promise<void> {
    const id = strategyIdOf(strategy)
    // A record without an id is unknown to the store, so there is nothing to change and nothing to
    // tell.
    if (id === undefined) return
    try {
      await act(id)
    } catch (cause) {
      // An unknown outcome is a warning, not an error, because the change may have taken effect.
      // 'busy' passes without a word, and other failures appear under the title in `failure`.
      const { message, outcome } = cause as ActionError
      if (outcome === 'unknown') showWarning(message, strategy.name, 0, noticeOf(id))
      else if (outcome !== 'busy') showError(message, failure, undefined, noticeOf(id))
    }
  }

  return { toggleStrategy, removeStrategy }
}
