import { computed, shallowRef, type Ref } from 'vue'
import { signalPipelineService } from '@/core/services/api/signalPipeline'
import { signalsService } from '@/core/services/api/signals'
import { LatestRequest } from '@/core/utils/latestRequest'
import { createLogger } from '@/core/utils/logger'
import { pairLetters } from '@/core/utils/pairs'
import { ReplyOrder } from '@/core/utils/replyOrder'
import { isAiRuntimeStrategyId } from '../utils/aiRuntimeFamilies'
import {
  createSignalReader,
  newestFirst,
  signalTime,
  type DisplaySignal,
  type RawSignal,
} from '../utils/displaySignal'
import { isAiSignal, mergeSignals, type SignalFilters } from '../utils/filterSignals'
import { explainPipelineFailure, recordsIn } from '../utils/pipelineReplies'

const DAILY_SIGNALS_CACHE_MS = 300_000
const LIVE_SIGNALS_MAX = 100
const HOURS_BACK = 24

interface DailySignals {
  /** UTC, YYYY-MM-DD. */
  date: string
  signals: DisplaySignal[]
  lastFetched: Date
  /** What was asked for; "ALL" covers everything. */
  symbol: string
  timeframe: string
}

interface FeedContext {
  filters: SignalFilters
  selectedStrategies: Ref<string[]>
  error: Ref<string | null>
  /** Called with each new set of the executable feed. */
  onExecutableSet: (set: DisplaySignal[]) => void
}

const log = createLogger('SignalsStore')

const utcDate = () => new Date().toISOString().slice(0, 10)
const narrowed = (filter: string) => (filter && filter !== 'ALL' ? filter : undefined)
const hasHappened = (signal: DisplaySignal) =>
  signalTime(signal) > 0 && signalTime(signal) * 1000 <= Date.now()
const covers = (asked: string, wanted: string) => asked === 'ALL' || asked === wanted

/**
 * The three feeds: what passed the pipeline's checks, the registry's signals of the day and its live
 * ones. Each keeps what it last received, and a feed that fails changes nothing.
 */
export function createSignalFeeds(context: FeedContext) {
  const { filters, selectedStrategies, error } = context
  const signals = shallowRef<DisplaySignal[]>([])
  const executableSignals = shallowRef<DisplaySignal[]>([])
  const receivedLive = shallowRef<DisplaySignal[]>([])
  const dailySignalsCache = shallowRef<DailySignals | null>(null)
  const currentDay = shallowRef(utcDate())
  const isLoading = shallowRef(false)
  /** When a feed last answered; while the executable one fails, when it did so last. */
  const lastUpdated = shallowRef<Date | null>(null)
  const liveSignalsLastUpdated = shallowRef<string | null>(null)
  const backendRealtimeCount = shallowRef(0)

  const executableRequests = new LatestRequest()
  const dailyReplies = new ReplyOrder()
  const liveReplies = new ReplyOrder()
  let liveQuery = ''
  const readSignal = createSignalReader()

  /** The newest live ones, behind everything that can be executed. */
  const liveSignals = computed(() => {
    const known = new Set(executableSignals.value.map(({ id }) => id))
    const room = Math.max(LIVE_SIGNALS_MAX - known.size, 0)
    const live = receivedLive.value.filter(({ id }) => !known.has(id))
    return [...executableSignals.value, ...live.slice(Math.max(live.length - room, 0))]
  })

  function noteAnswer(): void {
    if (!error.value) lastUpdated.value = new Date()
  }

  function combineDailyAndLiveSignals(): DisplaySignal[] {
    signals.value = mergeSignals(dailySignalsCache.value?.signals ?? [], liveSignals.value)
    return signals.value
  }

  /** One request at a time; when the filters change meanwhile, they are asked for right after it. */
  async function fetchSignalsForDisplay(symbol?: string, count = 50): Promise<void> {
    if (isLoading.value) return
    isLoading.value = true
    const isLatest = executableRequests.begin()
    const currentQuery = () => ({
      limit: count,
      hours_ago: HOURS_BACK,
      symbol: narrowed(symbol || filters.symbol),
      timeframe: narrowed(filters.timeframe),
    })
    let query: ReturnType<typeof currentQuery>
    let conclude: () => void
    do {
      query = currentQuery()
      conclude = await signalPipelineService
        .getExecutableSignals(query)
        .then(recordsIn)
        .then(
          (records) => () => showExecutableSet(records),
          (cause: unknown) => () => showFailure(cause),
        )
    } while (isLatest() && JSON.stringify(query) !== JSON.stringify(currentQuery()))
    if (!isLatest()) return
    isLoading.value = false
    conclude()
  }

  function showFailure(cause: unknown): void {
    log.error('Error fetching executable AI signals:', cause)
    error.value = explainPipelineFailure(cause)
    combineDailyAndLiveSignals()
  }

  function showExecutableSet(records: RawSignal[]): void {
    error.value = null
    const tradable = mergeSignals(records.map(readSignal))
    const fromModels = tradable.filter(isAiSignal)
    const set = (fromModels.length > 0 ? fromModels : tradable).sort(newestFirst)
    if (set.length === 0) log.warning('No executable AI signals after SPS veto/filters')
    executableSignals.value = set
    // The other feeds' signals stay: rows must not come and go with each refresh.
    combineDailyAndLiveSignals()
    lastUpdated.value = new Date()
    backendRealtimeCount.value = set.length
    context.onExecutableSet(set)
  }

  /** Whether a new UTC day has begun; only the first to ask hears of it. */
  function checkDayRollover(): boolean {
    const today = utcDate()
    if (today === currentDay.value) return false
    log.info(`New day: ${currentDay.value} is over, ${today} begins`)
    dailySignalsCache.value = null
    currentDay.value = today
    return true
  }

  async function fetchDailySignals(forceRefresh = false): Promise<DisplaySignal[]> {
    checkDayRollover()
    const { symbol, timeframe } = filters
    const cache = dailySignalsCache.value
    const isFresh =
      cache?.date === currentDay.value &&
      Date.now() - cache.lastFetched.getTime() < DAILY_SIGNALS_CACHE_MS &&
      covers(cache.symbol, symbol) &&
      covers(cache.timeframe, timeframe)
    if (isFresh && !forceRefresh) return cache.signals

    const date = currentDay.value
    const isCurrent = dailyReplies.begin()
    // The registry knows no models, and a list of nothing but those would get no answer.
    const strategies = selectedStrategies.value.filter((id) => !isAiRuntimeStrategyId(id))
    try {
      const reply = await signalsService.getDailySignals({
        symbol: pairLetters(filters.symbol),
        timeframe,
        ...(strategies.length > 0 && { strategies }),
      })
      const received = recordsIn(reply).map(readSignal)
      if (!isCurrent()) return []
      noteAnswer()
      if (received.length === 0) {
        log.warning('No daily signals')
        return []
      }
      const lastFetched = new Date()
      dailySignalsCache.value = { date, signals: received, lastFetched, symbol, timeframe }
      combineDailyAndLiveSignals()
      return received
    } catch (cause) {
      log.error('Error fetching daily signals:', cause)
      return []
    }
  }

  async function fetchLiveSignals(): Promise<DisplaySignal[]> {
    const query = `${filters.symbol} ${filters.timeframe}`
    // What was seen of one pair says nothing about another.
    const since = query === liveQuery ? liveSignalsLastUpdated.value : null
    const isCurrent = liveReplies.begin()
    try {
      const reply = await signalsService.getLatestRealtimeSignals(
        pairLetters(filters.symbol),
        filters.timeframe,
        since,
      )
      const received = recordsIn(reply).map(readSignal)
      if (!isCurrent()) return []
      noteAnswer()
      if (received.length === 0) return []
      const known = new Set(liveSignals.value.map(({ id }) => id))
      const added = received.filter(({ id }) => !known.has(id))
      receivedLive.value = [...receivedLive.value, ...added].slice(-LIVE_SIGNALS_MAX)
      liveQuery = query
      // One that is stamped with a time to come must not keep all that follow away.
      const newest = received.filter(hasHappened).sort(newestFirst)[0]
      if (newest) liveSignalsLastUpdated.value = newest.timestamp
      combineDailyAndLiveSignals()
      return added
    } catch (cause) {
      log.error('Error fetching live signals:', cause)
      return []
    }
  }

  function stop(): void {
    executableRequests.cancel()
    isLoading.value = false
  }

  function clear(): void {
    signals.value = []
    executableSignals.value = []
    receivedLive.value = []
    dailySignalsCache.value = null
    lastUpdated.value = null
    liveSignalsLastUpdated.value = null
    backendRealtimeCount.value = 0
  }

  return {
    signals,
    isLoading,
    lastUpdated,
    dailySignalsCache,
    currentDay,
    liveSignals,
    liveSignalsLastUpdated,
    backendRealtimeCount,
    fetchSignalsForDisplay,
    fetchDailySignals,
    fetchLiveSignals,
    combineDailyAndLiveSignals,
    checkDayRollover,
    formatSignalForDisplay: readSignal,
    stop,
    clear,
  }
}
