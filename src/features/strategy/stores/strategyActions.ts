import { strategiesService } from '@/core/services/api/strategies'
import type { StrategyRecord } from '@/core/types/strategies'
import { confirmedValue, type OutcomeTexts } from '@/core/utils/actionError'
import { outlastDoubleClick } from '@/core/utils/doubleClick'
import { createKeyedActions } from '@/core/utils/keyedActions'
import { isOutcomeUnknown, RequestError } from '@/core/utils/requestError'
import { createSingleAction } from '@/core/utils/singleAction'
import {
  ensureUniqueStrategyName,
  normalizeStrategyName,
} from '@/features/strategy/utils/strategyNames'
import {
  isStrategyActive,
  strategyIdOf,
  type StrategyId,
} from '@/features/strategy/utils/strategyRecord'

interface Library {
  entries: () => readonly StrategyRecord[]
  /** Whether the user's strategies could be read yet. */
  isKnown: () => boolean
  /** Reads the user's strategies again; true when that worked. */
  refresh: () => Promise<boolean>
}

interface Attempt<T> {
  send: () => Promise<T>
  /** Looks in the library for what became of a request without an answer, where that shows. */
  find?: () => T | undefined
}

const NOT_DONE = 'No answer came, and nothing was changed. Please try again.'
const BUSY = 'The strategy is still being changed.'

/**
 * What changes strategies at the gateway. A strategy trades by itself, so each of these happens
 * once and tells truly how it ended.
 */
export function createStrategyActions(library: Library) {
  const saving = createSingleAction({
    // The button stays locked that long, and the dialog above the library stays open.
    send: (attempt: Attempt<StrategyRecord>) => outlastDoubleClick(complete(attempt)),
    fallback: '',
  })
  const changing = createKeyedActions({
    send: (_id: string, attempt: Attempt<true>) => complete(attempt),
    fallback: '',
  })

  async function complete<T>(attempt: Attempt<T>): Promise<T> {
    try {
      return await attempt.send()
    } catch (error) {
      if (!isOutcomeUnknown(error)) {
        // Often because the strategy was changed elsewhere.
        void library.refresh()
        throw error
      }
      if (!(await library.refresh()) || !attempt.find) throw error
      const result = attempt.find()
      if (result === undefined) throw new Error(NOT_DONE, { cause: error })
      return result
    }
  }

  const entry = (id: StrategyId) =>
    library.entries().find((strategy) => strategyIdOf(strategy) === id)

  const change = (id: StrategyId, attempt: Attempt<true>, texts: Omit<OutcomeTexts, 'busy'>) =>
    confirmedValue(changing.run(String(id), attempt), { ...texts, busy: BUSY })

  return {
    isSaving: saving.isBusy,
    isChanging: (id: StrategyId) => changing.isBusy(String(id)),

    /**
     * A name that is taken gives way to another one. By its name the strategy is found again, among
     * those that weren't known before, should the answer get lost.
     */
    create(strategy: StrategyRecord): Promise<StrategyRecord> {
      const attempt: Attempt<StrategyRecord> = {
        async send() {
          const isKnown = library.isKnown() || (await library.refresh())
          const before = new Set(library.entries().map(strategyIdOf))
          const { name } = ensureUniqueStrategyName(strategy.name, strategy, library.entries())
          const isIt = (other: StrategyRecord) =>
            !before.has(strategyIdOf(other)) &&
            normalizeStrategyName(other.name) === normalizeStrategyName(name)
          if (isKnown) attempt.find = () => library.entries().find(isIt)
          return strategiesService.createStrategy({ ...strategy, name })
        },
      }
      return confirmedValue(saving.run(attempt), {
        failed: 'Failed to create strategy',
        unknown:
          'No answer came, so the strategy may have been saved. Look for it in your library before you save it again.',
        busy: BUSY,
      })
    },

    update(id: StrategyId, update: StrategyRecord): Promise<StrategyRecord> {
      const attempt = { send: () => strategiesService.updateStrategy(id, update) }
      return confirmedValue(saving.run(attempt), {
        failed: `Failed to update strategy ${id}`,
        unknown: 'No answer came, so your changes may not have been saved. Save them again.',
        busy: BUSY,
      })
    },

    remove(id: StrategyId): Promise<true> {
      const attempt: Attempt<true> = {
        send: () => strategiesService.deleteStrategy(id).then(() => true, acceptMissing),
        find: () => (entry(id) ? undefined : true),
      }
      return change(id, attempt, {
        failed: `Failed to delete strategy ${id}`,
        unknown: 'No answer came, so the strategy may still exist and trade.',
      })
    },

    setActive(id: StrategyId, active: boolean): Promise<true> {
      const request = active ? 'activateStrategy' : 'deactivateStrategy'
      const attempt: Attempt<true> = {
        send: () => strategiesService[request](id).then(() => true),
        find: () => (isStrategyActive(entry(id) ?? {}) === active ? true : undefined),
      }
      return change(id, attempt, {
        failed: `Failed to ${active ? 'activate' : 'deactivate'} strategy ${id}`,
        unknown: `No answer came, so the strategy may still be ${active ? 'off' : 'on and trade'}. Check it before you rely on it.`,
      })
    },

    reset(): void {
      saving.reset()
      changing.reset()
    },
  }
}

/** What was deleted elsewhere is deleted. */
function acceptMissing(error: unknown): true {
  if (error instanceof RequestError && error.status === 404) return true
  throw error
}
