/*
 * Runs the background reading of the signal feeds. The first claim starts the poller, and each
 * round calls initialize() first, then refreshes the live and daily feeds and, less often, the
 * executable feed and the pipeline's health. A second timer watches for the start of a new UTC
 * day. Releasing the last claim ends both timers. At the end of a session stop() needs clear() as
 * well, or the next user would count as initialized.
 */
import { shallowRef, type Ref } from 'vue'
import { rememberSession } from '@/core/session'
import { createLogger } from '@/core/utils/logger'
import { Poller } from '@/core/utils/poller'
import type { createPipelineFigures } from './pipelineFigures'
import type { createSignalFeeds } from './signalFeeds'
import type { createStrategyRegistry } from './strategyRegistry'

const SIGNALS_POLL_INTERVAL_MS = 30_000
const SIGNALS_POLL_BACKOFF_MS = 120_000
const SIGNALS_HEAVY_REFRESH_EVERY = 4
const DAY_ROLLOVER_CHECK_MS = 60_000

interface RefreshContext {
  feeds: ReturnType<typeof createSignalFeeds>
  registry: ReturnType<typeof createStrategyRegistry>
  figures: ReturnType<typeof createPipelineFigures>
  isMonitorActive: Ref<boolean>
}

const log = createLogger('SignalsStore')

/** What the store reads by itself: everything once per user, then the feeds while a claim is held. */
export function createSignalRefresh({ feeds, registry, figures, isMonitorActive }: RefreshContext) {
  const isInitialized = shallowRef(false)
  let initializing: Promise<void> | undefined
  let refreshing: Promise<void> | undefined
  let hasReadFeeds = false
  let rounds = 0
  let dayTimer: ReturnType<typeof setInterval> | undefined

  const poller = new Poller({
    name: 'Signals',
    intervalMs: SIGNALS_POLL_INTERVAL_MS,
    poll: () => (refreshing = refreshSignalsInBackground()),
  })

  function initialize(): Promise<void> {
    if (isInitialized.value) return Promise.resolve()
    if (initializing) return initializing
    const run = readEverything().finally(() => {
      // After stop() a newer run may have taken this place, and the end of the old one must not
      // wipe it.
      if (initializing === run) initializing = undefined
    })
    initializing = run
    return run
  }

  async function readEverything(): Promise<void> {
    const isSameSession = rememberSession()
    await Promise.all([
      registry.checkISSHealth(),
      registry.fetchISSStrategies(),
      hasReadFeeds || readFeeds(),
    ])
    // The user changed while the replies were on their way, so they do not count as the new user's
    // start.
    if (!isSameSession()) return
    hasReadFeeds = true
    // Without the registry the next round asks for it again.
    isInitialized.value = registry.isRegistryKnown.value
  }

  async function readFeeds(): Promise<void> {
    await Promise.all([
      feeds.fetchDailySignals(),
      feeds.fetchLiveSignals(),
      feeds.fetchSignalsForDisplay(),
      figures.fetchPipelineHealth(),
      figures.fetchPerformanceDashboard('24h'),
    ])
    feeds.combineDailyAndLiveSignals()
  }

  async function refreshSignalsInBackground(): Promise<void> {
    try {
      await initialize()
      // The last claim may have been released while the start was running.
      if (!poller.isActive) return
      await feeds.fetchLiveSignals()
      await feeds.fetchDailySignals(feeds.checkDayRollover())
      feeds.combineDailyAndLiveSignals()
      rounds++
      // Rounds 4, 8 and so on. The first round comes with the claim, so at 30 s apart the fourth
      // falls 90 s after it.
      if (rounds % SIGNALS_HEAVY_REFRESH_EVERY === 0) {
        // An active monitor asks for executable signals on its own timer, so the round leaves them
        // to it.
        await Promise.all([
          isMonitorActive.value || feeds.fetchSignalsForDisplay(),
          figures.fetchPipelineHealth(),
        ])
      }
      if (poller.intervalMs !== SIGNALS_POLL_INTERVAL_MS) {
        poller.setInterval(SIGNALS_POLL_INTERVAL_MS)
      }
    } catch (cause) {
      log.warning('Background refresh failed; backing off.', cause)
      poller.setInterval(SIGNALS_POLL_BACKOFF_MS)
    }
  }

  /** The first claim resolves when everything has been read once. */
  async function acquireSignalsPolling(): Promise<void> {
    // Has to be read before acquire(), which makes the poller active.
    const isFirst = !poller.isActive
    if (isFirst) rounds = 0
    poller.acquire()
    setupDayRolloverChecker()
    if (isFirst) await refreshing
  }

  function releaseSignalsPolling(): void {
    poller.release()
    if (!poller.isActive) stopDayRolloverChecker()
  }

  function setupDayRolloverChecker(): () => void {
    // Several claims share one timer. checkDayRollover() tells of a new day only once, so this
    // timer fetches only if no round noticed the day before it.
    dayTimer ??= setInterval(() => {
      if (feeds.checkDayRollover()) void feeds.fetchDailySignals(true)
    }, DAY_ROLLOVER_CHECK_MS)
    return stopDayRolloverChecker
  }

  function stopDayRolloverChecker(): void {
    clearInterval(dayTimer)
    dayTimer = undefined
  }

  function stop(): void {
    poller.stop()
    stopDayRolloverChecker()
    // The next user must not be handed this user's unfinished start.
    initializing = undefined
  }

  /** For another user, who starts from nothing. */
  function clear(): void {
    isInitialized.value = false
    hasReadFeeds = false
  }

  return {
    isInitialized,
    initialize,
    acquireSignalsPolling,
    releaseSignalsPolling,
    setupDayRolloverChecker,
    stopDayRolloverChecker,
    stop,
    clear,
  }
}
