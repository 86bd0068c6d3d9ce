/*
 * Reports health without asking for a user. All routes share one `health` function, whose changing
 * figures come from the gateway's clock alone.
 */
import { asksForPage } from '../client'
import type { Area } from '../context'
import { GatewayError } from '../errors'

/** Behind the gateway, each with a health of its own. */
const SERVICES = [
  'signal_pipeline',
  'strategy',
  'indicator_signal',
  'forex_agent',
  'ml_trading',
  'ml_training',
  'broker_execution',
  'fundamental_data',
]

export const system: Area = (app, { now }) => {
  // Read once, when the area is set up, so uptime counts from then: 90,400 ms later it reads 90
  // seconds.
  const started = now()
  const health = () => ({
    status: 'healthy',
    details: {
      version: '2.0.0',
      uptime_seconds: Math.round((now() - started) / 1000),
      services: { database: { status: 'up' }, cache: { status: 'up' } },
    },
    timestamp: new Date(now()).toISOString(),
  })

  app.get('/api/v1/system/health', health)
  app.get<{ Params: { service: string } }>('/api/v1/health/:service', ({ params }) => {
    // The reply doesn't name the service, so without this check a mistyped name would seem
    // healthy.
    if (!SERVICES.includes(params.service)) throw new GatewayError(404, 'Unknown service')
    return health()
  })
  // The client has a page of the same address.
  app.get('/health', (request, reply) =>
    asksForPage(request) ? reply.callNotFound() : reply.send(health()),
  )
}
