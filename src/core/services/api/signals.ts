/*
 * Generates, reads and checks trading signals. Most requests go straight to the `gateway`, while
 * those for strategies, indicators and their health are passed on to `indicatorSignalService`.
 * Daily signals are a preset of `generateStrategyBasedSignals`, which in turn hands its request to
 * that service. Two methods are meant for polling and treat failure differently: the statistics
 * fall back to zero, whereas the latest signals reject and leave the error to the caller.
 */
import type { HealthReply } from '@/core/types/health'
import { toNumber } from '@/core/utils/numbers'
import { gateway, route } from './gateway'
import { indicatorSignalService } from './indicatorSignal'

/** The registry writes a pair without a separator: EURUSD. */
export interface StrategySignalRequest {
  symbol: string
  timeframe: string
  /** YYYY-MM-DD. */
  start_date: string
  end_date: string
  candles?: number
  strategies?: string[]
}

export interface RealtimeSignalRequest {
  symbols: string[]
  timeframes: string[]
  strategies?: string[]
}

/**
 * `total_since_restart` is absent when the gateway gives no usable number, so a reader can tell an
 * unknown total from a total of 0.
 */
export interface RealtimeSignalStats {
  count: number
  generated_at: string | null
  total_since_restart?: number
}

/** For what is read again and again: the next reading must not wait for one that hangs. */
const POLL_TIMEOUT_MS = 30_000

interface DailySignalRequest {
  symbol?: string
  timeframe?: string
  strategies?: string[]
}

export const signalsService = {
  async getSignalsForDisplay(query?: object): Promise<unknown> {
    return gateway.get('/api/v1/signals', query)
  },

  async generateSignal(request: object): Promise<unknown> {
    return gateway.post('/api/v1/signals/generate', request)
  },

  async getSignalById(signalId: string): Promise<unknown> {
    return gateway.get(route`/api/v1/signals/${signalId}`)
  },

  async validateSignal(signalId: string): Promise<unknown> {
    // `route` runs before the request, so a blank id rejects without anything being sent. The id
    // in the path is all that is sent; there is no body.
    return gateway.post(route`/api/v1/signals/${signalId}/validate`)
  },

  /** For a period such as "24h". */
  async getSignalPerformanceDashboard(timeframe?: string): Promise<unknown> {
    return gateway.get('/api/v1/signals/performance/dashboard', { timeframe })
  },

  async runSignalPipelineBacktest(request: object): Promise<unknown> {
    return gateway.post('/api/v1/signals/pipeline/backtest', request)
  },

  async getSignalPipelineHealth(): Promise<HealthReply> {
    return gateway.get('/api/v1/signals/pipeline/health')
  },

  async getSignalVerificationHistory(): Promise<unknown> {
    return gateway.get('/api/v1/signal-verification/history')
  },

  async getModelInfo(): Promise<unknown> {
    return gateway.get('/api/v1/ml-signals/model-info')
  },

  async generateBacktestableSignal(request: object): Promise<unknown> {
    return gateway.post('/api/v1/ml-signals/generate-backtestable', request)
  },

  async getSignalsHistory(): Promise<unknown> {
    return gateway.get('/api/v1/ml-signals/history')
  },

  /** A mere counter: without an answer it reads 0, so that no poll breaks over it. */
  async getRealtimeSignalStats(): Promise<RealtimeSignalStats> {
    try {
      const reply = await gateway.get<Partial<RealtimeSignalStats> | null>(
        '/api/v1/signals/realtime/stats',
      )
      // The total is converted and left out if that fails, while a missing count becomes 0: the
      // body { count: 3 } gives { count: 3, generated_at: null }, and a null body gives the same
      // result as a failed request.
      const total = toNumber(reply?.total_since_restart)
      return {
        count: reply?.count ?? 0,
        generated_at: reply?.generated_at ?? null,
        ...(total === null ? {} : { total_since_restart: total }),
      }
    } catch {
      return { count: 0, generated_at: null }
    }
  },

  async generateRealtimeSignals(request: RealtimeSignalRequest): Promise<unknown> {
    const { symbols, timeframes, strategies } = request
    // An empty list of strategies becomes undefined and drops out of the JSON body, so [] and no
    // list send the same request.
    return gateway.post('/api/v1/signals/realtime/generate', {
      symbols,
      timeframes,
      strategies: strategies?.length ? strategies : undefined,
    })
  },

  async generateStrategyBasedSignals(request: StrategySignalRequest): Promise<unknown> {
    // Copies the known fields one by one, so further properties on the caller's object don't reach
    // the gateway.
    const { symbol, timeframe, start_date, end_date, candles, strategies } = request
    return indicatorSignalService.generateStrategySignals({
      symbol,
      timeframe,
      start_date,
      end_date,
      candles,
      strategies,
    })
  },

  async getDailySignals(request: DailySignalRequest = {}): Promise<unknown> {
    // toISOString gives UTC, and its first ten characters are the date as YYYY-MM-DD. The day
    // therefore changes at midnight UTC, not local time: at 23:30 in UTC-5 this is already
    // tomorrow's date.
    const today = new Date().toISOString().slice(0, 10)
    // Start and end are the same day, with 24 candles requested. A blank symbol or timeframe falls
    // back to the default, and missing strategies are sent as an empty list, which
    // `generateStrategyBasedSignals` keeps.
    return signalsService.generateStrategyBasedSignals({
      symbol: request.symbol || 'EURUSD',
      timeframe: request.timeframe || 'H1',
      start_date: today,
      end_date: today,
      candles: 24,
      strategies: request.strategies ?? [],
    })
  },

  /** Those after `since` (ISO 8601), or all that the gateway still holds. */
  async getLatestRealtimeSignals(
    symbol: string,
    timeframe: string,
    since?: string | null,
  ): Promise<unknown> {
    // Null and '' both drop `since` from the query, so a first poll can pass whatever it has
    // before any signal was seen.
    const query = { symbol, timeframe, since: since || undefined }
    // The limit belongs in the third argument, the axios options; within the query it would be
    // sent as a parameter and limit nothing. After 30 seconds the promise rejects.
    return gateway.get('/api/v1/iss/realtime/latest', query, { timeout: POLL_TIMEOUT_MS })
  },

  async getAvailableStrategies(): Promise<unknown> {
    return indicatorSignalService.getStrategies()
  },

  async getAvailableIndicators(): Promise<unknown> {
    return indicatorSignalService.getIndicators()
  },

  async checkISSHealth(): Promise<HealthReply> {
    // Passes through `indicatorSignalService` to `issStrategyService`, which requests
    // /api/v1/iss/health. This is a different check from `getSignalPipelineHealth`.
    return indicatorSignalService.getHealth()
  },
}
