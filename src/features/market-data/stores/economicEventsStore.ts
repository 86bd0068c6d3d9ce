/*
 * Keeps one shared list of economic events, loads it over the network and mirrors it, together
 * with the ids of watched events, in saved storage. Every load goes through fetchEvents, which
 * skips it while the list is fresh and lets concurrent callers share one request. A successful
 * load stores the list and then decides whether the fast poll for due events has to run. The slow
 * poll and the ticking clock belong to screens that acquire and release them, whereas the fast
 * poll is governed by syncWatchPolling alone. Validity, age and the queries derive from `now`, so
 * code that needs them exact reads the clock first.
 */
import { useIntervalFn } from '@vueuse/core'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { analysisService } from '@/core/services/api/analysis'
import { bindToSession, sessionUserId } from '@/core/session'
import { appLogger } from '@/core/utils/logger'
import { Poller } from '@/core/utils/poller'
import { isRecord } from '@/core/utils/records'
import { failureText } from '@/core/utils/requestError'
import { savedStorage } from '@/core/utils/storage'
import { describeWeek } from '../utils/describeWeek'
import { readEvents, type EconomicEvent } from '../utils/economicEvents'
import { createEventQueries } from './eventQueries'

interface StoredCopy {
  events: EconomicEvent[]
  lastFetchTime: number | null
  cacheExpiryTime: number | null
  /** When the copy was saved. */
  timestamp: number
}

const CACHE_KEY = 'economicEventsCache'
const WATCHLIST_KEY = 'economicEventsWatchlist'
const FAST_POLL_MS = 90_000
const BASE_POLL_MS = 900_000
/**
 * Freshness decides whether a load may be skipped, the lifetime below whether a stored copy may be
 * shown. A list fetched and saved 20 minutes ago is therefore still shown, but loaded again.
 */
const FRESH_MS = 900_000
const COPY_LIFETIME_MS = 86_400_000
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
  // Computed values do not notice time passing, so they depend on `now` and change when this moves
  // it.
  const readClock = () => (now.value = Date.now())
  // Stands still until somebody resumes it, and then reads the clock at once instead of after the
  // first 30 seconds.
  const clock = useIntervalFn(readClock, 30_000, { immediate: false, immediateCallback: true })
  const queries = createEventQueries(events, now)
  const cacheExpiryTime = computed(() => lastFetchTime.value && lastFetchTime.value + FRESH_MS)
  // Without a fetch time the expiry counts as 0, so nothing is valid. A list fetched at 12:00:00
  // is valid until just before 12:15:00.
  const isCacheValid = computed(() => now.value < (cacheExpiryTime.value ?? 0))
  const cacheAgeMinutes = computed(
    () => lastFetchTime.value && Math.floor((now.value - lastFetchTime.value) / 60_000),
  )

  const refresh = new Poller({
    name: 'Economic calendar',
    intervalMs: BASE_POLL_MS,
    // Forced, because the poll interval equals FRESH_MS and a list fetched a moment after the last
    // poll would still pass for fresh.
    poll: () => fetchEvents(true),
    pollsAtOnce: false,
  })
  const watch = new Poller({
    name: 'Watched economic events',
    intervalMs: FAST_POLL_MS,
    poll: refreshFromLiveFeed,
  })
  let pendingFetch: Promise<void> | undefined

  /** Shows the stored copy at once and loads the calendar when that is old. */
  async function initialize(): Promise<void> {
    if (isInitialized.value) return
    // Set before the first await, so that a second call during the load returns instead of
    // starting over.
    isInitialized.value = true
    loadFromCache()
    await fetchEvents()
    // A successful request has done this already, but a skipped or failed one has not, and the
    // stored copy may hold a watched event that is due.
    syncWatchPolling()
  }

  /**
   * Never fails. After a failure the last events stay, beside the text of the error. Whoever asks
   * during a request waits for that one.
   */
  async function fetchEvents(force = false): Promise<void> {
    // The clock may be paused, and an old `now` would make an expired list look valid.
    readClock()
    // An empty list does not count as fresh, whatever its fetch time.
    if (!force && isCacheValid.value && events.value.length > 0) return
    // Forced calls join a running request too. Clearing the variable afterwards, on success or
    // failure, lets the next call ask anew.
    pendingFetch ??= requestEvents().finally(() => (pendingFetch = undefined))
    await pendingFetch
  }

  async function requestEvents(): Promise<void> {
    loading.value = true
    error.value = null
    try {
      const reply = await analysisService.getEconomicEvents(REQUEST)
      // The watch list is read after the reply has come, so an event toggled during the request
      // keeps its new state.
      events.value = readEvents(reply, getWatchedIds())
      // An empty reply empties the list on show, but leaves the fetch time and the stored copy as
      // they were.
      if (events.value.length > 0) {
        // Must precede saving, because the copy contains this time and the expiry derived from it.
        lastFetchTime.value = readClock()
        saveToCache()
      }
      syncWatchPolling()
    } catch (cause) {
      error.value = failureText(cause, 'Failed to fetch economic events')
      appLogger.warning('[EconomicEventsStore] Failed to fetch economic events:', cause)
      // Only when nothing is on show, so that a stored copy does not replace a list already in
      // memory.
      if (events.value.length === 0) loadFromCache()
    } finally {
      loading.value = false
    }
  }

  /** Has the gateway read the live calendar first, which knows figures as soon as they are out. */
  async function refreshFromLiveFeed(): Promise<void> {
    // A failed collection is logged and goes no further, so the calendar is still fetched below.
    await analysisService
      .collectEconomicEvents()
      .catch((cause: unknown) =>
        appLogger.warning('[EconomicEventsStore] Collecting the live calendar failed:', cause),
      )
    await fetchEvents(true)
  }

  function getWatchedIds(): string[] {
    // Ids become strings because toggleWatch compares them strictly with a string.
    return (savedStorage.read(WATCHLIST_KEY, isList) ?? []).map(String)
  }

  /** The new state: whether the event is now watched. */
  function toggleWatch(id: string): boolean {
    const others = getWatchedIds().filter((watchedId) => watchedId !== id)
    // If taking the id out shortened nothing, it was not in the list and is now added. With a and
    // b watched, toggling b leaves 1 of 2 and gives false, while toggling c leaves 2 of 2 and
    // gives true.
    const watched = others.length === getWatchedIds().length
    savedStorage.write(WATCHLIST_KEY, watched ? [...others, id] : others)
    // A shallowRef reacts to a new array, not to a change inside the old one.
    events.value = events.value.map((event) => (event.id === id ? { ...event, watched } : event))
    saveToCache()
    syncWatchPolling()
    return watched
  }

  /** Polls fast while the figure of a watched event is due. */
  function syncWatchPolling(): void {
    // Whether an event is due depends on `now`, which may have stood still since the last reading.
    readClock()
    const isDue = queries.activeWatchTargets.value.length > 0
    watchPollingActive.value = isDue && sessionUserId.value !== null
    // The fast poll gets here through requestEvents, so it ends itself once nothing is due. The
    // check for activity keeps repeated calls from taking further holds.
    if (!watchPollingActive.value) watch.stop()
    else if (!watch.isActive) watch.acquire()
  }

  function saveToCache(): void {
    const copy: StoredCopy = {
      events: events.value,
      lastFetchTime: lastFetchTime.value,
      cacheExpiryTime: cacheExpiryTime.value,
      timestamp: Date.now(),
    }
    savedStorage.write(CACHE_KEY, copy)
  }

  function loadFromCache(): void {
    const copy = savedStorage.read(CACHE_KEY, isStoredCopy)
    // The age counts from the last save, which a toggle renews too, and not from the last fetch.
    // At 24 hours or more the copy is removed.
    if (copy && Date.now() - copy.timestamp < COPY_LIFETIME_MS) {
      events.value = copy.events
      lastFetchTime.value = copy.lastFetchTime
    } else {
      savedStorage.remove(CACHE_KEY)
    }
  }

  // Leaves the watch list alone. The fetch is forced, though it joins a request that is already
  // running.
  async function clearCache(): Promise<void> {
    events.value = []
    lastFetchTime.value = null
    savedStorage.remove(CACHE_KEY)
    await fetchEvents(true)
  }

  function acquireBackgroundRefresh(intervalMs = BASE_POLL_MS): void {
    // A caller who finds the poller idle starts the clock and loads what is not fresh, since the
    // poller itself waits a full interval.
    if (!refresh.isActive) {
      clock.resume()
      void fetchEvents()
    }
    refresh.acquire(intervalMs)
  }

  function releaseBackgroundRefresh(): void {
    refresh.release()
    // Other holders may remain, and their validity and age still need the clock.
    if (!refresh.isActive) clock.pause()
  }

  /** Ends the refresh for everybody who holds it. */
  function stopBackgroundRefresh(): void {
    refresh.stop()
    clock.pause()
  }

  /** What the console shows when somebody misses an event. */
  function debugState() {
    // setHours below changes this very object, so currentTime has to be formatted before it.
    // Properties are evaluated in the order written.
    const time = new Date(readClock())
    return {
      eventsCount: events.value.length,
      loading: loading.value,
      error: error.value,
      isInitialized: isInitialized.value,
      lastFetchTime: lastFetchTime.value,
      cacheExpiryTime: cacheExpiryTime.value,
      isCacheValid: isCacheValid.value,
      cacheAgeMinutes: cacheAgeMinutes.value,
      highImpactCount: queries.highImpactCount.value,
      todayHighImpactCount: queries.todayHighImpactCount.value,
      upcomingCount: queries.upcomingCount.value,
      weekEventsCount: queries.weekEvents.value.length,
      currentTime: time.toISOString(),
      weekEventsDebug: describeWeek(events.value.slice(0, 5), time.setHours(0, 0, 0, 0)),
    }
  }

  // The calendar and the watch list belong to the device, whoever is signed in.
  bindToSession('economicEvents', {
    stop() {
      stopBackgroundRefresh()
      syncWatchPolling()
    },
    clear() {},
  })

  return {
    events,
    loading,
    error,
    lastFetchTime,
    cacheExpiryTime,
    isCacheValid,
    cacheAgeMinutes,
    isInitialized,
    watchPollingActive,
    ...queries,
    initialize,
    fetchEvents,
    refreshFromLiveFeed,
    clearCache,
    getWatchedIds,
    toggleWatch,
    syncWatchPolling,
    acquireBackgroundRefresh,
    releaseBackgroundRefresh,
    stopBackgroundRefresh,
    debugState,
  }
})

/** Called once at the start of the application, whoever is signed in. */
export function initializeEconomicEventsStore(): ReturnType<typeof useEconomicEventsStore> {
  const calendar = useEconomicEventsStore()
  // Not awaited: the caller gets the store at once and sees the events arrive through its refs.
  void calendar.initialize()
  return calendar
}
