import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { dashboardService } from '@/core/services/api/dashboard'
import { bindToSession, rememberSession } from '@/core/session'
import type { HealthReply } from '@/core/types/health'
import { createLogger } from '@/core/utils/logger'
import { DEFAULT_INSTRUMENT, type InstrumentCode } from '@/core/utils/pairs'
import { Poller } from '@/core/utils/poller'
import { ReplyOrder } from '@/core/utils/replyOrder'
import { failureText } from '@/core/utils/requestError'
import { isRecord } from '@/core/utils/storage'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useEconomicEventsStore } from '@/features/market-data/stores/economicEventsStore'
import {
  areAllCardsHealthy,
  buildEventsCard,
  getStatusColor,
  getStatusIcon,
  type DashboardSummary,
} from '../utils/dashboardSummary'
import { createSummaryFigures } from './summaryFigures'

const DASHBOARD_REFRESH_MS = 30_000

const log = createLogger('DashboardStore')

/** The gateway's summary of one instrument and its health, refreshed while somebody asks for it. */
export const useDashboardStore = defineStore('dashboard', () => {
  const auth = useAuthStore()
  const calendar = useEconomicEventsStore()

  const summary = shallowRef<DashboardSummary | null>(null)
  const health = shallowRef<HealthReply | null>(null)
  /** The instrument that every request for the summary asks for. */
  const activeSymbol = shallowRef<InstrumentCode>(DEFAULT_INSTRUMENT)
  const isRefreshing = shallowRef(false)
  const lastUpdate = shallowRef<string | null>(null)
  /** Of whichever request failed last. */
  const error = shallowRef<string | null>(null)
  const hasInitialized = shallowRef(false)
  const summaryRequests = shallowRef(0)

  const summaryReplies = new ReplyOrder()
  const healthReplies = new ReplyOrder()
  let initialization: Promise<void> | undefined

  const autoRefresh = new Poller({
    name: 'Dashboard',
    intervalMs: DASHBOARD_REFRESH_MS,
    pollsAtOnce: false,
    // Not awaited: one request that hangs must not keep the dashboard from the next.
    poll: () => Promise.resolve(void refreshDashboard()),
  })

  /** Never fails: the last summary stays, beside the text of the error. */
  async function fetchDashboardSummary(symbol?: InstrumentCode): Promise<void> {
    if (!auth.isAuthenticated) {
      error.value = 'Authentication required'
      return
    }
    if (symbol) activeSymbol.value = symbol
    const asked = activeSymbol.value
    const isCurrent = summaryReplies.begin()
    summaryRequests.value++
    error.value = null
    try {
      const reply = await dashboardService.getDashboardSummary(asked)
      if (asked !== activeSymbol.value || !isCurrent()) return
      summary.value = reply as DashboardSummary
      lastUpdate.value = new Date().toISOString()
      error.value = null
    } catch (cause) {
      if (asked !== activeSymbol.value || !isCurrent()) return
      log.warning(`Failed to fetch the summary of ${asked}:`, cause)
      error.value = failureText(cause, 'Failed to fetch dashboard data')
    } finally {
      summaryRequests.value--
    }
  }

  /** Never fails, like the summary. */
  async function fetchDashboardHealth(): Promise<void> {
    const isCurrent = healthReplies.begin()
    error.value = null
    try {
      const reply = await dashboardService.getDashboardHealth()
      if (isCurrent()) health.value = reply
    } catch (cause) {
      if (!isCurrent()) return
      log.warning('Failed to fetch the health:', cause)
      error.value = failureText(cause, 'Failed to fetch health data')
    }
  }

  /** Shows the user's own calendar on the events card until the next summary arrives. */
  async function fetchEconomicEvents(): Promise<void> {
    const isSameSession = rememberSession()
    await calendar.fetchEvents()
    if (!summary.value || !isSameSession()) return
    summary.value = { ...summary.value, economic_events: buildEventsCard(calendar) }
  }

  async function refreshDashboard(symbol?: InstrumentCode): Promise<void> {
    isRefreshing.value = true
    await Promise.all([fetchDashboardSummary(symbol), fetchDashboardHealth()])
    isRefreshing.value = false
  }

  /** The first load, once for all who ask; the background refresh takes over from there. */
  function initializeDashboard(symbol?: InstrumentCode): Promise<void> {
    if (hasInitialized.value) return Promise.resolve()
    if (initialization) return initialization
    const firstLoad = Promise.all([
      fetchDashboardSummary(symbol),
      fetchDashboardHealth(),
      fetchEconomicEvents(),
    ]).then(() => {
      // Another user may have signed in by now.
      if (initialization !== firstLoad) return
      hasInitialized.value = true
      initialization = undefined
    })
    initialization = firstLoad
    return firstLoad
  }

  async function acquireAutoRefresh(intervalMs = DASHBOARD_REFRESH_MS): Promise<void> {
    autoRefresh.acquire(intervalMs)
    await initializeDashboard()
  }

  /** Refreshes without a claim, until the next release. */
  function startAutoRefresh(intervalMs = DASHBOARD_REFRESH_MS): void {
    autoRefresh.stop()
    autoRefresh.acquire()
    autoRefresh.setInterval(intervalMs)
  }

  function clearDashboard(): void {
    autoRefresh.stop()
    summaryReplies.cancel()
    healthReplies.cancel()
    initialization = undefined
    hasInitialized.value = false
    summary.value = null
    health.value = null
    lastUpdate.value = null
    error.value = null
  }

  bindToSession('dashboard', {
    stop() {
      autoRefresh.stop()
      initialization = undefined
    },
    clear() {
      clearDashboard()
      activeSymbol.value = DEFAULT_INSTRUMENT
    },
  })

  const serviceHealthStatus = computed(() => {
    const services = health.value?.services
    return isRecord(services) ? services : {}
  })

  return {
    summary,
    health,
    activeSymbol,
    isLoading: computed(() => summaryRequests.value > 0),
    isRefreshing,
    lastUpdate,
    error,
    hasInitialized,
    ...createSummaryFigures(summary),
    isDashboardHealthy: computed(() => areAllCardsHealthy(summary.value)),
    serviceHealthStatus,
    totalServicesCount: computed(() => Object.keys(serviceHealthStatus.value).length),
    healthyServicesCount: computed(
      () =>
        Object.values(serviceHealthStatus.value).filter(
          (service) => isRecord(service) && service.status === 'healthy',
        ).length,
    ),
    fetchDashboardSummary,
    fetchEconomicEvents,
    fetchDashboardHealth,
    refreshDashboard,
    initializeDashboard,
    startAutoRefresh,
    stopAutoRefresh: () => autoRefresh.stop(),
    acquireAutoRefresh,
    releaseAutoRefresh: () => autoRefresh.release(),
    clearDashboard,
    getStatusColor,
    getStatusIcon,
  }
})
