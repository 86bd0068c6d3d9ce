/*
 * Reads current and archived strategies, their parameters, the registry's statistics and its
 * health through the shared `gateway`. Ids go into paths through `route`, and both listings build
 * their query with `filterQuery`, so they treat blank filters alike.
 */
import type { HealthReply } from '@/core/types/health'
import { gateway, route } from './gateway'

export interface RegistryFilters {
  category?: string
  status?: string
  instrument?: string
  timeframe?: string
}

/**
 * Blank filters become undefined and axios drops them: { category: 'trend', status: '' } is sent
 * as ?category=trend. Naming the four fields also keeps other properties of the caller's object
 * out of the query.
 */
const filterQuery = ({ category, status, instrument, timeframe }: RegistryFilters) => ({
  category: category || undefined,
  status: status || undefined,
  instrument: instrument || undefined,
  timeframe: timeframe || undefined,
})

/** The registry of built-in strategies. */
export const issStrategyService = {
  async getStrategies(filters: RegistryFilters = {}): Promise<unknown> {
    return gateway.get('/api/v1/iss/strategies', filterQuery(filters))
  },

  async getStrategy(strategyId: string): Promise<unknown> {
    return gateway.get(route`/api/v1/iss/strategies/${strategyId}`)
  },

  async getArchivedStrategies(filters: RegistryFilters = {}): Promise<unknown> {
    return gateway.get('/api/v1/iss/strategies/archive', filterQuery(filters))
  },

  async getArchivedStrategy(strategyId: string): Promise<unknown> {
    return gateway.get(route`/api/v1/iss/strategies/archive/${strategyId}`)
  },

  async getRegistryStats(): Promise<unknown> {
    return gateway.get('/api/v1/iss/strategies/registry/stats')
  },

  async getStrategyParameters(strategyId: string): Promise<Record<string, unknown>> {
    const reply = await gateway.get<{ parameters?: Record<string, unknown> }>(
      route`/api/v1/iss/strategies/${strategyId}/parameters`,
    )
    // A body without `parameters` counts as a strategy that has none, so callers can go through
    // the result without a check.
    return reply.parameters ?? {}
  },

  async checkHealth(): Promise<HealthReply> {
    return gateway.get('/api/v1/iss/health')
  },
}
