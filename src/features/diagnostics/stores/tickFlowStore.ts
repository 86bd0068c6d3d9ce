/*
 * Judges whether ticks reach the charts, either from the counts that the stream monitor has
 * gathered or by a manual check of the stream. Both ways run through one wrapper, which holds the
 * busy flag, stores the resulting status and turns a failure into 'Error' rather than a rejection.
 * A poller repeats the first way while monitoring is on; the manual way runs on request and
 * returns at once if the busy flag is set.
 */
import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { streamingHealthCheck } from '@/core/services/streamingHealthCheck'
import { createLogger } from '@/core/utils/logger'
import { Poller } from '@/core/utils/poller'
import type { ChartStreamConnection } from '../services/chartStreamMonitor'

export type TickFlowStatus = 'Unknown' | 'Healthy' | 'Degraded' | 'Offline' | 'Error'

const TICK_FLOW_MONITOR_MS = 30_000
const MANUAL_CHECK_MS = 30_000
const TICKS_REQUIRED = 5

const log = createLogger('tickFlowStore')

/** Whether prices flow to the charts. */
export const useTickFlowStore = defineStore('tickFlow', () => {
  const activeConnections = shallowRef(0)
  const totalTicks = shallowRef(0)
  const tickRate = shallowRef('0 ticks/min')
  const connections = shallowRef<ChartStreamConnection[]>([])
  const tickFlowStatus = shallowRef<TickFlowStatus>('Unknown')
  const lastTickFlowCheck = shallowRef<Date | null>(null)
  const isCheckingTickFlow = shallowRef(false)
  let refreshing: Promise<void> | undefined

  const monitoring = new Poller({
    name: 'Tick flow',
    intervalMs: TICK_FLOW_MONITOR_MS,
    poll: () => refreshFromMonitor(),
  })

  function refreshFromMonitor(): Promise<void> {
    // Calls that overlap share one promise; it is cleared at the end so that the next call reads
    // fresh numbers.
    refreshing ??= check('Error refreshing tick flow metrics', async () => {
      const { chartStreamMonitor } = await import('../services/chartStreamMonitor')
      const metrics = chartStreamMonitor.getMetrics()
      activeConnections.value = metrics.activeConnections
      totalTicks.value = metrics.totalTicksReceived
      // Only the text is rounded: 1 tick in 3 minutes shows as '0 ticks/min' and still counts as
      // healthy below.
      tickRate.value = `${Math.round(metrics.avgTicksPerMinute)} ticks/min`
      connections.value = [...chartStreamMonitor.getAllConnections().values()]
      if (metrics.activeConnections === 0) return 'Unknown'
      if (metrics.avgTicksPerMinute > 0) return 'Healthy'
      // Here no active connection has had a tick; a total above 0 then stems from closed or
      // replaced ones.
      return metrics.totalTicksReceived > 0 ? 'Degraded' : 'Offline'
    }).finally(() => (refreshing = undefined))
    return refreshing
  }

  /** Opens the real stream and counts what comes. */
  async function runManualStreamingCheck(): Promise<void> {
    if (isCheckingTickFlow.value) return
    await check('Manual streaming check failed', async () => {
      const { requiredTicksReceived, ticksReceived } = await streamingHealthCheck.checkStreamHealth(
        MANUAL_CHECK_MS,
        'M1',
        TICKS_REQUIRED,
      )
      // Stands in place of the monitor's total until the next refresh.
      totalTicks.value = ticksReceived
      if (requiredTicksReceived) return 'Healthy'
      return ticksReceived > 0 ? 'Degraded' : 'Offline'
    })
  }

  async function check(failure: string, run: () => Promise<TickFlowStatus>): Promise<void> {
    isCheckingTickFlow.value = true
    try {
      tickFlowStatus.value = await run()
      // Reached on success only, so after a failure the time of the last completed check stays.
      lastTickFlowCheck.value = new Date()
    } catch (cause) {
      log.warning(failure, cause)
      tickFlowStatus.value = 'Error'
    } finally {
      isCheckingTickFlow.value = false
    }
  }

  return {
    activeConnections,
    totalTicks,
    tickRate,
    connections,
    tickFlowStatus,
    lastTickFlowCheck,
    isCheckingTickFlow,
    refreshFromMonitor,
    runManualStreamingCheck,
    acquireMonitoring: (intervalMs?: number) => monitoring.acquire(intervalMs),
    releaseMonitoring: () => monitoring.release(),
  }
})
