import type { Area } from '../context'

const BATCHES_KEPT = 200

/** Takes in what browsers log, also before anyone has signed in. */
export const logs: Area<{ frontendLogs: unknown[] }> = (app) => {
  const frontendLogs: unknown[] = []

  app.post('/api/v1/logs/frontend', (request, reply) => {
    frontendLogs.push(request.body)
    if (frontendLogs.length > BATCHES_KEPT) frontendLogs.shift()
    return reply.code(204).send()
  })

  app.post('/api/v1/frontend-logs', (request, reply) => {
    frontendLogs.push(request.body)
    return reply.code(204).send()
  })

  return { frontendLogs }
}
