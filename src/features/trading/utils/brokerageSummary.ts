/*
 * Turns the gateway's account data into one flat summary, in which the figures that may be missing
 * fall back to zero.
 */
import type { AccountData, AccountSummary } from '@/core/types/accounts'

/** The gateway's summary, with the figures that screens rely on. */
export interface BrokerageSummary extends Partial<AccountSummary> {
  id: string
  balance: number
  /** Realised. */
  pl: number
  unrealizedPL: number
  marginAvailable: number
}

export function toBrokerageSummary(data: AccountData, accountId: string): BrokerageSummary {
  const summary: Partial<AccountSummary> = data.summary ?? {}
  // The gateway's own fields are spread last, so a balance of 250 there replaces the 0.
  return {
    id: data.account_id || accountId,
    balance: 0,
    pl: summary.realized_pnl ?? 0,
    unrealizedPL: summary.unrealized_pnl ?? 0,
    marginAvailable: summary.margin_available ?? 0,
    ...summary,
  }
}
