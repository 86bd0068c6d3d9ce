import { watch } from 'vue'
import { rememberSession } from '@/core/session'
import { useAccountManagementStore } from '../stores/accountManagementStore'

/**
 * Acts once another of the user's broker accounts is on display. For what the gateway tells without
 * naming the account: it is that of the former one then.
 */
export function onAccountReplaced(act: () => void): void {
  const accounts = useAccountManagementStore()
  let former = ''
  let isSameSession = rememberSession()

  watch(
    () => accounts.selectedAccount,
    (account) => {
      if (accounts.isDemoAccount) return
      if (former && former !== account && isSameSession()) act()
      former = account
      isSameSession = rememberSession()
    },
    { immediate: true },
  )
}
