/*
 * Binds the paths for strategies and backtests to whichever gateway is passed in, so several
 * clients with their own time limits can share them. Each method sends one request and returns the
 * reply unread; checking for a refusal or unwrapping is left to the caller.
 */
import type { BacktestRequest } from '@/core/types/strategies'
import { route, type Gateway } from './gateway'

/**
 * Describes the reply of the formula check. Nothing tests the reply against it at run time.
 */
export interface FormulaCheck {
  valid: boolean
  /** Why the formula is refused. */
  error?: string
}

/** Strategies and backtests over one client: how long to wait for a run is the caller's choice. */
export function createStrategyRoutes(gateway: Gateway) {
  return {
    async submitBacktest(request: BacktestRequest): Promise<unknown> {
      return gateway.post('/api/v1/backtest', request)
    },

    async submitBulkBacktest(request: object): Promise<unknown> {
      return gateway.post('/api/v1/backtest/bulk', request)
    },

    async getBacktestStatus(jobId: string): Promise<unknown> {
      return gateway.get(route`/api/v1/backtest/${jobId}`)
    },

    async cancelBacktest(jobId: string): Promise<unknown> {
      // Cancelling uses the same path as the status query, and the HTTP method alone tells them
      // apart.
      return gateway.delete(route`/api/v1/backtest/${jobId}`)
    },

    async getAllBacktests(): Promise<unknown> {
      return gateway.get('/api/v1/backtests')
    },

    async getStrategies(query?: object): Promise<unknown> {
      return gateway.get('/api/v1/strategies', query)
    },

    async getStrategyDetails(strategyId: string | number): Promise<unknown> {
      return gateway.get(route`/api/v1/strategies/${strategyId}`)
    },

    async validateLogic(logic: string): Promise<FormulaCheck> {
      // The formula travels as a member of an object, not as bare text.
      return gateway.post('/api/v1/strategies/validate-logic', { logic })
    },
  }
}
