/*
 * Joins the registry, the feeds, the figures, the monitor and the background refresh into one
 * store and gives them shared filters, selection and error. Signals flow from the feeds through
 * the filters and the selected strategies to what is shown, and the average confidence is taken
 * from that result. The parts refer to each other through callbacks, since some are created before
 * those they need. When a session ends, everything is stopped and emptied here.
 */
import { defineStore } from 'pinia'
import { computed, reactive, shallowRef } from 'vue'
import { bindToSession } from '@/core/session'
import { isAiRuntimeStrategyId } from '../utils/aiRuntimeFamilies'
import { matchingAiStrategyIds } from '../utils/aiRuntimeStrategyOptions'
import { mapConfidenceToStrength } from '../utils/displaySignal'
import {
  averageConfidenceOf,
  filterSignals,
  isAiSignal,
  noSignalFilters,
} from '../utils/filterSignals'
import { isActiveStrategy } from '../utils/registryStrategy'
import { createPipelineFigures } from './pipelineFigures'
import { createSignalFeeds } from './signalFeeds'
import { createSignalingMonitor } from './signalingMonitor'
import { createSignalRefresh } from './signalRefresh'
import { createStrategyRegistry } from './strategyRegistry'

/**
 * "ALL" means no narrowing: the executable query then goes out without a symbol.
 */
const availableSymbols = [
  'ALL',
  'EUR_USD',
  'GBP_USD',
  'USD_JPY',
  'AUD_USD',
  'USD_CAD',
  'EUR_JPY',
  'AUD_CAD',
  'AUD_JPY',
  'AUD_NZD',
  'EUR_AUD',
  'EUR_GBP',
  'EUR_NZD',
  'GBP_JPY',
  'NZD_USD',
  'USD_CHF',
]

/**
 * No feed request carries the family. It takes effect here, through the models it selects.
 */
const availableAiFamilies = [
  { id: 'ALL', label: 'All families' },
  { id: 'reversion', label: 'Reversion' },
  { id: 'momentum', label: 'Momentum' },
]

/** Every trade signal of the application: where they come from, which ones show, how fresh they are. */
export const useSignalsStore = defineStore('signals', () => {
  const filters = reactive(noSignalFilters())
  /** Ids of the registry, of models and of the user; none narrows nothing. */
  const selectedStrategies = shallowRef<string[]>([])
  // One error for the registry, the feeds and the monitor. While it is set, answers of the daily
  // and live feeds do not move lastUpdated.
  const error = shallowRef<string | null>(null)

  const figures = createPipelineFigures()
  const registry = createStrategyRegistry(error)
  const feeds = createSignalFeeds({
    filters,
    selectedStrategies,
    error,
    // averageConfidence is declared further down, which works because this runs only when a set
    // arrives. By then the feeds have merged the new set into their signals, so the average
    // already includes it, narrowed by the current filters.
    onExecutableSet: (set) => figures.describeSet(set, averageConfidence.value, filters.family),
  })
  const monitor = createSignalingMonitor({
    filters,
    selectedStrategies,
    registry: registry.availableISSStrategies,
    error,
    // refresh does not exist yet at this point; the arrow function puts off the access until a
    // monitor is restored. After a completed start there is nothing to wait for.
    whenStarted: () => (refresh.isInitialized.value ? undefined : refresh.initialize()),
    fetchSignals: () => feeds.fetchSignalsForDisplay(),
    followChips: syncSelectedStrategiesFromFilters,
    // The count belongs to the monitor's run, so it goes back to 0 when that ends.
    onStop: () => (feeds.backendRealtimeCount.value = 0),
  })
  const refresh = createSignalRefresh({
    feeds,
    registry,
    figures,
    isMonitorActive: monitor.isSignalingMonitorActive,
  })

  const filteredSignals = computed(() =>
    filterSignals(feeds.signals.value, filters, selectedStrategies.value),
  )
  const aiRuntimeSignals = computed(() => filteredSignals.value.filter(isAiSignal))
  const averageConfidence = computed(() => averageConfidenceOf(filteredSignals.value))

  function toggleStrategySelection(strategyId: string): void {
    const ids = selectedStrategies.value
    const place = ids.indexOf(strategyId)
    // The ref is shallow, so the list is replaced rather than changed in place. Toggling "b" turns
    // [a, b] into [a], and toggling it again gives [a, b].
    selectedStrategies.value =
      place < 0 ? [...ids, strategyId] : ids.filter((_, index) => index !== place)
  }

  function selectAllStrategies(): void {
    // Replaces the whole selection, so models and the user's own ids drop out along with paused
    // strategies.
    selectedStrategies.value = registry.availableISSStrategies.value
      .filter(isActiveStrategy)
      .map(({ strategy_id: id }) => id)
  }

  /** The chips decide about the models; what else is selected stays. */
  function syncSelectedStrategiesFromFilters(): void {
    const others = selectedStrategies.value.filter((id) => !isAiRuntimeStrategyId(id))
    // The former models are removed before the matching ones are added, so repeated calls neither
    // pile up models nor duplicate them.
    selectedStrategies.value = [...others, ...matchingAiStrategyIds(filters)]
  }

  /** For every chip and list that narrows: the choice of models has to follow it. */
  function narrowSignals(filter: 'family' | 'timeframe' | 'symbol', value: string): Promise<void> {
    // An empty value stands for "ALL". The filter has to be set before the models are matched
    // against it. If a request is already running, the fetch returns at once, and the running one
    // asks again when pair or timeframe have changed.
    filters[filter] = value || 'ALL'
    syncSelectedStrategiesFromFilters()
    return feeds.fetchSignalsForDisplay()
  }

  bindToSession('signals', {
    stop() {
      refresh.stop()
      // Ends the timer but keeps the saved entry, so the monitor can go on when the same user
      // comes back.
      monitor.stop()
      feeds.stop()
      registry.stop()
    },
    clear() {
      // Filled in place, because the feeds and the monitor hold this very object; a new one would
      // cut them off.
      Object.assign(filters, noSignalFilters())
      selectedStrategies.value = []
      error.value = null
      refresh.clear()
      feeds.clear()
      figures.clear()
    },
  })

  return {
    filters,
    selectedStrategies,
    error,
    availableSymbols,
    availableAiFamilies,

    signals: feeds.signals,
    filteredSignals,
    aiRuntimeSignals,
    averageConfidence,
    isLoading: feeds.isLoading,
    lastUpdated: feeds.lastUpdated,
    dailySignalsCache: feeds.dailySignalsCache,
    currentDay: feeds.currentDay,
    liveSignals: feeds.liveSignals,
    liveSignalsLastUpdated: feeds.liveSignalsLastUpdated,
    backendRealtimeCount: feeds.backendRealtimeCount,
    fetchSignalsForDisplay: feeds.fetchSignalsForDisplay,
    fetchDailySignals: feeds.fetchDailySignals,
    fetchLiveSignals: feeds.fetchLiveSignals,
    combineDailyAndLiveSignals: feeds.combineDailyAndLiveSignals,
    checkDayRollover: feeds.checkDayRollover,
    formatSignalForDisplay: feeds.formatSignalForDisplay,
    mapConfidenceToStrength,

    availableISSStrategies: registry.availableISSStrategies,
    isISSStrategiesLoading: registry.isISSStrategiesLoading,
    isISSHealthy: registry.isISSHealthy,
    isRegistryKnown: registry.isRegistryKnown,
    fetchISSStrategies: registry.fetchISSStrategies,
    checkISSHealth: registry.checkISSHealth,
    toggleStrategySelection,
    selectAllStrategies,
    deselectAllStrategies: () => (selectedStrategies.value = []),
    syncSelectedStrategiesFromFilters,
    narrowSignals,

    performance: figures.performance,
    pipelineHealth: figures.pipelineHealth,
    fetchPerformanceDashboard: figures.fetchPerformanceDashboard,
    fetchPipelineHealth: figures.fetchPipelineHealth,

    isInitialized: refresh.isInitialized,
    initialize: refresh.initialize,
    acquireSignalsPolling: refresh.acquireSignalsPolling,
    releaseSignalsPolling: refresh.releaseSignalsPolling,
    setupDayRolloverChecker: refresh.setupDayRolloverChecker,
    stopDayRolloverChecker: refresh.stopDayRolloverChecker,

    isSignalingMonitorActive: monitor.isSignalingMonitorActive,
    startSignalingMonitor: monitor.startSignalingMonitor,
    stopSignalingMonitor: monitor.stopSignalingMonitor,
    restoreSignalingMonitorIfPersisted: monitor.restoreSignalingMonitorIfPersisted,
    getSignalingMonitorPersistKey: monitor.getSignalingMonitorPersistKey,
  }
})
