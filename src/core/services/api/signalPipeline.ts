/*
 * Reads signals and recent activity from the signal pipeline. It builds its own gateway on
 * `signalPipelineClient`, so that client's settings apply here and not those of `apiClient`.
 * Queries are passed on as given: axios omits undefined fields but sends an explicit false.
 */
import { signalPipelineClient } from './client'
import { createGateway } from './gateway'

export interface PipelineSignalQuery {
  limit?: number
  hours_ago?: number
  symbol?: string
  timeframe?: string
  /** Several, joined by commas. */
  status?: string
  include_strategy_name?: boolean
  include_llm_fields?: boolean
  include_forex_agent_response?: boolean
}

const pipeline = createGateway(signalPipelineClient)

export const signalPipelineService = {
  async getRealtimeActivity(): Promise<unknown> {
    return pipeline.get('/api/v1/signals/realtime/activity')
  },

  async getRecentSignals(query?: PipelineSignalQuery): Promise<unknown> {
    return pipeline.get('/api/v1/signals/recent', query)
  },

  /** What passed the veto and the filters: the feed that automated trading executes. */
  async getExecutableSignals(query?: PipelineSignalQuery): Promise<unknown> {
    return pipeline.get('/api/v1/signals/executable', query)
  },
}
