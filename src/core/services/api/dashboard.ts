/*
 * Sends the dashboard's requests through the shared `gateway` and returns the reply bodies
 * unchanged. The health check and the news are passed on to the system and analysis services,
 * which know their own paths. Shorter names such as `getSummary` call their counterpart through
 * the constant `dashboardService` rather than `this`, so they still work when a caller detaches
 * them from the object.
 */
import type { HealthReply } from '@/core/types/health'
import { analysisService } from './analysis'
import { gateway } from './gateway'
import { systemService } from './system'

export interface RiskSettingsReply {
  status?: string
  data?: unknown
  [field: string]: unknown
}

export interface ShadowAccountQuery {
  account_key?: string
  closes_limit?: number
  snapshots_limit?: number
}

export const dashboardService = {
  async getDashboardSummary(symbol?: string): Promise<unknown> {
    // An empty symbol becomes undefined, which axios leaves out of the query, so '' and no
    // argument send the same request.
    return gateway.get('/api/v1/dashboard/summary', { symbol: symbol || undefined })
  },

  async getSummary(): Promise<unknown> {
    return dashboardService.getDashboardSummary()
  },

  async getDashboardHealth(): Promise<HealthReply> {
    return gateway.get('/api/v1/dashboard/health')
  },

  async getHealth(): Promise<HealthReply> {
    return dashboardService.getDashboardHealth()
  },

  async getHealthCheck(): Promise<HealthReply> {
    return systemService.getHealthCheck()
  },

  async getNews(): Promise<unknown> {
    return analysisService.getNews()
  },

  async getRiskSummary(): Promise<unknown> {
    return gateway.get('/api/v1/dashboard/risk/summary')
  },

  async getRiskAlerts(): Promise<unknown> {
    return gateway.get('/api/v1/dashboard/risk/alerts')
  },

  async getRiskSettings(): Promise<RiskSettingsReply> {
    return gateway.get('/api/v1/dashboard/risk/settings')
  },

  async updateRiskSettings(settings: object): Promise<RiskSettingsReply> {
    return gateway.put('/api/v1/dashboard/risk/settings', settings)
  },

  async getPortfolioPerformance(period = '30d'): Promise<unknown> {
    return gateway.get('/api/v1/dashboard/portfolio/performance', { period })
  },

  /** The account on which the AI trades without money. */
  async getAiShadowAccountSummary(query: ShadowAccountQuery = {}): Promise<unknown> {
    // `??` replaces null and undefined alone: a closes_limit of 0 is sent as 0, not as 25.
    return gateway.get('/api/v1/ai-shadow-account/summary', {
      account_key: query.account_key ?? 'default_ai',
      closes_limit: query.closes_limit ?? 25,
      snapshots_limit: query.snapshots_limit ?? 48,
    })
  },

  async analyzeMomTrade(trade: object): Promise<unknown> {
    // The default stands before the spread so that the trade can override it: { order_type:
    // 'LIMIT' } is sent as LIMIT.
    return gateway.post('/api/v1/mom/analyze', { order_type: 'MARKET', ...trade })
  },

  async recordMomDecision(decision: object): Promise<unknown> {
    return gateway.post('/api/v1/mom/decisions', decision)
  },
}
