/*
 * Reports the market's status and health and lists the instruments. Open sessions are worked out
 * from the UTC hour of the gateway's clock; the instrument list alone asks for a signed-in user.
 */
import type { Area } from '../context'
import { INSTRUMENTS } from '../market/instruments'

// Hours (UTC) in which the great trading centres are at work.
const SESSIONS = [
  { name: 'Sydney', from: 21, to: 6 },
  { name: 'Tokyo', from: 0, to: 9 },
  { name: 'London', from: 7, to: 16 },
  { name: 'New York', from: 12, to: 21 },
]

export const market: Area = (app, { now, requireUser }) => {
  app.get('/api/v1/market/status', () => {
    const time = new Date(now())
    const hour = time.getUTCHours()
    // A session whose start is later than its end runs over midnight, so either side of it counts.
    // At 23 Sydney is open because 23 >= 21, and at 3 because 3 < 6. The end hour itself is
    // excluded: at 21 New York has closed and Sydney has opened.
    const open = SESSIONS.filter(({ from, to }) =>
      from < to ? hour >= from && hour < to : hour >= from || hour < to,
    )
    return {
      status: 'open',
      sessions: open.map(({ name }) => name),
      server_time: time.toISOString(),
    }
  })

  app.get('/api/v1/market/health', () => ({
    status: 'healthy',
    services: { providers: { oanda: { available: true }, tick_stream: { available: true } } },
    details: { instruments: INSTRUMENTS.length, last_tick: new Date(now()).toISOString() },
  }))

  app.get('/api/v1/instruments', (request) => {
    requireUser(request)
    return {
      instruments: INSTRUMENTS.map(({ code, digits, pip }) => ({
        name: code,
        display_name: code.replace('_', '/'),
        type: 'CURRENCY',
        precision: digits,
        pip_size: pip,
      })),
    }
  })
}
