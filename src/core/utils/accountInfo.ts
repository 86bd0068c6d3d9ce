import type { AccountData, AccountInfo } from '@/core/types/accounts'
import { toNumber } from './numbers'

/** The figures of an account; one that the gateway left out counts as 0. */
export function toAccountInfo({ account_id, summary }: AccountData): AccountInfo {
  return {
    id: summary.account_id || account_id || '',
    balance: toNumber(summary.balance) ?? 0,
    equity: toNumber(summary.equity) ?? 0,
    marginUsed: toNumber(summary.margin_used) ?? 0,
    marginAvailable: toNumber(summary.margin_available) ?? 0,
    floatingPL: toNumber(summary.unrealized_pnl) ?? 0,
    currency: summary.currency || 'USD',
  }
}
