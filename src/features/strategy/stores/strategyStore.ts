/*
 * Holds the strategies of the session in one list, along with the strategy in use and the state of
 * loading and changing. Three readings (registry, all, own) each merge their reply into that list,
 * while changes go to the gateway first and reach the list only once they are confirmed. A counter
 * of local changes ties the two paths together: a reading that overlaps a change is repeated. The
 * end of a session resets the readings and actions and empties the state.
 */
import { defineStore } from 'pinia'
import { computed, markRaw, shallowRef, watch } from 'vue'
import { strategiesService } from '@/core/services/api/strategies'
import { strategyIn, strategyListIn } from '@/core/services/api/strategyReplies'
import { strategyServiceApi } from '@/core/services/api/strategyServiceClient'
import { bindToSession, sessionUserId } from '@/core/session'
import type { LoadStatus } from '@/core/types/loadStatus'
import type { IssStrategy, StrategyRecord } from '@/core/types/strategies'
import { LatestRequest } from '@/core/utils/latestRequest'
import { appLogger } from '@/core/utils/logger'
import { createReading } from '@/core/utils/reading'
import { failureText } from '@/core/utils/requestError'
import { useOptimizerStore } from '@/features/optimizer/stores/optimizerStore'
import { createDirective } from '@/features/optimizer/utils/optimizerDirective'
import {
  aiStrategyName,
  createdStrategyIn,
  type AiStrategyConfig,
} from '@/features/strategy/utils/aiCreation'
import { toRegistryEntry } from '@/features/strategy/utils/registryStrategy'
import {
  withAllStrategies,
  withRegistryStrategies,
  withStrategy,
  withUserStrategies,
} from '@/features/strategy/utils/strategyLists'
import {
  isStrategyActive,
  strategyIdOf,
  type StrategyId,
} from '@/features/strategy/utils/strategyRecord'
import { toStrategyUpdate } from '@/features/strategy/utils/strategyUpdate'
import { createStrategyActions } from './strategyActions'

/**
 * Three readings share one list, so a reply is merged into what is known and doesn't simply
 * replace it.
 */
type Merge = (known: readonly StrategyRecord[], reply: StrategyRecord[]) => StrategyRecord[]

/** The library: the user's own strategies and the platform's ready ones, in one list. */
export const useStrategyStore = defineStore('strategy', () => {
  const optimizer = useOptimizerStore()
  const strategies = shallowRef<StrategyRecord[]>([])
  const activeStrategy = shallowRef<StrategyRecord | null>(null)
  const activeStatus = shallowRef<LoadStatus>('idle')
  const activeError = shallowRef<string | null>(null)
  const requests = new LatestRequest()
  const strategyById = computed(
    () => (id: StrategyId) => strategies.value.find((strategy) => strategyIdOf(strategy) === id),
  )
  // Whose list `own` reads. It is looked up at each request, so a later refreshAnew asks for the
  // same user again; while it is null, the session's user counts.
  let listedUser: StrategyId | null = null
  // Raised by keep and deleteStrategy and compared in readList. It only ever grows, so an equal
  // value means that no change happened in between.
  let changes = 0

  const all = readList('Failed to fetch strategies', withAllStrategies, () =>
    strategiesService.getStrategies(),
  )
  const own = readList('Failed to fetch user strategies', withUserStrategies, () =>
    strategiesService.getUserStrategies(listedUser ?? sessionUserId.value ?? ''),
  )
  // Entries that toRegistryEntry turns into null are left out before the merge.
  const registry = readList(
    'Failed to fetch registry strategies',
    withRegistryStrategies,
    async () =>
      strategyListIn(await strategyServiceApi.getStrategies())
        .map((item) => toRegistryEntry(item as IssStrategy))
        .filter((entry) => entry !== null),
  )
  /** The first that failed gives the reason for all; who shows the user's own reads `ownStrategies`. */
  const lists = [registry, all, own]

  const actions = createStrategyActions({
    entries: () => strategies.value,
    isKnown: () => own.readAt.value !== null,
    refresh: () => own.refreshAnew(),
  })

  function readList(fallback: string, merge: Merge, request: () => Promise<StrategyRecord[]>) {
    const reading = createReading({
      fallback,
      async read() {
        // A list that was asked for before a change may not know of it.
        for (;;) {
          // If `changes` is 3 when the request leaves and 4 when the reply arrives, the reply is
          // thrown away and the list is asked for again, until no change falls into the wait.
          // Otherwise a deleted strategy could come back.
          const changesBefore = changes
          const list = await request()
          if (changes === changesBefore) return list
        }
      },
    })
    // The sync flush merges as soon as the data is set. Code that has awaited a refresh, such as
    // the search for a strategy whose answer was lost, reads `strategies` right afterwards and
    // could otherwise see the old list.
    watch(
      reading.data,
      (list) => {
        if (list) strategies.value = merge(strategies.value, list)
      },
      { flush: 'sync' },
    )
    // Pinia makes the store reactive, which would unwrap the refs inside `ownStrategies`. Marked
    // raw, the reading keeps them, so its users read them through `.value`.
    return markRaw(reading)
  }

  // Loading outranks an error, and an error outranks success. One list that has been read is
  // enough for 'success', even if the others were never asked for.
  const listStatus = computed<LoadStatus>(() => {
    if (lists.some(({ isLoading }) => isLoading.value)) return 'loading'
    if (listError.value) return 'error'
    return lists.some(({ readAt }) => readAt.value !== null) ? 'success' : 'idle'
  })
  const listError = computed(() => lists.find(({ error }) => error.value)?.error.value ?? null)

  // Whoever started the job or accepted its result may have long left that page. An editor that
  // opened with the strategy of before would undo the change.
  watch(
    () => optimizer.strategyChanges,
    () => own.readAt.value !== null && void own.refreshAnew(),
  )

  // Doesn't reject when the reading fails; the failure shows in `error.strategies`, and the list
  // stays as it was.
  async function fetchUserStrategies(userId: StrategyId): Promise<void> {
    listedUser = userId
    await own.refresh()
  }

  async function fetchAllStrategies(): Promise<void> {
    await all.refresh()
  }

  /** Fails when the registry can't be read, so that the caller can turn to another list. */
  async function fetchRegistryStrategies(): Promise<StrategyRecord[]> {
    // Unlike the two functions above, it returns the registry's own entries, not the merged list.
    if (await registry.refresh()) return registry.data.value ?? []
    throw new Error(registry.error.value ?? 'Failed to fetch registry strategies')
  }

  async function fetchStrategy(id: StrategyId): Promise<void> {
    const isLatest = requests.begin()
    await track(`Failed to fetch strategy ${id}`, async () => {
      const strategy = strategyIn(await strategiesService.getStrategy(id))
      // When the user moves quickly from one strategy to the next, a slow earlier answer must not
      // replace the later choice.
      if (!isLatest()) return
      activeStrategy.value = strategy
      keep(strategy)
    }).catch(() => undefined)
  }

  /** Resolves with the strategy as it was saved: a name that is taken gives way to another one. */
  async function createStrategy(strategy: StrategyRecord): Promise<StrategyRecord> {
    const created = await track('Failed to create strategy', () => actions.create(strategy))
    activeStrategy.value = created
    // Puts the strategy into the list at once and makes a reading under way start over, as its
    // reply may lack the new entry.
    keep(created)
    void own.refreshAnew()
    return created
  }

  /** Resolves once the optimizer's job has ended, minutes later, with the strategy that it saved. */
  async function generateAIStrategy(config: AiStrategyConfig): Promise<StrategyRecord> {
    const name = aiStrategyName(config)
    const reply = await logFailure(
      optimizer.startOptimizeJob(createDirective(config), { strategy_name: name }),
    )
    // Throws when the job brought no strategy, before anything is kept. This path bypasses track,
    // so `activeStatus` doesn't show it.
    const created = createdStrategyIn(reply, config)
    activeStrategy.value = created
    keep(created)
    return created
  }

  /** What the stored strategy holds beyond `updates` stays as it is. */
  async function updateStrategy(id: StrategyId, updates: StrategyRecord): Promise<StrategyRecord> {
    const stored = strategyById.value(id)
    // A strategy that isn't in the list has nothing to be completed from, so the updates go out as
    // they are.
    const update = stored ? toStrategyUpdate(stored, updates) : updates
    const updated = await track(`Failed to update strategy ${id}`, () => actions.update(id, update))
    if (isActiveStrategy(id)) activeStrategy.value = updated
    // Checked again after the wait: a strategy deleted in the meantime must not return to the list
    // through its own update.
    if (strategyById.value(id)) keep(updated)
    // It may have been switched on or off while the answer was on its way.
    void own.refreshAnew()
    return updated
  }

  async function deleteStrategy(id: StrategyId): Promise<void> {
    await logFailure(actions.remove(id))
    // Raised even if the strategy isn't in the list, since a reading under way may still contain
    // it.
    changes++
    strategies.value = strategies.value.filter((strategy) => strategyIdOf(strategy) !== id)
    if (isActiveStrategy(id)) activeStrategy.value = null
  }

  const activateStrategy = (id: StrategyId) => setActive(id, true)
  const deactivateStrategy = (id: StrategyId) => setActive(id, false)

  async function setActive(id: StrategyId, isActive: boolean): Promise<void> {
    // Waits for the confirmed outcome; a refused switch throws here and leaves the list untouched.
    await logFailure(actions.setActive(id, isActive))
    const stored = strategyById.value(id)
    if (stored) keep({ ...stored, isActive })
    // A new object is needed, because a shallowRef doesn't notice a field changed in place.
    if (isActiveStrategy(id)) activeStrategy.value = { ...activeStrategy.value, isActive }
  }

  const isActiveStrategy = (id: StrategyId) =>
    activeStrategy.value !== null && strategyIdOf(activeStrategy.value) === id

  function keep(strategy: StrategyRecord): void {
    changes++
    strategies.value = withStrategy(strategies.value, strategy)
  }

  // Shows an action's progress in `activeStatus` and `activeError`, then passes its result or
  // error on to the caller.
  async function track<T>(fallback: string, act: () => Promise<T>): Promise<T> {
    activeStatus.value = 'loading'
    activeError.value = null
    try {
      const result = await logFailure(act())
      activeStatus.value = 'success'
      return result
    } catch (cause) {
      // The action that is still under way tells how it ended.
      if (!actions.isSaving.value) {
        // Reached only when no save is running. A second save refused as busy therefore leaves
        // 'loading' in place for the first.
        activeStatus.value = 'error'
        activeError.value = failureText(cause, fallback)
      }
      throw cause
    }
  }

  bindToSession('strategy', {
    stop() {
      actions.reset()
      lists.forEach((list) => list.reset())
    },
    clear() {
      strategies.value = []
      activeStrategy.value = null
      activeStatus.value = 'idle'
      activeError.value = null
      // `own` prefers this id to the session's user, so if it stayed, the next user's reading
      // would ask for the previous user's strategies.
      listedUser = null
    },
  })

  return {
    strategies,
    activeStrategy,
    status: computed(() => ({ strategies: listStatus.value, activeStrategy: activeStatus.value })),
    error: computed(() => ({ strategies: listError.value, activeStrategy: activeError.value })),
    allStrategies: computed(() => strategies.value),
    strategyById,
    activeStrategies: computed(() => strategies.value.filter(isStrategyActive)),
    /** The reading of the user's own strategies, for screens that show its state. */
    ownStrategies: own,
    isSaving: computed(() => actions.isSaving.value),
    isChanging: actions.isChanging,
    fetchAllStrategies,
    fetchUserStrategies,
    fetchRegistryStrategies,
    fetchPredefinedStrategies: fetchRegistryStrategies,
    fetchStrategy,
    createStrategy,
    generateAIStrategy,
    updateStrategy,
    deleteStrategy,
    activateStrategy,
    deactivateStrategy,
  }
})

/**
 * Logs and throws again, so the caller still has to handle the failure.
 */
async function logFailure<T>(action: Promise<T>): Promise<T> {
  try {
    return await action
  } catch (cause) {
    appLogger.error('Strategy action failed:', cause)
    throw cause
  }
}
