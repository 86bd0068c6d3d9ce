import type { OptimizationResult, OptimizeStrategyReply } from './optimizationJob'

const FAILED = 'Optimization failed'
const NOT_FOUND = 'Job not found'
/** Words of the platform's inner workings, which help no user. */
const INTERNALS = /supabase|strategy service|in memory/i

/** How a run ended, from its final reply. */
export function classifyResponse(reply: OptimizeStrategyReply) {
  const result: OptimizationResult = reply.result ?? {}
  const errorText = reply.error || result.error
  const isFailed =
    reply.success !== true || Boolean(reply.error) || /not found/i.test(errorText ?? '')
  return {
    isFailed,
    result,
    error: isFailed ? errorText || FAILED : null,
    jobId: reply.job_id || result.job_id || null,
  }
}

/** Some runs are answered at once instead of by a job. */
export const hasOutcome = ({ result, success, status }: OptimizeStrategyReply) =>
  (result !== undefined || typeof success === 'boolean') && status !== 'running'

/** A failure in words for the user. */
export function sanitizeOptimizerError(raw: unknown, fallback = FAILED): string {
  const text = textOf(raw)
  if (!text) return fallback
  if (/not[\s_-]?found|no longer available/i.test(text)) return NOT_FOUND
  if (!INTERNALS.test(text)) return text
  return /job/i.test(text) && /not/i.test(text) ? NOT_FOUND : fallback
}

function textOf(raw: unknown): string {
  if (typeof raw === 'string') return raw.trim()
  return raw ? JSON.stringify(raw) : ''
}
