/*
 * Holds two shared readings, the pipeline's health and the performance figures, and lets a reply
 * replace one only while its request is still the latest of its kind. Performance has two sources:
 * the dashboard fills it, then describeSet lays over it what can be told from the signals at hand
 * and leaves the rest, such as the success rate, as it was.
 */
import { shallowRef } from 'vue'
import { signalsService } from '@/core/services/api/signals'
import { LatestRequest } from '@/core/utils/latestRequest'
import { createLogger } from '@/core/utils/logger'
import { failureText, RequestError } from '@/core/utils/requestError'
import type { DisplaySignal } from '../utils/displaySignal'
import {
  dashboardIn,
  noPerformance,
  readPerformance,
  readPipelineHealth,
  unknownHealth,
} from '../utils/pipelineReplies'

const log = createLogger('SignalsStore')

/** How the signal pipeline is and how its signals have done; a failed reading changes neither. */
export function createPipelineFigures() {
  const performance = shallowRef(noPerformance())
  const pipelineHealth = shallowRef(unknownHealth())
  const dashboards = new LatestRequest()
  const healthChecks = new LatestRequest()

  async function fetchPerformanceDashboard(timeframe = '24h') {
    const isLatest = dashboards.begin()
    try {
      const dashboard = dashboardIn(await signalsService.getSignalPerformanceDashboard(timeframe))
      const figures = dashboard && readPerformance(dashboard)
      // An outdated answer still goes back to its caller; it just does not reach the shared
      // figures.
      if (figures && isLatest()) performance.value = figures
      return dashboard
    } catch (cause) {
      log.error('Error fetching performance dashboard:', cause)
      return null
    }
  }

  async function fetchPipelineHealth() {
    const isLatest = healthChecks.begin()
    try {
      const health = readPipelineHealth(await signalsService.getSignalPipelineHealth())
      if (isLatest()) pipelineHealth.value = health
    } catch (cause) {
      // A 404 counts as an answer and shows the pipeline as unavailable. After any other failure,
      // say a 503, the former health stays.
      if (cause instanceof RequestError && cause.status === 404) {
        if (isLatest()) pipelineHealth.value = unknownHealth('unavailable')
      } else {
        log.warning('Pipeline health fetch failed:', failureText(cause, 'no answer'))
      }
    }
    return pipelineHealth.value
  }

  /** What a set of signals tells about itself. How they did only the gateway knows. */
  function describeSet(set: DisplaySignal[], averageConfidence: number, family: string): void {
    // It takes a new object: a shallowRef reacts to assignment, not to a change inside its value.
    performance.value = {
      ...performance.value,
      totalSignals: set.length,
      averageConfidence,
      topStrategy: set[0]?.strategy_id || family || 'ai_runtime',
    }
  }

  function clear(): void {
    performance.value = noPerformance()
    pipelineHealth.value = unknownHealth()
  }

  return {
    performance,
    pipelineHealth,
    fetchPerformanceDashboard,
    fetchPipelineHealth,
    describeSet,
    clear,
  }
}
