import { useEventListener } from '@vueuse/core'
import { computed, shallowRef, watch, type Ref } from 'vue'
import { rememberSession } from '@/core/session'
import { isRecord } from '@/core/utils/records'
import { savedStorage } from '@/core/utils/storage'
import { useAccountManagementStore } from '@/features/accounts/stores/accountManagementStore'
import { useAuthStore } from '@/features/auth/stores/authStore'
import type { SignalFilters } from '../utils/filterSignals'
import type { RegistryStrategy } from '../utils/registryStrategy'

const SIGNALING_MONITOR_INTERVAL_MS = 30_000

interface SignalingMonitorState {
  active: boolean
  strategyIds: string[]
  family: string
  /** Those of the ids that the registry offered then; it may have dropped them since. */
  registryIds?: string[]
}

interface MonitorContext {
  filters: SignalFilters
  selectedStrategies: Ref<string[]>
  registry: Ref<RegistryStrategy[]>
  error: Ref<string | null>
  /** Resolves once the registry's strategies have been asked for; nothing when they are there. */
  whenStarted: () => Promise<void> | undefined
  fetchSignals: () => Promise<void>
  /** Selects the models that the chosen pair and timeframe stand for. */
  followChips: () => void
  onStop: () => void
}

const isTextList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((entry) => typeof entry === 'string')

const isSavedState = (value: unknown): value is Partial<SignalingMonitorState> =>
  isRecord(value) && value.active === true

/**
 * Asks for executable signals every 30 s until the user stops it. It is remembered for each user
 * and account, so that it goes on after a reload.
 */
export function createSignalingMonitor(context: MonitorContext) {
  const { filters, selectedStrategies, registry, error } = context
  const auth = useAuthStore()
  const accounts = useAccountManagementStore()
  const isSignalingMonitorActive = shallowRef(false)
  let timer: ReturnType<typeof setInterval> | undefined
  /** From the first screen that shows signals on; until then a saved monitor rests. */
  let isFollowed = false
  /** Started before it was clear which account the user works with; it is meant for that one. */
  let awaitsAccount = false

  const persistKey = computed(
    () =>
      `signalingMonitorPersist_${auth.user?.id || 'anonymous'}_${accounts.selectedAccount || 'default'}`,
  )

  const registryIds = () => new Set(registry.value.map(({ strategy_id: id }) => id))

  function startSignalingMonitor(): void {
    if (timer) return
    isFollowed = true
    awaitsAccount = !accounts.isAccountKnown
    error.value = null
    save()
    run()
  }

  function save(): void {
    const known = registryIds()
    const strategyIds = [...selectedStrategies.value]
    savedStorage.write(persistKey.value, {
      active: true,
      strategyIds,
      family: filters.family,
      registryIds: strategyIds.filter((id) => known.has(id)),
    } satisfies SignalingMonitorState)
  }

  function run(): void {
    isSignalingMonitorActive.value = true
    timer = setInterval(() => void context.fetchSignals(), SIGNALING_MONITOR_INTERVAL_MS)
    void context.fetchSignals()
  }

  /** Ends the timer; what is saved stays. */
  function halt(): void {
    clearInterval(timer)
    timer = undefined
    isSignalingMonitorActive.value = false
    context.onStop()
  }

  function stopSignalingMonitor(): void {
    halt()
    savedStorage.remove(persistKey.value)
  }

  async function restoreSignalingMonitorIfPersisted(): Promise<void> {
    isFollowed = true
    if (timer || !savedStorage.read(persistKey.value, isSavedState)) return
    const isSameSession = rememberSession()
    const starting = context.whenStarted()
    if (starting) await starting
    const state = savedStorage.read(persistKey.value, isSavedState)
    if (timer || !state || !isSameSession()) return
    if (typeof state.family === 'string' && state.family) filters.family = state.family
    if (isTextList(state.strategyIds)) {
      const known = registryIds()
      const isGone = (id: string) =>
        known.size > 0 && state.registryIds?.includes(id) && !known.has(id)
      const remaining = state.strategyIds.filter((id) => !isGone(id))
      if (remaining.length > 0) selectedStrategies.value = remaining
      // By now the user may look at another pair, for which these models have nothing to say.
      if (filters.symbol !== 'ALL' || filters.timeframe !== 'ALL') context.followChips()
    }
    run()
  }

  watch([persistKey, () => accounts.isAccountKnown], ([key], [formerKey]) => {
    const isMeantForThis = awaitsAccount
    awaitsAccount = false
    if (key === formerKey) return
    if (timer && isMeantForThis) {
      savedStorage.remove(formerKey)
      save()
      return
    }
    if (timer) halt()
    if (isFollowed && auth.user) void restoreSignalingMonitorIfPersisted()
  })

  // Stopped in another tab.
  useEventListener(window, 'storage', ({ key, newValue }) => {
    if (timer && key === persistKey.value && newValue === null) halt()
  })

  return {
    isSignalingMonitorActive,
    startSignalingMonitor,
    stopSignalingMonitor,
    restoreSignalingMonitorIfPersisted,
    getSignalingMonitorPersistKey: () => persistKey.value,
    /** For the end of a session. */
    stop() {
      if (timer) halt()
      isFollowed = awaitsAccount = false
    },
  }
}
