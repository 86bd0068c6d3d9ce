/*
 * Reads the gateway's summary of the active instrument and its health, and turns both into the
 * state that the dashboard shows. The first load fetches summary, health and calendar together,
 * once for all callers; after that a poller repeats summary and health while it is claimed.
 * Failures end up in one error text instead of rejecting. The calendar's events are laid over the
 * summary that was current when they came, not written into it. The session binding stops the
 * polling and clears what belongs to one user.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { dashboardService } from '@/core/services/api/dashboard'
import { bindToSession, rememberSession } from '@/core/session'
import type { HealthReply } from '@/core/types/health'
import { DEFAULT_INSTRUMENT, type InstrumentCode } from '@/core/utils/pairs'
import { Poller } from '@/core/utils/poller'
import { createReading } from '@/core/utils/reading'
import { isRecord } from '@/core/utils/records'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useEconomicEventsStore } from '@/features/market-data/stores/economicEventsStore'
import {
  areAllCardsHealthy,
  buildEventsCard,
  getStatusColor,
  getStatusIcon,
  type DashboardSummary as Summary,
} from '../utils/dashboardSummary'
import { createSummaryFigures } from './summaryFigures'

const DASHBOARD_REFRESH_MS = 30_000

/** The gateway's summary of one instrument and its health, refreshed while somebody asks for it. */
export const useDashboardStore = defineStore('dashboard', () => {
  const auth = useAuthStore()
  const calendar = useEconomicEventsStore()

  /** The instrument that the summary is about; one of another instrument counts as none. */
  const activeSymbol = shallowRef<InstrumentCode>(DEFAULT_INSTRUMENT)
  // Covers summary and health together, while isLoading follows the summary alone.
  const isRefreshing = shallowRef(false)
  const hasInitialized = shallowRef(false)
  const refusal = shallowRef<string | null>(null)
  const summaryReading = createReading({
    read: async () => (await dashboardService.getDashboardSummary(activeSymbol.value)) as Summary,
    subject: () => activeSymbol.value,
    fallback: 'Failed to fetch dashboard data',
  })
  const healthReading = createReading({
    read: () => dashboardService.getDashboardHealth(),
    fallback: 'Failed to fetch health data',
  })
  /** The user's own calendar, in the place of the card that one summary came with. */
  const ownEvents = shallowRef<{ within: Summary; card: Summary['economic_events'] } | null>(null)
  // The first load while it is pending, undefined before and after. It also serves as a token: a
  // load that no longer finds itself here must not mark the store as initialized.
  let initialization: Promise<void> | undefined

  const summary = computed<Summary | null>(() => {
    const { value } = summaryReading.data
    if (!value) return null
    // Matched by identity: once another reply takes the place of this one, the calendar's card
    // falls away by itself, even if the figures are equal.
    return ownEvents.value?.within === value
      ? { ...value, economic_events: ownEvents.value.card }
      : value
  })
  const health = computed<HealthReply | null>(() => healthReading.data.value ?? null)
  // A refusal hides the errors of both readings, and a summary's error hides that of the health.
  const error = computed(
    () => refusal.value ?? summaryReading.error.value ?? healthReading.error.value,
  )
  const lastUpdate = computed(() => {
    const { value } = summaryReading.readAt
    return value === null ? null : new Date(value).toISOString()
  })

  const autoRefresh = new Poller({
    name: 'Dashboard',
    intervalMs: DASHBOARD_REFRESH_MS,
    pollsAtOnce: false,
    poll: () => refreshDashboard(),
  })

  /** Never fails: the last summary stays, beside the text of the error. */
  async function fetchDashboardSummary(symbol?: InstrumentCode): Promise<void> {
    // Set anew on each call, so a refusal disappears with the first call after signing in. A
    // refused call leaves the active instrument as it was.
    refusal.value = auth.isAuthenticated ? null : 'Authentication required'
    if (refusal.value) return
    // Must come before the refresh, since the reading takes its instrument from activeSymbol.
    if (symbol) activeSymbol.value = symbol
    await summaryReading.refresh()
  }

  /** Never fails, like the summary. */
  async function fetchDashboardHealth(): Promise<void> {
    await healthReading.refresh()
  }

  /** Shows the user's own calendar on the events card until the next summary arrives. */
  async function fetchEconomicEvents(): Promise<void> {
    const isSameSession = rememberSession()
    await calendar.fetchEvents()
    // Read after the wait, because a newer summary may have arrived meanwhile. Without a summary
    // there is nothing to lay the card over.
    const within = summaryReading.data.value
    const isKnown = calendar.error === null && calendar.events.length > 0
    if (within && isKnown && isSameSession()) {
      ownEvents.value = { within, card: buildEventsCard(calendar) }
    }
  }

  async function refreshDashboard(symbol?: InstrumentCode): Promise<void> {
    isRefreshing.value = true
    // Neither fetch may reject, or isRefreshing would stay true.
    await Promise.all([fetchDashboardSummary(symbol), fetchDashboardHealth()])
    isRefreshing.value = false
  }

  /** The first load, once for all who ask; the background refresh takes over from there. */
  function initializeDashboard(symbol?: InstrumentCode): Promise<void> {
    // A later caller's symbol has no effect, whether the load is done or still pending.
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
    // Promise callbacks run only after this synchronous code, so the check above finds the load
    // stored.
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
    summaryReading.reset()
    healthReading.reset()
    initialization = undefined
    hasInitialized.value = false
    refusal.value = null
  }

  bindToSession('dashboard', {
    stop() {
      autoRefresh.stop()
      initialization = undefined
    },
    // clearDashboard keeps the chosen instrument; another user starts from the default.
    clear() {
      clearDashboard()
      activeSymbol.value = DEFAULT_INSTRUMENT
    },
  })

  const serviceHealthStatus = computed(() => {
    // Anything but a record of services counts as none, which makes both counts 0.
    const services = health.value?.services
    return isRecord(services) ? services : {}
  })

  return {
    summary,
    health,
    activeSymbol,
    isLoading: summaryReading.isLoading,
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
