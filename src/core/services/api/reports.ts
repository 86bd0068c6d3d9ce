/*
 * Fetches an account's trade report and has it regenerated, both through `brokerGateway`. Fetching
 * sets its own limit of 90 seconds, while regenerating keeps the client's setting.
 */
import { brokerGateway, route } from './gateway'

const REPORT_TIMEOUT_MS = 90_000

export const reportsService = {
  async getTradesGateAndExitReport(
    accountId: string,
    n = 10,
    days = 14,
    signalHours = 168,
  ): Promise<unknown> {
    return brokerGateway.get(
      route`/api/v1/user/accounts/${accountId}/reports/trades-gate-and-exit`,
      { n, days, signal_hours: signalHours },
      { timeout: REPORT_TIMEOUT_MS },
    )
  },

  async regenerateTradesReport(accountId: string): Promise<unknown> {
    return brokerGateway.post(route`/api/v1/user/accounts/${accountId}/reports/regenerate`)
  },
}
