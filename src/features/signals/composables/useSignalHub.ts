import { computed, onBeforeUnmount, onMounted, shallowRef } from 'vue'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useSignalsStore } from '../stores/signalsStore'

/** What a screen of signals shows and does, whatever it looks like. It refreshes while it is shown. */
export function useSignalHub() {
  const auth = useAuthStore()
  const store = useSignalsStore()
  const performanceTimeframe = shallowRef('24h')
  const isPolling = shallowRef(false)
  let holdsClaim = false

  /** The models' signals as long as there are any. */
  const displaySignals = computed(() =>
    store.aiRuntimeSignals.length > 0 ? store.aiRuntimeSignals : store.filteredSignals,
  )
  /** An empty list says nothing until the feed has answered. */
  const isCountKnown = computed(
    () => displaySignals.value.length > 0 || (!store.isLoading && !store.error),
  )
  const totalSignalsCount = computed(() =>
    store.isSignalingMonitorActive && store.backendRealtimeCount > 0
      ? store.backendRealtimeCount
      : displaySignals.value.length,
  )

  async function selectStrategies(ids: string[]): Promise<void> {
    store.selectedStrategies = ids
    await store.fetchSignalsForDisplay()
  }

  onMounted(async () => {
    // The page opens for visitors too, and without a token every request would be refused.
    if (!auth.isAuthenticated) return
    holdsClaim = true
    void store.acquireSignalsPolling()
    void store.restoreSignalingMonitorIfPersisted()
    isPolling.value = true
    await store.fetchSignalsForDisplay()
    await store.fetchPerformanceDashboard(performanceTimeframe.value)
    isPolling.value = false
  })
  onBeforeUnmount(() => {
    if (holdsClaim) store.releaseSignalsPolling()
  })

  return {
    store,
    displaySignals,
    isCountKnown,
    totalSignalsCount,
    performanceTimeframe,
    isPolling,
    setFamily: (family: string) => store.narrowSignals('family', family),
    setTimeframe: (timeframe: string) => store.narrowSignals('timeframe', timeframe),
    setSymbol: (symbol: string) => store.narrowSignals('symbol', symbol),
    /** Narrows what is there already; nothing is asked for. */
    setDirection: (direction: string) => (store.filters.type = direction || 'ALL'),
    selectStrategies,
  }
}
