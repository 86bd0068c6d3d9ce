/*
 * Reads health, status, metrics and logs from the gateway, and answers the connection calls
 * locally without sending anything. The gateway replies are handed on unread, so a caller has to
 * judge their content itself.
 */
import type { HealthReply } from '@/core/types/health'
import { gateway } from './gateway'

export const systemService = {
  async getHealthCheck(): Promise<HealthReply> {
    return gateway.get('/api/v1/system/health')
  },

  async getSystemHealth(): Promise<HealthReply> {
    // This and `getHealth` are further names for the same request, so a change to `getHealthCheck`
    // reaches all three.
    return systemService.getHealthCheck()
  },

  async getHealth(): Promise<HealthReply> {
    return systemService.getHealthCheck()
  },

  async getStatus(): Promise<unknown> {
    return gateway.get('/api/v1/system/status')
  },

  async getConnectionStatus(): Promise<unknown> {
    return gateway.get('/api/v1/connection/status')
  },

  async getPerformanceMetrics(): Promise<unknown> {
    return gateway.get('/api/v1/performance/metrics')
  },

  async getLogs(): Promise<unknown> {
    return gateway.get('/api/v1/logs')
  },

  async clearLogs(): Promise<unknown> {
    return gateway.delete('/api/v1/logs')
  },

  /** Connections are the client's own affair; the gateway keeps no register of them. */
  updateConnectionStatus<Status>(
    id: string,
    status: Status,
  ): Promise<{ id: string; status: Status }> {
    // Nothing is stored: the values are logged and echoed in a resolved promise. An object as
    // status would print as [object Object], although it is returned intact.
    console.log(`Connection ${id} status updated to: ${String(status)}`)
    return Promise.resolve({ id, status })
  },

  registerConnection<Config>(id: string, config: Config): Promise<{ id: string; config: Config }> {
    // The config is passed as a separate argument, so the console shows its members.
    console.log(`Connection ${id} registered:`, config)
    return Promise.resolve({ id, config })
  },
}
