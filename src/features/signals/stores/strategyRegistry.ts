import { shallowRef, type Ref } from 'vue'
import { issStrategyService, type RegistryFilters } from '@/core/services/api/issStrategyService'
import { LatestRequest } from '@/core/utils/latestRequest'
import { createLogger } from '@/core/utils/logger'
import { failureText } from '@/core/utils/requestError'
import { isRecord } from '@/core/utils/storage'
import type { IssStrategy } from '../utils/issStrategy'

const log = createLogger('SignalsStore')

/** The strategies of the gateway's registry, as they were last read. */
export function createStrategyRegistry(error: Ref<string | null>) {
  const availableISSStrategies = shallowRef<IssStrategy[]>([])
  const isISSStrategiesLoading = shallowRef(false)
  const isISSHealthy = shallowRef(false)
  /** Whether the list has ever been read; until then an empty one says nothing. */
  const isRegistryKnown = shallowRef(false)
  const loads = new LatestRequest()
  const checks = new LatestRequest()
  let ownError: string | null = null

  async function fetchISSStrategies(filters: RegistryFilters = {}): Promise<void> {
    const isLatest = loads.begin()
    isISSStrategiesLoading.value = true
    try {
      const reply = await issStrategyService.getStrategies({
        ...filters,
        status: filters.status || 'active',
      })
      if (!isLatest()) return
      const list = isRecord(reply) && Array.isArray(reply.strategies) ? reply.strategies : []
      availableISSStrategies.value = list.filter(isRecord) as unknown as IssStrategy[]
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
    const isHealthy = await issStrategyService.checkHealth().then(
      (reply) => reply?.status === 'healthy',
      () => false,
    )
    if (isLatest()) isISSHealthy.value = isHealthy
    return isHealthy
  }

  function stop(): void {
    loads.cancel()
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
