/*
 * Puts the strategy store into the shape that lists and pickers use. Both part lists are computed
 * filters over the store's single list, so callers share its records, its loading state and its
 * error. A full load asks the registry first, falls back to the whole list, and ends with the
 * user's own strategies.
 */
import { computed } from 'vue'
import type { StrategyRecord } from '@/core/types/strategies'
import { appLogger } from '@/core/utils/logger'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useStrategyStore } from '@/features/strategy/stores/strategyStore'
import {
  isReadyMade,
  strategyIdOf,
  strategyOwner,
  type StrategyId,
} from '@/features/strategy/utils/strategyRecord'

/** The library as pickers need it: the platform's strategies and the user's own apart. */
export function useStrategies() {
  const store = useStrategyStore()
  const auth = useAuthStore()
  const userId = computed(() => auth.currentUser?.id)
  const registryStrategies = computed(() => store.allStrategies.filter(isReadyMade))
  const userStrategies = computed(() => store.allStrategies.filter(isOwn))

  function isOwn(strategy: StrategyRecord): boolean {
    // Ready-made strategies are sorted out first, so that no record stands in both lists.
    if (isReadyMade(strategy)) return false
    const owner = strategyOwner(strategy)
    // Without a known user or owner the record counts as own. Otherwise ids are compared as text:
    // owner '7' fits user 7, owner 8 does not.
    return !userId.value || !owner || String(owner) === String(userId.value)
  }

  /** Never fails: what went wrong stands in `error`. */
  async function loadAllStrategies(): Promise<void> {
    try {
      // The fallback starts when this call rejects, so the store must pass the failure on.
      await store.fetchRegistryStrategies()
    } catch (cause) {
      appLogger.warning('The registry could not be read; loading the whole list instead:', cause)
      await store.fetchAllStrategies()
    }
    if (userId.value) await store.fetchUserStrategies(userId.value)
  }

  async function loadUserStrategies(): Promise<void> {
    if (userId.value) return store.fetchUserStrategies(userId.value)
    appLogger.warning('No user ID available for fetching user strategies')
  }

  function saveStrategy(strategy: StrategyRecord): Promise<StrategyRecord> {
    const id = strategyIdOf(strategy)
    // The test is for `undefined`, not for a falsy id, so a record with the id 0 is updated rather
    // than created again.
    return id === undefined ? store.createStrategy(strategy) : store.updateStrategy(id, strategy)
  }

  return {
    strategies: computed(() => store.allStrategies),
    registryStrategies,
    templateStrategies: registryStrategies,
    userStrategies,
    loading: computed(() => store.status.strategies === 'loading'),
    error: computed(() => store.error.strategies),
    loadAllStrategies,
    loadUserStrategies,
    saveStrategy,
    deleteStrategy: (strategyId: StrategyId) => store.deleteStrategy(strategyId),
  }
}
