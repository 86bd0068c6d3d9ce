/*
 * Probes the platform's services and keeps their latest state for the page. A check of all
 * services runs the single checks a few at a time, so both share the same map of running probes
 * and one service is not probed twice at once.
 */
import { computed, ref, shallowRef } from 'vue'
import { createLogger } from '@/core/utils/logger'
import { runLimited } from '@/core/utils/runLimited'
import { summarise } from '../utils/healthReport'
import { createMonitoredServices, healthAddress } from '../utils/monitoredServices'
import { probeService } from '../utils/probeService'

/** Browsers open six connections to a host; the rest is for the application's own requests. */
const PROBES_AT_ONCE = 3

const log = createLogger('SystemHealth')

/** The health of the platform's services, checked when the page asks. */
export function useServiceHealth() {
  const services = ref(createMonitoredServices())
  const isChecking = shallowRef(false)
  const running = new Map<string, Promise<void>>()

  function checkService(name: string): Promise<void> {
    // The finally callback runs later than the set below, even for an unknown name, so no finished
    // probe stays in the map.
    const check = running.get(name) ?? probe(name).finally(() => running.delete(name))
    running.set(name, check)
    return check
  }

  async function probe(name: string): Promise<void> {
    // The deep ref hands out a reactive object, so assigning to it below updates the page and the
    // summary.
    const service = services.value.find((candidate) => candidate.name === name)
    if (!service) return
    const started = new Date()
    service.lastCheck = started
    const result = await probeService(healthAddress(name))
    if (result.error) log.error(`Health check failed for ${name}:`, result.error)
    Object.assign(service, result, { responseTime: Date.now() - started.getTime() })
  }

  async function checkAllServices(): Promise<void> {
    // A second call while one is running returns at once, without waiting for it.
    if (isChecking.value) return
    isChecking.value = true
    const names = services.value.map(({ name }) => name)
    await runLimited(names, PROBES_AT_ONCE, checkService)
    log.info('All service health checks completed')
    isChecking.value = false
  }

  return {
    services,
    isChecking,
    summary: computed(() => summarise(services.value)),
    checkService,
    checkAllServices,
  }
}
