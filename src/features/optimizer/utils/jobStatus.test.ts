/*
 * Checks how a gateway reply changes one running job that stands at 0 of 11 iterations. The first
 * table holds replies that leave the job running and compares percentage and detail. The second
 * holds replies that end it and compares status, error and result. Both tables use one helper that
 * wraps a status block in a successful reply, so a row states just what matters to it.
 */
import { describe, expect, it } from 'vitest'
import { readJobStatus, type OptimizerStatusReply } from './jobStatus'
import type { OptimizationJob } from './optimizationJob'

/**
 * The cast permits a partial job. A reply without counts falls back on the 0 and 11 here, which
 * gives "Iteration 0/11".
 */
const running = {
  job_id: 'job_7',
  status: 'running',
  progress_percent: 0,
  progress_detail: 'Running… (0/11)',
  current_iteration: 0,
  max_iterations: 11,
} as OptimizationJob

type Block = OptimizerStatusReply['status']
/**
 * The rest is spread last, so a row can replace `success: true` with false.
 */
const read = (status: Block, rest: Omit<OptimizerStatusReply, 'status'> = {}) =>
  readJobStatus(running, { success: true, status, ...rest })

describe('progress of a job', () => {
  // One of 11 iterations gives 4 + 1/11 × 92 = 12.36. Twelve of 11 would give 104.36 and is held
  // at 96.
  it.each<[Block, number, string]>([
    [{}, 0, 'Iteration 0/11'],
    [{ current_iteration: 1 }, 12.36, 'Iteration 1/11'],
    [{ current_iteration: 12 }, 96, 'Iteration 12/11'],
    [{ current_iteration: 2, progress_percent: 3 }, 20.73, 'Iteration 2/11'],
    [{ current_iteration: 2, progress_percent: 50 }, 50, 'Iteration 2/11'],
    [{ current_iteration: 2, max_iterations: 4, progress_percent: 10 }, 50, 'Iteration 2/4'],
    [{ progress: 0.3 }, 30, 'Iteration 0/11'],
    [{ progress_percent: 150 }, 100, 'Iteration 0/11'],
  ])('%o is %d %%', (status, percent, detail) => {
    // The capital letter shows that the status word is matched in any case.
    const news = read({ status: 'Running', ...status })
    expect(news.progress_percent).toBeCloseTo(percent, 2)
    expect(news).toMatchObject({ progress_detail: detail })
    // A job that still runs must not get an end time.
    expect(news.completed_at).toBeUndefined()
  })
})

describe('end of a job', () => {
  const metrics = { win_rate: 0.6 }

  it.each<[string, ReturnType<typeof read>, Partial<OptimizationJob>]>([
    [
      'a final reply',
      read(
        { status: 'success' },
        { response: { success: true, result: { best_metrics: metrics } } },
      ),
      { status: 'completed', result: { best_metrics: metrics }, progress_percent: 100 },
    ],
    [
      'figures alone',
      read({ status: 'completed', best_metrics: metrics }),
      { status: 'completed', result: { optimized_metrics: metrics } },
    ],
    [
      'a word that nobody knows, with a final reply',
      read({ status: 'archived' }, { response: { success: true } }),
      { status: 'completed' },
    ],
    [
      'an error',
      read({ status: 'completed', error: 'No data' }),
      { status: 'failed', error: 'No data' },
    ],
    [
      'a cancellation',
      read({ status: 'cancelled' }),
      { status: 'failed', error: 'Optimization failed' },
    ],
    [
      'a failed reply',
      read({ status: 'completed' }, { response: { error: 'Too few trades' } }),
      { status: 'failed', error: 'Too few trades' },
    ],
    ['a lost job', read({ status: 'unknown' }), { status: 'failed', error: 'Job not found' }],
    [
      'a job of somebody else',
      read({ status: 'completed' }, { success: false }),
      { status: 'failed', error: 'Job not found' },
    ],
  ])('%s', (_, news, end) => {
    // Only the listed fields are compared, so a row may leave out the rest of the change.
    expect(news).toMatchObject(end)
    expect(news.completed_at).toBeTruthy()
  })
})
