import { useAccountManagementStore } from '../stores/accountManagementStore'
import { moneyText } from '../utils/money'

/** Writes amounts in the currency of the account on display, and a dash for what isn't known. */
export function useAccountMoney(): (amount: number | null | undefined) => string {
  const accounts = useAccountManagementStore()
  return (amount) =>
    amount === null || amount === undefined
      ? '—'
      : moneyText(amount, accounts.accountInfo.currency || 'USD')
}
