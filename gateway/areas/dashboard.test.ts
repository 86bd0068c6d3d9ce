// @vitest-environment node
import { expect, it } from 'vitest'
import type { DashboardSummary } from '@/features/dashboard/utils/dashboardSummary'
import { createGateway } from '../createGateway'

// A newly registered user is enough here, since the test expects open positions without having
// placed a trade. The summary and the risk route must agree on their number. Asking for another
// pair must leave that number alone, because it belongs to the account, while the sentiment has to
// change with the pair.
it("sums up the user's own account and the pair that was asked for", async () => {
  const gateway = await createGateway()
  const send = async <Reply>(path: string, options?: RequestInit): Promise<Reply> =>
    (await fetch(gateway.url + path, options)).json() as Promise<Reply>
  const { access_token: token } = await send<{ access_token: string }>('/api/v1/auth/register', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ email: 'ann@example.com', password: 'secret' }),
  })
  // Both routes find the user by this token; without the same one on each request the counts would
  // not be about the same account.
  const headers = { authorization: `Bearer ${token}` }
  const summaryOf = (symbol: string) =>
    send<DashboardSummary>(`/api/v1/dashboard/summary?symbol=${symbol}`, { headers })

  const euro = await summaryOf('EUR_USD')
  const risk = await send<{ data: object }>('/api/v1/dashboard/risk/summary', { headers })
  expect(risk.data).toMatchObject({ open_positions: euro.risk_level?.positions })
  expect(euro.risk_level?.positions).toBeGreaterThan(0)
  const pound = await summaryOf('GBP_USD')
  expect(pound.risk_level?.positions).toBe(euro.risk_level?.positions)
  expect(pound.market_sentiment).not.toEqual(euro.market_sentiment)
  await gateway.close()
})
