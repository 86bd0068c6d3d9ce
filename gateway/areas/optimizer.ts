/*
 * Starts optimization jobs, reports their progress and records whether the user accepts or rejects
 * the result. Jobs are looked up among those of the signed-in user, so another user's id is simply
 * not found. A status request also moves its job forward, and only a completed job can be decided
 * on. The decision is written into the job's own response, where later status requests show it.
 */
import type { Area } from '../context'
import { GatewayError } from '../errors'
import { textIn, type Fields } from '../fields'
import { createOptimizer, jobsOf, type Job } from '../optimizer/jobs'
import type { User } from '../users'

const directiveBody = {
  type: 'object',
  required: ['instrument', 'timeframe'],
  properties: { instrument: { type: 'string' }, timeframe: { type: 'string' } },
}
const jobBody = {
  type: 'object',
  required: ['job_id'],
  properties: { job_id: { type: 'string' } },
}

/** Jobs that search for better strategies while their users do something else. */
export const optimizer: Area = (app, context) => {
  const { requireUser } = context
  const { start, advance, accept } = createOptimizer(context)

  app.post<{ Body: Fields }>(
    '/api/v1/tools/optimize-strategy',
    { schema: { body: directiveBody } },
    (request) => {
      const job = start(requireUser(request), request.body)
      return { success: true, status: 'running', job_id: job.id }
    },
  )

  app.get<{ Querystring: { job_id?: string } }>('/api/v1/tools/optimizer-status', (request) => {
    const user = requireUser(request)
    const job = jobsOf(user)[request.query.job_id ?? '']
    // An unknown id is an ordinary answer here, not an error as in the accept and reject routes.
    if (!job) return { success: false, status: { status: 'not_found' } }
    // Must come before the reply is built, which reads the fields of the job that this call may
    // change.
    advance(user, job)
    return {
      success: true,
      status: {
        status: job.status,
        current_iteration: job.done,
        max_iterations: job.iterations,
        phase: job.strategyId ? 'Optimizing' : 'Creating strategy',
      },
      response: job.response,
    }
  })

  for (const [action, isAccepted] of [
    ['accept', true],
    ['reject', false],
  ] as const) {
    app.post<{ Body: { job_id: string } }>(
      `/api/v1/tools/optimize-strategy/${action}`,
      { schema: { body: jobBody } },
      (request) => {
        const user = requireUser(request)
        return decide(user, findJob(user, request.body.job_id), isAccepted)
      },
    )
  }

  /** Asked again, it answers again without doing anything twice. */
  function decide(user: User, job: Job, isAccepted: boolean) {
    const status = isAccepted ? 'accepted' : 'rejected'
    // The response can be taken as present because findJob lets only completed jobs through.
    const persistence = job.response!.persistence as Fields
    const known = textIn(persistence.acceptance_status)
    if (known && known !== status) throw new GatewayError(409, `This result was ${known}`)
    // Runs only for the first acceptance. Accepting twice calls accept once and the second answer
    // has no message; rejecting afterwards ends in the 409 above. The status is written after this
    // call, so if accept throws, the job stays undecided and can be tried again.
    const message = isAccepted && !known ? accept(user, job) : undefined
    Object.assign(persistence, {
      strategy_updated: isAccepted,
      acceptance_status: status,
      acceptance_pending: false,
    })
    return { success: true, acceptance_status: status, message }
  }
}

function findJob(user: User, id: string): Job {
  const job = jobsOf(user)[id]
  // A job still running gets the same 404 as one that does not exist.
  if (job?.status !== 'completed') throw new GatewayError(404, 'Job not found')
  return job
}
