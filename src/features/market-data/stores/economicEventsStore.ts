import { useIntervalFn } from '@vueuse/core'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { analysisService } from '@/core/services/api/analysis'
import { bindToSession, sessionUserId } from '@/core/session'
import { appLogger } from '@/core/utils/logger'
import { Poller } from '@/core/utils/poller'
import { failureText } from '@/core/utils/requestError'
import { isRecord, savedStorage } from '@/core/utils/storage'
import { isWatchTarget, readEvents, timeOf, type EconomicEvent } from '../utils/economicEvents'

interface StoredCopy {
  events: EconomicEvent[]
  lastFetchTime: number | null
  /** When the copy was saved. */
  timestamp: number
}

const CACHE_KEY = 'economicEventsCache'
const WATCHLIST_KEY = 'economicEventsWatchlist'
const FAST_POLL_MS = 90_000
const BASE_POLL_MS = 900_000
const FRESH_MS = 900_000
const DAY_MS = 86_400_000
const REQUEST = { limit: 200, days: 7 }

const isList = (value: unknown): value is unknown[] => Array.isArray(value)
const isStoredCopy = (value: unknown): value is StoredCopy =>
  isRecord(value) &&
  isList(value.events) &&
  value.events.every(isRecord) &&
  typeof value.timestamp === 'number'

/** The economic calendar, and the events whose release this device's user waits for. */
export const useEconomicEventsStore = defineStore('economicEvents', () => {
  const events = shallowRef<EconomicEvent[]>([])
  const loading = shallowRef(false)
  const error = shallowRef<string | null>(null)
  const lastFetchTime = shallowRef<number | null>(null)
  const isInitialized = shallowRef(false)
  const watchPollingActive = shallowRef(false)
  const now = shallowRef(Date.now())
  const clock = useIntervalFn(() => (now.value = Date.now()), 30_000, {
    immediate: false,
    immediateCallback: true,
  })

  const refresh = new Poller({
    name: 'Economic calendar',
    intervalMs: BASE_POLL_MS,
    poll: () => fetchEvents(true),
    pollsAtOnce: false,
  })
  const watch = new Poller({
    name: 'Watched economic events',
    intervalMs: FAST_POLL_MS,
    poll: refreshFromLiveFeed,
  })

  const isFresh = () => Date.now() - (lastFetchTime.value ?? -Infinity) < FRESH_MS
  const todayEvents = computed(() => {
    const midnight = new Date(now.value).setHours(0, 0, 0, 0)
    return events.value.filter(
      (event) => timeOf(event) >= midnight && timeOf(event) < midnight + DAY_MS,
    )
  })

  /** Shows the stored copy at once and loads the calendar when that is old. */
  async function initialize(): Promise<void> {
    if (isInitialized.value) return
    isInitialized.value = true
    loadFromCache()
    await fetchEvents()
    syncWatchPolling()
  }

  /** Never fails. After a failure the last events stay, beside the text of the error. */
  async function fetchEvents(force = false): Promise<void> {
    if (loading.value || (!force && isFresh() && events.value.length > 0)) return
    loading.value = true
    error.value = null
    try {
      const reply = await analysisService.getEconomicEvents(REQUEST)
      events.value = readEvents(reply, getWatchedIds())
      now.value = Date.now()
      if (events.value.length > 0) {
        lastFetchTime.value = Date.now()
        saveToCache()
      }
      syncWatchPolling()
    } catch (cause) {
      error.value = failureText(cause, 'Failed to fetch economic events')
      appLogger.warning('[EconomicEventsStore] Failed to fetch economic events:', cause)
      if (events.value.length === 0) loadFromCache()
    } finally {
      loading.value = false
    }
  }

  /** Has the gateway read the live calendar first, which knows figures as soon as they are out. */
  async function refreshFromLiveFeed(): Promise<void> {
    await analysisService
      .collectEconomicEvents()
      .catch((cause: unknown) =>
        appLogger.warning('[EconomicEventsStore] Collecting the live calendar failed:', cause),
      )
    await fetchEvents(true)
  }

  function getWatchedIds(): string[] {
    return (savedStorage.read(WATCHLIST_KEY, isList) ?? []).map(String)
  }

  /** The new state: whether the event is now watched. */
  function toggleWatch(id: string): boolean {
    const others = getWatchedIds().filter((watchedId) => watchedId !== id)
    const watched = others.length === getWatchedIds().length
    savedStorage.write(WATCHLIST_KEY, watched ? [...others, id] : others)
    events.value = events.value.map((event) => (event.id === id ? { ...event, watched } : event))
    saveToCache()
    syncWatchPolling()
    return watched
  }

  /** Polls fast while the figure of a watched event is due. */
  function syncWatchPolling(): void {
    const targets = events.value.filter((event) => isWatchTarget(event, Date.now()))
    watchPollingActive.value = targets.length > 0 && sessionUserId.value !== null
    if (!watchPollingActive.value) watch.stop()
    else if (!watch.isActive) watch.acquire()
  }

  function saveToCache(): void {
    const copy: StoredCopy = {
      events: events.value,
      lastFetchTime: lastFetchTime.value,
      timestamp: Date.now(),
    }
    savedStorage.write(CACHE_KEY, copy)
  }

  function loadFromCache(): void {
    const copy = savedStorage.read(CACHE_KEY, isStoredCopy)
    if (copy && Date.now() - copy.timestamp < DAY_MS) {
      events.value = copy.events
      lastFetchTime.value = copy.lastFetchTime
    } else {
      savedStorage.remove(CACHE_KEY)
    }
  }

  function acquireBackgroundRefresh(intervalMs = BASE_POLL_MS): void {
    if (!refresh.isActive) {
      clock.resume()
      void fetchEvents()
    }
    refresh.acquire(intervalMs)
  }

  function releaseBackgroundRefresh(): void {
    refresh.release()
    if (!refresh.isActive) clock.pause()
  }

  // The calendar and the watch list belong to the device, whoever is signed in.
  bindToSession('economicEvents', {
    stop() {
      refresh.stop()
      clock.pause()
      syncWatchPolling()
    },
    clear() {},
  })

  return {
    events,
    loading,
    error,
    lastFetchTime,
    isInitialized,
    watchPollingActive,
    todayEvents,
    highImpactCount: computed(() => events.value.filter(({ impact }) => impact === 'high').length),
    upcomingCount: computed(() => events.value.filter((event) => timeOf(event) > now.value).length),
    initialize,
    fetchEvents,
    refreshFromLiveFeed,
    toggleWatch,
    syncWatchPolling,
    acquireBackgroundRefresh,
    releaseBackgroundRefresh,
  }
})

/** Called once at the start of the application, whoever is signed in. */
export function initializeEconomicEventsStore(): void {
  void useEconomicEventsStore().initialize()
}
