import type { MonitoredService } from './monitoredServices'

export const HEALTH_CHECK_TIMEOUT_MS = 5000

export type ProbeResult = Pick<MonitoredService, 'status' | 'statusText' | 'error'>

/**
 * Asks a service for its health. A request that takes too long is broken off, since it would keep
 * one of the few connections that a browser has for all requests, orders included.
 */
export async function probeService(address: string): Promise<ProbeResult> {
  const signal = AbortSignal.timeout(HEALTH_CHECK_TIMEOUT_MS)
  try {
    const reply = await fetch(address, {
      headers: { Accept: 'application/json' },
      cache: 'no-store',
      signal,
    })
    await reply.body?.cancel()
    if (!reply.ok) return failed('Error', `HTTP ${reply.status}: ${reply.statusText}`)
    // Web servers answer unknown addresses with the application's own page.
    if (reply.headers.get('Content-Type')?.includes('text/html')) {
      return failed('Error', 'Answered by a web page instead of the service')
    }
    return { status: 'healthy', statusText: 'Healthy', error: null }
  } catch (cause) {
    const message = cause instanceof Error ? cause.message : ''
    return failed('Unreachable', signal.aborted ? 'Timeout' : message || 'Connection failed')
  }
}

const failed = (statusText: ProbeResult['statusText'], error: string): ProbeResult => ({
  status: 'error',
  statusText,
  error,
})
