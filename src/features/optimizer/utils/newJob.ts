/*
 * Builds the job record that is shown and followed from the moment a directive is sent. It starts
 * as running, with no gateway id, no result and zero progress, and later replies fill it in.
 */
import type { OptimizationJob } from './optimizationJob'
import { DEFAULT_MAX_ITERATIONS, type OptimizerDirective } from './optimizerDirective'

/** A job as it is before the gateway has answered. */
export function newJob(directive: OptimizerDirective, name: string | undefined): OptimizationJob {
  const { creation_only: isCreationOnly, constraints, directive_profile: profile } = directive
  const requested = constraints.max_iterations > 0 ? constraints.max_iterations : null
  // A run that only creates has no iterations. Otherwise a positive request wins: 15 stays 15,
  // while 0 becomes the default 11.
  const budget = isCreationOnly ? 0 : (requested ?? DEFAULT_MAX_ITERATIONS)
  const unnamed = profile === 'create_strategy' ? 'AI Strategy Creation' : 'Strategy'
  // One clock reading serves both the client id and the start time, so the two agree.
  const now = new Date()
  return {
    client_job_id: `client_${now.getTime()}`,
    job_id: null,
    status: 'running',
    strategy_id: directive.strategy_id ?? '',
    strategy_name: name || directive.strategy_id || unnamed,
    instrument: directive.instrument,
    timeframe: directive.timeframe,
    started_at: now.toISOString(),
    completed_at: null,
    backgrounded: false,
    noticeDismissed: false,
    acknowledged: false,
    result: null,
    error: null,
    persistence: null,
    response: null,
    progress_percent: 0,
    progress_detail: isCreationOnly ? 'Creating strategy…' : `Starting… (0/${budget})`,
    current_iteration: 0,
    max_iterations: budget,
  }
}
