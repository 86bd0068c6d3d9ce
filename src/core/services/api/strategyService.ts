/*
 * Offers the shared strategy routes over the common gateway, under the same names, and adds a
 * second name for the list and a backtest for model output.
 */
import type { InstrumentCode } from '@/core/utils/pairs'
import { gateway } from './gateway'
import { createStrategyRoutes } from './strategyRoutes'

export interface MLBacktestRequest {
  symbol: InstrumentCode
  timeframe: string
  start_date: string
  end_date: string
  initial_cash: number
  ml_output: unknown
}

const routes = createStrategyRoutes(gateway)

export const strategyService = {
  ...routes,

  async getAvailableStrategies(): Promise<unknown> {
    return routes.getStrategies()
  },

  /** Tests a strategy that so far exists only as the output of a model. */
  async backtestMLStrategy(request: MLBacktestRequest): Promise<unknown> {
    // Renames two members on the way: `symbol` becomes `instrument` and `initial_cash` becomes
    // `initial_capital`. The fixed id fills the place of a saved strategy's id, and the output
    // travels in the parameters.
    return routes.submitBacktest({
      strategy_id: 'ml_strategy',
      instrument: request.symbol,
      timeframe: request.timeframe,
      start_date: request.start_date,
      end_date: request.end_date,
      initial_capital: request.initial_cash,
      parameters: { ml_output: request.ml_output },
    })
  },
}
