/*
 * Keeps the health of three channels for display: backend and market data are asked over HTTP,
 * while the tick stream's state is handed in through setWebSocketStatus. Both requests run through
 * check, which writes the outcome into the channel's ref if it is still current and then
 * recomputes the overall status. Polling and the browser's network events start the same checks as
 * direct callers do. The refs are shallow, so an update has to replace a channel's whole object;
 * changing a field in place would not reach the screen.
 */
import { useEventListener } from '@vueuse/core'
import { defineStore } from 'pinia'
import { computed, shallowRef, type ShallowRef } from 'vue'
import { dashboardService } from '@/core/services/api/dashboard'
import { marketService } from '@/core/services/api/market'
import { systemService } from '@/core/services/api/system'
import type { HealthReply } from '@/core/types/health'
import { appLogger } from '@/core/utils/logger'
import { Poller } from '@/core/utils/poller'
import { isRecord } from '@/core/utils/records'
import { ReplyOrder } from '@/core/utils/replyOrder'
import { failureDetail } from '@/core/utils/requestError'

export interface ServiceHealth {
  healthy: boolean
  /** What the last successful check told. */
  details: Record<string, unknown>
  /**
   * Null after a success; after a failed request the detail found in the failure, or else the
   * channel's fixed text.
   */
  error: string | null
  /** Milliseconds that the last check took. */
  responseTime: number | null
  /** When the last check started. */
  lastChecked: Date | null
}

export type OverallStatus = 'operational' | 'degraded' | 'outage'

const MONITORING_INTERVAL_MS = 30_000

/**
 * The satisfies clause makes the compiler demand a view for each status, so a new status can't be
 * forgotten here.
 */
const statusViews = {
  operational: { className: 'status-healthy', text: 'All systems operational' },
  degraded: { className: 'status-warning', text: 'Some systems degraded' },
  outage: { className: 'status-critical', text: 'System outage detected' },
} satisfies Record<OverallStatus, object>

export const createInitialHealthStatus = (): ServiceHealth => ({
  healthy: false,
  details: {},
  error: null,
  responseTime: null,
  lastChecked: null,
})

/**
 * Each channel has its own ReplyOrder, because backend and market data are checked side by side
 * and only replies of the same channel compete.
 */
const createChannel = () => ({
  health: shallowRef(createInitialHealthStatus()),
  replies: new ReplyOrder(),
})

/**
 * A reply without a status counts as unhealthy.
 */
const isHealthy = ({ status }: HealthReply) => status === 'healthy' || status === 'success'
/** A channel that nobody has heard of yet has not failed. */
const hasFailed = ({ value }: ShallowRef<ServiceHealth>) =>
  !value.healthy && (value.error !== null || value.responseTime !== null)
/**
 * A channel that was never checked reads as disconnected too, though isTroubled leaves it out.
 */
const connectionText = ({ value }: ShallowRef<ServiceHealth>) =>
  value.healthy ? 'Connected' : 'Disconnected'

/** How the gateway, the market data and the tick stream are doing. */
export const useHealthStore = defineStore('health', () => {
  const backendChannel = createChannel()
  const marketDataChannel = createChannel()
  const backend = backendChannel.health
  const marketData = marketDataChannel.health
  const webSocket = shallowRef(createInitialHealthStatus())
  // Set by hand: computed from three unchecked channels it would be an outage, which would raise
  // an alarm before the first reply.
  const overallStatus = shallowRef<OverallStatus>('degraded')
  const lastUpdated = shallowRef<Date | null>(null)
  const showTooltip = shallowRef(false)

  const monitoring = new Poller({
    name: 'Health monitoring',
    intervalMs: MONITORING_INTERVAL_MS,
    // Not waited for: a check that hangs must not keep the next one from seeing a recovery.
    poll() {
      void checkAllHealth()
      return Promise.resolve()
    },
  })

  // The browser notices at once when the network goes or comes back.
  useEventListener(window, ['offline', 'online'], () => {
    // While nobody monitors, a change of the network causes no requests.
    if (monitoring.isActive) void checkAllHealth()
  })

  async function checkBackendHealth(): Promise<void> {
    await check(backendChannel, 'Backend', 'Backend is unreachable.', async () => {
      const reply = await systemService.getHealthCheck()
      return { healthy: isHealthy(reply), details: reply.details }
    })
  }

  async function checkMarketDataHealth(): Promise<void> {
    await check(
      marketDataChannel,
      'Market data',
      'Market data provider is unreachable.',
      async () => {
        // Any failure of the market endpoint leads to the dashboard's. If that one fails as well,
        // its error leaves this function and becomes the channel's error in check.
        try {
          const reply = await marketService.getMarketHealth()
          return { healthy: isHealthy(reply), details: reply.services ?? reply.details ?? reply }
        } catch (cause) {
          appLogger.warning('Market health endpoint not available, using dashboard health:', cause)
          const reply = await dashboardService.getDashboardHealth()
          return { healthy: isHealthy(reply), details: reply.services ?? reply.details }
        }
      },
    )
  }

  async function check(
    { health, replies }: ReturnType<typeof createChannel>,
    name: string,
    unreachable: string,
    ask: () => Promise<{ healthy: boolean; details: unknown }>,
  ): Promise<void> {
    const isCurrent = replies.begin()
    const started = new Date()
    // Written before the request, so the start of a check shows while its answer is pending.
    health.value = { ...health.value, lastChecked: started }
    let result: Partial<ServiceHealth>
    try {
      const { healthy, details } = await ask()
      result = { healthy, details: isRecord(details) ? details : {}, error: null }
    } catch (cause) {
      const error = failureDetail(cause) ?? unreachable
      appLogger.error(`${name} health check failed:`, error)
      // Leaves out details on purpose: the merge below then keeps those of the last success. A
      // success sets error to null and so clears an old failure.
      result = { healthy: false, error }
    }
    // A check that started at 0 s and fails at 35 s must not overwrite the success of the one
    // started at 30 s.
    if (!isCurrent()) return
    const responseTime = Date.now() - started.getTime()
    // Spreads the value as it is after the wait, so a lastChecked that a newer check has set
    // meanwhile survives.
    health.value = { ...health.value, ...result, responseTime }
    updateOverallStatus()
  }

  async function checkAllHealth(): Promise<void> {
    appLogger.info('Performing full system health check...')
    // Each check updates the overall status when its own reply comes, so the status can change
    // twice in one round. A failed request ends as an error text in its channel and doesn't cut
    // the other one short.
    await Promise.all([checkBackendHealth(), checkMarketDataHealth()])
  }

  /** Told by whoever holds the tick stream. */
  function setWebSocketStatus(isConnected: boolean, error: string | null = null): void {
    // Without an error text a disconnect also clears the previous one. This channel has no
    // response time, so isTroubled then doesn't count it.
    webSocket.value = { ...webSocket.value, healthy: isConnected, error, lastChecked: new Date() }
    updateOverallStatus()
  }

  // Three healthy channels make it operational, one or two degraded, none an outage.
  function updateOverallStatus(): void {
    const channels = [backend, marketData, webSocket].map(({ value }) => value.healthy)
    if (channels.every(Boolean)) overallStatus.value = 'operational'
    else overallStatus.value = channels.some(Boolean) ? 'degraded' : 'outage'
    lastUpdated.value = new Date()
  }

  const acquireMonitoring = (intervalMs?: number) => monitoring.acquire(intervalMs)
  const releaseMonitoring = () => monitoring.release()

  function startMonitoring(intervalMs?: number): () => void {
    acquireMonitoring(intervalMs)
    // The same function for every caller, and also the store's stopMonitoring: use one of them per
    // start, not both.
    return releaseMonitoring
  }

  // Sets the given value instead of flipping it, so a repeated true keeps the tooltip open.
  function toggleTooltip(show: boolean): void {
    showTooltip.value = show
  }

  return {
    backend,
    marketData,
    webSocket,
    overallStatus,
    lastUpdated,
    showTooltip,
    isFullyOperational: computed(() => overallStatus.value === 'operational'),
    getBackendStatus: computed(() => backend.value),
    getMarketDataStatus: computed(() => marketData.value),
    getWebSocketStatus: computed(() => webSocket.value),
    statusClass: computed(() => statusViews[overallStatus.value].className),
    healthStatus: computed(() => statusViews[overallStatus.value].text),
    backendStatus: computed(() => connectionText(backend)),
    marketDataStatus: computed(() => connectionText(marketData)),
    // Charts live on the ticks.
    chartStatus: computed(() => connectionText(webSocket)),
    isTroubled: computed(() => [backend, marketData, webSocket].some(hasFailed)),
    checkBackendHealth,
    checkMarketDataHealth,
    checkAllHealth,
    setWebSocketStatus,
    updateOverallStatus,
    acquireMonitoring,
    releaseMonitoring,
    startMonitoring,
    stopMonitoring: releaseMonitoring,
    toggleTooltip,
  }
})
