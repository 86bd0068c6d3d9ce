import type { AccountData, AccountInfo } from '@/core/types/accounts'
import { toNumber } from './numbers'

/** The figures of an account; null when the gateway left out how much money there is. */
export function toAccountInfo({ account_id, summary }: AccountData): AccountInfo | null {
  const balance = toNumber(summary?.balance)
  if (balance === null) return null
  const floatingPL = toNumber(summary.unrealized_pnl) ?? 0
  return {
    id: summary.account_id || account_id || '',
    balance,
    equity: toNumber(summary.equity) ?? balance + floatingPL,
    marginUsed: toNumber(summary.margin_used) ?? 0,
    marginAvailable: toNumber(summary.margin_available) ?? 0,
    floatingPL,
    currency: summary.currency || 'USD',
  }
}
