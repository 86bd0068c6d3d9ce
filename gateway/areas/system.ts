import { asksForPage } from '../client'
import type { Area } from '../context'

export const system: Area = (app, { now }) => {
  const started = now()
  const health = () => ({
    status: 'healthy',
    details: { uptime_seconds: Math.round((now() - started) / 1000) },
    timestamp: new Date(now()).toISOString(),
  })

  app.get('/api/v1/system/health', health)
  // The client has a page of the same address.
  app.get('/health', (request, reply) =>
    asksForPage(request) ? reply.callNotFound() : reply.send(health()),
  )
}
