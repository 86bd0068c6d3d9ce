/*
 * Merges the gateway's trade history with the broker's trades and works out statistics and daily
 * results from the merged list. The scope sets the path: for one session, the history is requested
 * with its id and the broker's trades are narrowed to it; otherwise all of them are merged.
 * Figures come from the listed closed trades where possible. The gateway's own figures and points
 * step in when no closed trade is listed or the history may be cut off.
 */
import { computed, shallowRef, type Ref } from 'vue'
import { dashboardService } from '@/core/services/api/dashboard'
import { tradingService } from '@/core/services/api/trading'
import { createReading } from '@/core/utils/reading'
import { figuresOf, isConfirmed, refusalOf, rowsOf } from '../utils/replies'
import { dailyResults, mergeTrades, readDailyResults, tradesOfPeriod } from '../utils/tradeActivity'
import { emptyStats, readStats, statsOf, type TradingStats } from '../utils/tradingStats'
import { readTrade, type TradeRecord } from '../utils/tradeRecord'

/**
 * `tradingStats` also uses this to tell whether the history may be incomplete.
 */
const HISTORY_LIMIT = 200

export type AnalyticsScope = 'all' | 'session'

interface HistorySources {
  /** What the broker says about its trades. */
  brokerTrades: Ref<readonly TradeRecord[]>
  currentSessionId: Ref<string | null>
  sessionCount: Ref<number>
}

const readHistory = (sessionId: () => string | null) =>
  createReading({
    async read() {
      // Asked for at each reading, so a later choice of session counts. Null becomes undefined,
      // which leaves the request without a session.
      const session_id = sessionId() ?? undefined
      const reply = await tradingService.getTrades({ limit: HISTORY_LIMIT, session_id })
      const rows = rowsOf(reply, 'trades')
      if (!rows) throw refusalOf(reply, 'The trade history could not be read.')
      return rows.map((row, index) => readTrade(row, index))
    },
    fallback: 'The trade history could not be read.',
    subject: sessionId,
  })

/** What automated trading has done: every trade once, and figures that follow from exactly those. */
export function useTradeHistory({ brokerTrades, currentSessionId, sessionCount }: HistorySources) {
  const analyticsScope = shallowRef<AnalyticsScope>('all')
  const chosenSessionId = shallowRef<string | null>(null)
  // A session named by the caller goes before the current one. With neither, this is null even in
  // session scope, and everything below then covers all sessions.
  const analyticsSessionId = computed(() =>
    analyticsScope.value === 'session' ? (chosenSessionId.value ?? currentSessionId.value) : null,
  )

  const wholeHistory = readHistory(() => null)
  const sessionHistory = readHistory(() => analyticsSessionId.value)
  /** Each is kept while the other is shown. */
  const history = computed(() => (analyticsSessionId.value ? sessionHistory : wholeHistory))
  const recentTrades = computed<readonly TradeRecord[]>(() => history.value.data.value ?? [])

  const activityTrades = computed(() => {
    const sessionId = analyticsSessionId.value
    if (sessionId === null) return mergeTrades(recentTrades.value, brokerTrades.value)
    // The account's other trades are none of this session's.
    const own = new Set(recentTrades.value.map(({ tradeId }) => tradeId))
    // A broker trade without this session's id still belongs if its trade id occurs in the
    // session's history. Null ids are excluded, or two unrelated trades without an id would match.
    const belongs = (trade: TradeRecord) =>
      trade.sessionId === sessionId || (trade.tradeId !== null && own.has(trade.tradeId))
    return mergeTrades(recentTrades.value, brokerTrades.value.filter(belongs))
  })
  const closedActivityTrades = computed(() =>
    activityTrades.value.filter(({ state }) => state === 'closed'),
  )

  const reported = createReading({
    async read() {
      const reply = await tradingService.getAutoTradingStats()
      if (isConfirmed(reply)) return readStats(figuresOf(reply))
      const portfolio = await dashboardService.getPortfolioPerformance('all')
      // The portfolio is asked only after an unconfirmed reply; a request that throws ends the
      // reading at once. If both replies are refused, the reason given is that of the first.
      if (!isConfirmed(portfolio)) throw refusalOf(reply, 'The figures could not be read.')
      return readStats(figuresOf(portfolio))
    },
    fallback: 'The figures could not be read.',
  })
  const tradingStats = computed<TradingStats>(() => {
    const listed = closedActivityTrades.value
    const activeSessions = sessionCount.value
    // The gateway's figures are those of all sessions.
    if (analyticsSessionId.value) return { ...emptyStats, activeSessions, ...statsOf(listed) }
    // Later spreads win: empty figures first, then the gateway's, then the count of sessions known
    // here.
    const stats = { ...emptyStats, ...reported.data.value, activeSessions }
    if (listed.length === 0) return stats
    const { todayPnL, ...totals } = statsOf(listed)
    // Of a longer history only the newest trades are listed; the gateway counts all of them.
    const isWhole = !reported.data.value || recentTrades.value.length < HISTORY_LIMIT
    // Today's result comes from the list in either case. With 150 trades read, the list is
    // complete and its totals replace the gateway's; with 200 it may be cut off, so the gateway's
    // totals stay. If the gateway gave none, the listed totals are used even then.
    return { ...stats, todayPnL, ...(isWhole && totals) }
  })

  const period = shallowRef('1d')
  /** The gateway's own points, for when no closed trade is listed here. */
  const reportedPerformance = createReading({
    async read() {
      const reply = await tradingService.getPerformance(period.value)
      if (!isConfirmed(reply)) throw refusalOf(reply, 'The performance could not be read.')
      return readDailyResults(rowsOf(reply, 'trades', 'performance') ?? [], period.value)
    },
    fallback: 'The performance could not be read.',
    subject: () => period.value,
  })
  const performanceData = computed(() => {
    const trades = tradesOfPeriod(closedActivityTrades.value, period.value)
    // The reported points are requested by period alone, so a session without trades in that
    // period shows its own empty result instead of everybody's points.
    const isTold = trades.length > 0 || analyticsSessionId.value !== null
    return isTold ? dailyResults(trades) : (reportedPerformance.data.value ?? [])
  })

  async function loadPerformanceData(wanted = '1d'): Promise<void> {
    // Set before the reading starts, because the request takes its period from here.
    period.value = wanted
    // The gateway is asked only if the listed trades have nothing for this period.
    if (tradesOfPeriod(closedActivityTrades.value, wanted).length === 0) {
      await reportedPerformance.refresh()
    }
  }

  return {
    analyticsScope,
    analyticsSessionId,
    recentTrades,
    activityTrades,
    closedActivityTrades,
    historyError: computed(() => history.value.error.value),
    historyReadAt: computed(() => history.value.readAt.value),
    isReadingHistory: computed(() => history.value.isLoading.value),
    tradingStats,
    statsError: reported.error,
    performanceData,
    /** These three tell whether they succeeded. */
    loadRecentTrades: () => history.value.refresh(),
    rereadTrades: () => history.value.refreshAnew(),
    loadTradingStats: () => reported.refresh(),
    loadPerformanceData,
    // Returns what is held after the refresh; whether the refresh succeeded is told by
    // `loadRecentTrades`.
    async getRecentTrades() {
      await history.value.refresh()
      return recentTrades.value
    },
    async getTradingStats() {
      await reported.refresh()
      return tradingStats.value
    },
    setAnalyticsScope(scope: AnalyticsScope, sessionId?: string | null) {
      analyticsScope.value = scope
      // Without an id, session scope follows the current session. Going back to all sessions drops
      // the choice, so it doesn't return by itself later.
      chosenSessionId.value = scope === 'session' ? (sessionId ?? null) : null
    },
    // The chosen period outlasts a reset.
    resetHistory() {
      wholeHistory.reset()
      sessionHistory.reset()
      reported.reset()
      reportedPerformance.reset()
      analyticsScope.value = 'all'
      chosenSessionId.value = null
    },
  }
}
