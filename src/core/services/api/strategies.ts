import type { BacktestRequest, StrategyDraft } from '@/core/types/strategies'
import { isRecord } from '@/core/utils/storage'
import { apiClient } from './client'
import { gateway, route } from './gateway'
import { toStrategyBody } from './strategyBody'
import { logStrategyCreation } from './strategyCreationLog'
import { createStrategyRoutes, type FormulaCheck } from './strategyRoutes'

const PATH = '/api/v1/strategies'
const routes = createStrategyRoutes(gateway)

export const strategiesService = {
  async getAllStrategies(): Promise<unknown[]> {
    return listIn(await routes.getStrategies())
  },

  async getStrategies(): Promise<unknown[]> {
    return strategiesService.getAllStrategies()
  },

  async getUserStrategies(userId: string): Promise<unknown[]> {
    return listIn(await gateway.get(route`/api/v1/strategies/user/${userId}`))
  },

  async getStrategy(strategyId: string): Promise<unknown> {
    return routes.getStrategyDetails(strategyId)
  },

  /** Resolves with the strategy as the gateway saved it. */
  async createStrategy(draft: StrategyDraft): Promise<Record<string, unknown>> {
    const log = logStrategyCreation(PATH)
    const body = toStrategyBody(draft)
    log.sending(draft, body)
    const reply = await apiClient.post<unknown>(PATH, body).catch((error: unknown) => {
      log.failed(error, body)
      throw error
    })
    log.answered(reply)
    return savedStrategy(reply.data, log)
  },

  async updateStrategy(strategyId: string, updates: object): Promise<unknown> {
    return gateway.put(route`/api/v1/strategies/${strategyId}`, updates)
  },

  async deleteStrategy(strategyId: string): Promise<void> {
    await gateway.delete(route`/api/v1/strategies/${strategyId}`)
  },

  async activateStrategy(strategyId: string): Promise<unknown> {
    return gateway.put(route`/api/v1/strategies/${strategyId}/activate`)
  },

  async deactivateStrategy(strategyId: string): Promise<unknown> {
    return gateway.put(route`/api/v1/strategies/${strategyId}/deactivate`)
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

function listIn(reply: unknown): unknown[] {
  const list = isRecord(reply) && reply.status === 'success' ? reply.data : reply
  return Array.isArray(list) ? list : []
}

function savedStrategy(
  reply: unknown,
  log: ReturnType<typeof logStrategyCreation>,
): Record<string, unknown> {
  if (isRecord(reply) && reply.status === 'success' && isRecord(reply.data)) {
    log.recognised('envelope')
    return reply.data
  }
  if (isRecord(reply) && (reply.id || reply.strategy_id)) {
    log.recognised('strategy')
    return reply
  }
  log.unrecognised(reply)
  throw new Error('Invalid response format from backend')
}
