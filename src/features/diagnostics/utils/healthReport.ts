/*
 * Turns the state of the monitored services into summary figures and a JSON report.
 */
import type { MonitoredService } from './monitoredServices'

export function summarise(services: readonly MonitoredService[]) {
  const healthy = services.filter(({ status }) => status === 'healthy')
  // Failed checks stay out of the mean, so a timeout does not distort it: 100 and 201 ms give 151.
  // Services still unknown are in neither count.
  const time = healthy.reduce((sum, { responseTime }) => sum + responseTime, 0)
  return {
    healthy: healthy.length,
    unhealthy: services.filter(({ status }) => status === 'error').length,
    averageResponseTime: healthy.length > 0 ? Math.round(time / healthy.length) : 0,
  }
}

/** What an operator can hand on: a file named by its UTC day. */
export function createHealthReport(services: readonly MonitoredService[], now = new Date()) {
  // One moment serves both the content and the file name, so their days agree.
  const timestamp = now.toISOString()
  const report = {
    timestamp,
    services: services.map((service) => ({
      name: service.name,
      displayName: service.displayName,
      status: service.status,
      responseTime: service.responseTime,
      lastCheck: service.lastCheck?.toISOString() ?? null,
      error: service.error,
    })),
    summary: summarise(services),
  }
  return {
    fileName: `health-report-${timestamp.slice(0, 10)}.json`,
    text: JSON.stringify(report, null, 2),
  }
}
