/*
 * Turns the gateway's replies about an optimization job into partial changes for the caller to
 * merge into that job. A polled reply is first sorted by its status word into lost, running or
 * ended; progress is worked out for the last two, and an ended job gets its outcome laid over
 * that. A final reply that came without polling goes straight to the outcome step. Nothing here
 * alters the job passed in, which serves as the fallback for figures a reply leaves out.
 */
import type { Metrics, OptimizationJob, OptimizeStrategyReply } from './optimizationJob'
import { classifyResponse, sanitizeOptimizerError } from './optimizerReply'

/**
 * Counts, percentage and metrics can each come under two names, and any field may be missing, so
 * the readers below try them in a fixed order.
 */
interface StatusBlock {
  status?: string
  max_iterations?: number
  total_iterations?: number
  current_iteration?: number
  progress_percent?: number
  progress?: number
  progress_detail?: string
  phase?: string
  error?: string
  original_metrics?: Metrics
  best_metrics?: Metrics
  optimized_metrics?: Metrics
  iterations?: number
  convergence_reason?: string
}

export interface OptimizerStatusReply {
  success?: boolean
  status?: StatusBlock | null
  /** The final reply, once the job has ended. */
  response?: OptimizeStrategyReply | null
}

type JobChange = Partial<OptimizationJob>

/**
 * The empty word is listed because a reply without a status block or status is read as one.
 */
const UNKNOWN_WORDS = ['', 'unknown', 'not_found']
/**
 * These words matter only when a final reply is attached: they keep the job running in spite of
 * it.
 */
const RUNNING_WORDS = ['running', 'submitted', 'pending', 'queued', 'starting']
const COMPLETED_WORDS = ['completed', 'complete', 'success', 'succeeded', 'done', 'finished']
/**
 * A job has no status of its own for a cancellation or a timeout, so all these words end as
 * "failed".
 */
const FAILED_WORDS = [
  'failed',
  'failure',
  'error',
  'cancelled',
  'canceled',
  'aborted',
  'stopped',
  'terminated',
  'killed',
  'interrupted',
  'timeout',
  'timed_out',
  'expired',
]
/** The gateway's percentage right after a start, which the iterations soon outrun. */
const KICKOFF_PERCENT = 5.5

/** What a reply about a running job changes; an ended one comes with its `completed_at`. */
export function readJobStatus(job: OptimizationJob, reply: OptimizerStatusReply): JobChange {
  const block = reply.status ?? {}
  const word = String(block.status ?? '').toLowerCase()
  // This comes before all else, so a final reply attached to a lost job isn't read.
  if (reply.success === false || UNKNOWN_WORDS.includes(word)) return failed('Job not found')

  const progress = readProgress(job, block)
  const saysFailed = FAILED_WORDS.includes(word)
  // An unlisted word such as "archived" ends the job only if a final reply comes with it; alone it
  // counts as running.
  const hasEnded =
    saysFailed ||
    COMPLETED_WORDS.includes(word) ||
    (Boolean(reply.response) && !RUNNING_WORDS.includes(word))
  if (!hasEnded) return progress
  // The end is spread last, so a completed job shows 100 whatever the iterations say. A failed one
  // keeps the percentage it had reached.
  return { ...progress, ...readEnd(job, block, reply.response, saysFailed) }
}

/** How a job ends by its final reply, also by one that came at once. */
export function endedBy(reply: OptimizeStrategyReply, job: OptimizationJob): JobChange {
  // With an empty block, only the reply itself can make this a failure.
  return readEnd(job, {}, reply, false)
}

export function failed(error: string): JobChange {
  return { ...ended(), status: 'failed', error, progress_detail: error }
}

function readEnd(
  job: OptimizationJob,
  block: StatusBlock,
  reply: OptimizeStrategyReply | null | undefined,
  saysFailed: boolean,
): JobChange {
  const outcome = reply && classifyResponse(reply)
  const found = {
    job_id: outcome?.jobId ?? job.job_id,
    result: outcome?.result ?? resultIn(block, job),
    persistence: reply?.persistence ?? null,
    response: reply ?? null,
  }
  // A failure outranks a completed word: "completed" with the error "No data" ends as failed.
  if (saysFailed || block.error || outcome?.isFailed) {
    // `||` also passes over empty texts. The final reply's own error comes first.
    const reason = outcome?.error || block.error || block.progress_detail
    return { ...found, ...failed(sanitizeOptimizerError(reason)) }
  }
  return {
    ...found,
    ...ended(),
    status: 'completed',
    error: null,
    progress_percent: 100,
    progress_detail: 'Optimization complete',
  }
}

const ended = () => ({ completed_at: new Date().toISOString() })

function resultIn(block: StatusBlock, job: OptimizationJob) {
  return {
    original_metrics: block.original_metrics ?? {},
    optimized_metrics: block.best_metrics ?? block.optimized_metrics ?? {},
    iterations: block.iterations ?? block.current_iteration,
    convergence_reason: block.convergence_reason,
    job_id: job.job_id ?? undefined,
  }
}

function readProgress(job: OptimizationJob, block: StatusBlock): JobChange {
  const budget =
    positive(block.max_iterations) ?? positive(block.total_iterations) ?? job.max_iterations
  // A zero count isn't taken from the reply, so it can't reset an iteration the job already has.
  const iteration = positive(block.current_iteration) ?? job.current_iteration
  const isCounted = iteration !== null && budget !== null
  return {
    max_iterations: budget,
    current_iteration: iteration,
    progress_percent: resolveProgressPercent(block, job, progressFromIterations(iteration, budget)),
    progress_detail: isCounted
      ? `Iteration ${iteration}/${budget}`
      : block.progress_detail || block.phase || job.progress_detail,
  }
}

/** Keeps clear of the start (0) and the end (100). */
function progressFromIterations(iteration: number | null, budget: number | null): number | null {
  // Without a finished iteration there is no estimate, so a fresh job stays at 0 instead of
  // jumping to 4.
  if (!iteration || !budget) return null
  return Math.min(96, Math.max(4, 4 + (iteration / budget) * 92))
}

function resolveProgressPercent(
  block: StatusBlock,
  job: OptimizationJob,
  counted: number | null,
): number {
  const told = toldPercent(block)
  // Without a told percentage the job's last one is the floor: at 30, with 2 of 11 iterations
  // (20.73), it stays 30.
  let percent = told ?? job.progress_percent
  if (counted !== null && (told === null || told < counted || told < KICKOFF_PERCENT)) {
    percent = Math.max(percent, counted)
  }
  return Math.min(100, Math.max(0, percent))
}

function toldPercent({ progress_percent, progress }: StatusBlock): number | null {
  if (typeof progress_percent === 'number') return progress_percent
  if (typeof progress !== 'number') return null
  // A value up to 1 is a share, a larger one already a percentage: 0.3 becomes 30, and 1 becomes
  // 100.
  return progress <= 1 ? progress * 100 : progress
}

const positive = (value: number | undefined) =>
  typeof value === 'number' && value > 0 ? value : null
