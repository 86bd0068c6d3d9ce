/*
 * Holds the strategy list, its loading flag and the gateway's health in refs, and returns them
 * with the functions that refresh them. Loads and health checks each have their own LatestRequest,
 * so a newer load makes the outcome of an older one be dropped without touching a running check.
 * Load failures go into the error ref that the caller passes in.
 */
import { shallowRef, type Ref } from 'vue'
import { issStrategyService, type RegistryFilters } from '@/core/services/api/issStrategyService'
import { LatestRequest } from '@/core/utils/latestRequest'
import { createLogger } from '@/core/utils/logger'
import { failureText } from '@/core/utils/requestError'
import { registryStrategiesIn, type RegistryStrategy } from '../utils/registryStrategy'

const log = createLogger('SignalsStore')

/** The strategies of the gateway's registry, as they were last read. */
export function createStrategyRegistry(error: Ref<string | null>) {
  const availableISSStrategies = shallowRef<RegistryStrategy[]>([])
  const isISSStrategiesLoading = shallowRef(false)
  const isISSHealthy = shallowRef(false)
  /** Whether the list has ever been read; until then an empty one says nothing. */
  const isRegistryKnown = shallowRef(false)
  const loads = new LatestRequest()
  const checks = new LatestRequest()
  let wholeList: Promise<void> | undefined
  // The text last written to the error ref here. A successful load clears the ref only while it
  // still holds this text, so a message from elsewhere stays.
  let ownError: string | null = null

  /** The start-up and the screens ask for the whole list at the same time; they share one run. */
  function fetchISSStrategies(filters?: RegistryFilters): Promise<void> {
    if (filters) return loadStrategies(filters)
    if (wholeList) return wholeList
    const run = loadStrategies().finally(() => {
      // After stop() a newer run may already be stored; the comparison keeps the older one from
      // wiping it.
      if (wholeList === run) wholeList = undefined
    })
    wholeList = run
    return run
  }

  async function loadStrategies(filters: RegistryFilters = {}): Promise<void> {
    const isLatest = loads.begin()
    isISSStrategiesLoading.value = true
    try {
      const reply = await issStrategyService.getStrategies({
        ...filters,
        status: filters.status || 'active',
      })
      // An overtaken run leaves the loading flag alone, because the flag now belongs to the newer
      // run.
      if (!isLatest()) return
      availableISSStrategies.value = registryStrategiesIn(reply)
      isRegistryKnown.value = true
      if (error.value === ownError) error.value = null
    } catch (cause) {
      if (!isLatest()) return
      log.error('Error fetching strategies:', cause)
      ownError = `Failed to load strategies: ${failureText(cause, 'Unknown error')}`
      error.value = ownError
    }
    isISSStrategiesLoading.value = false
  }

  async function checkISSHealth(): Promise<boolean> {
    const isLatest = checks.begin()
    // A failed request counts as unhealthy instead of rejecting. Callers get their own answer even
    // when a newer check decides the ref.
    const isHealthy = await issStrategyService.checkHealth().then(
      (reply) => reply?.status === 'healthy',
      () => false,
    )
    if (isLatest()) isISSHealthy.value = isHealthy
    return isHealthy
  }

  function stop(): void {
    loads.cancel()
    wholeList = undefined
    // A cancelled load returns before it lowers the flag, so it is lowered here.
    isISSStrategiesLoading.value = false
  }

  return {
    availableISSStrategies,
    isISSStrategiesLoading,
    isISSHealthy,
    isRegistryKnown,
    fetchISSStrategies,
    checkISSHealth,
    stop,
  }
}
