/*
 * Requests the indicators, the strategy list and signals generated from strategies through the
 * shared `gateway`, returning each body as it comes. The health check is passed on to
 * `issStrategyService`, where its path is written.
 */
import type { HealthReply } from '@/core/types/health'
import { gateway } from './gateway'
import { issStrategyService } from './issStrategyService'

export const indicatorSignalService = {
  async getIndicators(): Promise<unknown> {
    return gateway.get('/api/v1/iss/indicators')
  },

  async getStrategies(): Promise<unknown> {
    return gateway.get('/api/v1/iss/strategies/list')
  },

  async generateStrategySignals(request: object): Promise<unknown> {
    return gateway.post('/api/v1/iss/signals/generate_strategy_based', request)
  },

  async getDebugStrategies(): Promise<unknown> {
    return gateway.get('/api/v1/iss/debug/strategies')
  },

  async getHealth(): Promise<HealthReply> {
    return issStrategyService.checkHealth()
  },
}
