import type { StrategyParameters, StrategyRecord } from '@/core/types/strategies'
import type { InstrumentCode } from '@/core/utils/pairs'

export type JobStatus = 'running' | 'completed' | 'failed'
export type Metrics = Record<string, number | null>

/** Whether a result replaced the strategy it started from, or waits for the user to say so. */
export interface Acceptance {
  strategy_updated?: boolean
  acceptance_status?: string
  acceptance_pending?: boolean
}

interface StrategyReview {
  skipped?: boolean
  review?: StrategyReview
  summary?: string
  notes?: unknown[]
  primary_failure_modes?: unknown[]
}

/** What a run found, as the gateway sends it: older and newer ones name some fields differently. */
export interface OptimizationResult extends Acceptance {
  original_metrics?: Metrics
  baseline_metrics?: Metrics
  optimized_metrics?: Metrics
  best_metrics?: Metrics
  /** Change per metric in percent. */
  improvement?: Record<string, unknown>
  original_strategy?: StrategyRecord
  optimized_strategy?: StrategyRecord
  original_parameters?: StrategyParameters
  optimized_parameters?: StrategyParameters
  strategy_id?: string
  saved_strategy_id?: string
  iterations?: number
  tests_run?: number
  convergence_reason?: string
  recommendations?: unknown[]
  plateau_summary?: unknown
  llm_summary?: string
  strategy_llm_review?: StrategyReview
  llm_review?: StrategyReview
  job_id?: string
  error?: string
}

export interface OptimizeStrategyReply {
  success?: boolean
  job_id?: string
  status?: string
  error?: string
  result?: OptimizationResult
  persistence?: Acceptance
}

export interface OptimizationJob {
  client_job_id: string
  /** The gateway's id; none until it has accepted the job. */
  job_id: string | null
  status: JobStatus
  strategy_id: string
  strategy_name: string
  instrument?: InstrumentCode
  timeframe?: string
  started_at: string
  completed_at: string | null
  backgrounded: boolean
  noticeDismissed: boolean
  /** Seen by the user; such jobs are in the history. */
  acknowledged: boolean
  result: OptimizationResult | null
  error: string | null
  persistence: Acceptance | null
  /** The whole final reply, for whoever waits for it; it isn't stored. */
  response?: OptimizeStrategyReply | null
  progress_percent: number
  progress_detail: string | null
  current_iteration: number | null
  max_iterations: number | null
}
