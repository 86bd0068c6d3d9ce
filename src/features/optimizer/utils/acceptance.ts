/*
 * Reads and writes the decision on an optimization result, which a job carries both in persistence
 * and in result. Reading prefers persistence; writing updates both, so the two agree afterwards.
 */
import type { Acceptance, OptimizationJob } from './optimizationJob'

/** What became of a result: the user's decision or the gateway's. */
export function acceptanceStatus({ persistence, result }: OptimizationJob): string | null {
  const told = persistence?.acceptance_status || result?.acceptance_status
  if (told) return told
  if (persistence?.strategy_updated || result?.strategy_updated) return 'auto_accepted'
  return persistence?.acceptance_pending || result?.acceptance_pending ? 'pending' : null
}

/** Whether the user still has to say what becomes of the strategy. */
export function awaitsDecision(job: OptimizationJob): boolean {
  const { status, job_id, persistence, result } = job
  if (status !== 'completed' || !job_id) return false
  const decision = acceptanceStatus(job)
  if (['accepted', 'auto_accepted', 'rejected'].includes(decision ?? '')) return false
  // Still needed after the status check: a status of pending is returned before the flag is looked
  // at, so both can occur together.
  if (persistence?.strategy_updated || result?.strategy_updated) return false
  // Without any status, an optimized strategy or its metrics are enough to ask the user.
  return decision === 'pending' || Boolean(result?.optimized_strategy ?? result?.optimized_metrics)
}

/**
 * Returns a copy and leaves the given job untouched.
 */
export function withDecision(job: OptimizationJob, decision: Acceptance): OptimizationJob {
  return {
    ...job,
    persistence: { ...job.persistence, ...decision },
    result: { ...job.result, ...decision },
  }
}
