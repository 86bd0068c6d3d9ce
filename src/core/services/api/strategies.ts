/*
 * Turns the strategy calls of the app into gateway requests and their replies into plain values.
 * Strategies pass through readers that unwrap them and throw on a refusal or an unreadable form,
 * and changes without a result are just checked for a refusal. Signals, performance, backtests and
 * formula checks are handed on as they come. Creating a strategy is the longest path: it maps the
 * draft, sends it and logs each stage.
 */
import type { BacktestRequest, StrategyDraft, StrategyRecord } from '@/core/types/strategies'
import { apiClient } from './client'
import { gateway, route } from './gateway'
import { toStrategyBody } from './strategyBody'
import { logStrategyCreation } from './strategyCreationLog'
import { requireAccepted, strategyIn, strategyListIn } from './strategyReplies'
import { createStrategyRoutes, type FormulaCheck } from './strategyRoutes'

const PATH = '/api/v1/strategies'
const routes = createStrategyRoutes(gateway)

export const strategiesService = {
  async getAllStrategies(): Promise<StrategyRecord[]> {
    return strategyListIn(await routes.getStrategies())
  },

  async getStrategies(): Promise<StrategyRecord[]> {
    // Named through the object, not `this`, so the method still works when it is passed around on
    // its own.
    return strategiesService.getAllStrategies()
  },

  async getUserStrategies(userId: string | number): Promise<StrategyRecord[]> {
    return strategyListIn(await gateway.get(route`/api/v1/strategies/user/${userId}`))
  },

  async getStrategy(strategyId: string | number): Promise<StrategyRecord> {
    return strategyIn(await routes.getStrategyDetails(strategyId))
  },

  /** Resolves with the strategy as the gateway saved it. */
  async createStrategy(draft: StrategyDraft): Promise<StrategyRecord> {
    // Started before the mapping, so the durations count from here and all lines of this call
    // carry one id.
    const log = logStrategyCreation(PATH)
    const body = toStrategyBody(draft)
    log.sending(draft, body)
    // The log needs status and headers, so this takes the client's whole response. A creation that
    // is sent twice could save two strategies, hence the option.
    const sent = apiClient.post<unknown>(PATH, body, { avoidsResending: true })
    // This catch covers the request alone. A reply that arrives but can't be used is logged
    // further down, so a failure is never logged under both headings.
    const reply = await sent.catch((error: unknown) => {
      log.failed(error, body)
      throw error
    })
    log.answered(reply)
    try {
      const strategy = strategyIn(reply.data)
      // A bare strategy is returned as the very object that came in, a wrapped one as its inner
      // data, so identity tells the two forms apart.
      log.recognised(strategy === reply.data ? 'strategy' : 'envelope')
      return strategy
    } catch (error) {
      // Refusals land here too, because strategyIn checks for them before it looks for a strategy.
      log.unrecognised(reply.data)
      throw error
    }
  },

  /** Resolves with the strategy as it is now. */
  async updateStrategy(strategyId: string | number, updates: object): Promise<StrategyRecord> {
    // The updates go out as given, without the defaults that a new draft gets.
    return strategyIn(await gateway.put(route`/api/v1/strategies/${strategyId}`, updates))
  },

  async deleteStrategy(strategyId: string | number): Promise<void> {
    // A reply that is no record, such as an empty body, counts as accepted.
    requireAccepted(await gateway.delete(route`/api/v1/strategies/${strategyId}`))
  },

  async activateStrategy(strategyId: string | number): Promise<void> {
    requireAccepted(await gateway.put(route`/api/v1/strategies/${strategyId}/activate`))
  },

  async deactivateStrategy(strategyId: string | number): Promise<void> {
    requireAccepted(await gateway.put(route`/api/v1/strategies/${strategyId}/deactivate`))
  },

  async getStrategySignals(strategyId: string): Promise<unknown> {
    return gateway.get(route`/api/v1/strategies/${strategyId}/signals`)
  },

  async getStrategyPerformance(strategyId: string): Promise<unknown> {
    return gateway.get(route`/api/v1/strategies/${strategyId}/performance`)
  },

  async runBacktest(request: BacktestRequest): Promise<unknown> {
    return gateway.post('/api/v1/strategies/backtest', request)
  },

  async getBacktestResults(jobId: string): Promise<unknown> {
    return gateway.get(route`/api/v1/strategies/backtest/${jobId}`)
  },

  async validateLogic(logic: string): Promise<FormulaCheck> {
    return routes.validateLogic(logic)
  },
}
