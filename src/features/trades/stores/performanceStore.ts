/*
 * Keeps the figures of one period for the performance view. A single reading asks for the
 * portfolio's performance and the trade history together and gives metrics, equity curve and
 * closed trades as one result; the computed values only pick from it or offer an empty form until
 * it is there. Choosing a period or replacing the account starts the reading again, and the
 * session binding clears it.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { dashboardService } from '@/core/services/api/dashboard'
import { tradingService } from '@/core/services/api/trading'
import { bindToSession } from '@/core/session'
import { createReading } from '@/core/utils/reading'
import { onAccountReplaced } from '@/features/accounts/composables/onAccountReplaced'
import { figuresOf, isConfirmed, refusalOf, rowsOf } from '@/features/auto-trading/utils/replies'
import { tradesOfPeriod } from '@/features/auto-trading/utils/tradeActivity'
import { readTrade } from '@/features/auto-trading/utils/tradeRecord'
import { performanceByInstrument, readEquityCurve, readMetrics } from '../utils/portfolio'

const FAILURE = 'Failed to load performance data'
/**
 * The history is asked for without a period, so the period's trades are picked from at most this
 * many rows.
 */
const HISTORY_LIMIT = 200

/** How the account has done over a period. All of it is read together, so that it agrees. */
export const usePerformanceStore = defineStore('performance', () => {
  const period = shallowRef('30d')

  const reading = createReading({
    async read() {
      const [portfolio, history] = await Promise.all([
        dashboardService.getPortfolioPerformance(period.value),
        tradingService.getTrades({ limit: HISTORY_LIMIT }),
      ])
      // A refusal of either reply fails the whole reading, so figures and trades never come from
      // different attempts.
      if (!isConfirmed(portfolio)) throw refusalOf(portfolio, FAILURE)
      const rows = rowsOf(history, 'trades')
      if (!rows) throw refusalOf(history, FAILURE)
      // Open and cancelled trades are dropped here, so the breakdown by instrument counts closed
      // ones only.
      const closed = rows.map((row, index) => readTrade(row, index)).filter(isClosed)
      return {
        metrics: readMetrics(figuresOf(portfolio)),
        equityCurve: readEquityCurve(rowsOf(portfolio, 'equity_curve') ?? []),
        trades: tradesOfPeriod(closed, period.value),
      }
    },
    fallback: FAILURE,
    subject: () => period.value,
  })

  const metrics = computed(() => reading.data.value?.metrics ?? readMetrics({}))
  const recentTrades = computed(() => reading.data.value?.trades ?? [])

  function loadPerformanceData(wanted = '30d'): Promise<boolean> {
    // Set before the refresh, since read() takes the period from here.
    period.value = wanted
    return reading.refresh()
  }

  onAccountReplaced(() => {
    // Drops the former account's figures first, so that they don't stay on display while the new
    // ones load.
    reading.reset()
    void reading.refresh()
  })
  bindToSession('performance', { clear: reading.reset })

  return {
    isLoading: reading.isLoading,
    error: reading.error,
    lastUpdated: reading.readAt,
    metrics,
    recentTrades,
    equityCurve: computed(() => reading.data.value?.equityCurve ?? []),
    instrumentPerformance: computed(() => performanceByInstrument(recentTrades.value)),
    /** Tells whether it succeeded; after a failure the former figures stand. */
    loadPerformanceData,
  }
})

const isClosed = ({ state }: { state: string }) => state === 'closed'
