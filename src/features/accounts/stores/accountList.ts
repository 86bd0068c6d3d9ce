import { shallowRef } from 'vue'
import { accountsService } from '@/core/services/api/accounts'
import type { BrokerAccount } from '@/core/types/accounts'
import { isSameAccount, toBrokerAccountId } from '@/core/utils/brokerAccountId'
import { LatestRequest } from '@/core/utils/latestRequest'
import { isRecord } from '@/core/utils/records'
import { Recovery } from '@/core/utils/recovery'
import { failureText } from '@/core/utils/requestError'
import type { useAccountStore } from './accountStore'

interface AccountListOptions {
  accountStore: ReturnType<typeof useAccountStore>
  whileLoading: <T>(load: () => Promise<T>) => Promise<T>
  /** Called again and again while the list can't be read. */
  retry: () => unknown
}

const isOanda = ({ broker_type }: BrokerAccount) => broker_type === 'oanda'
const isAccount = (entry: unknown): entry is BrokerAccount =>
  isRecord(entry) && typeof entry.id === 'string' && entry.id !== ''

/** The user's broker accounts, as the gateway lists them or as the saved credentials tell. */
export function createAccountList({ accountStore, whileLoading, retry }: AccountListOptions) {
  const availableAccounts = shallowRef<BrokerAccount[]>([])
  const listError = shallowRef<string | null>(null)
  const requests = new LatestRequest()
  const recovery = new Recovery(retry)

  async function fetchAvailableAccounts(): Promise<void> {
    const isLatest = requests.begin()
    listError.value = null
    try {
      const reply = await whileLoading(() => accountsService.getUserAccounts())
      if (!isLatest()) return
      if (!reply.success) throw new Error(reply.message || 'Failed to load accounts')
      availableAccounts.value = (reply.accounts ?? []).filter(isAccount)
      recovery.end()
    } catch (cause) {
      if (!isLatest()) return
      // The last known list stays: without it the selected account would lose its name.
      listError.value = failureText(cause, 'Failed to fetch accounts')
      recovery.failed()
    }
  }

  /** Orders go to the account of the credentials, so it comes before all others. */
  const findFirstAccount = () => findAccountOfCredentials() ?? availableAccounts.value.find(isOanda)

  const findAccountOfCredentials = () =>
    availableAccounts.value.find(({ id }) => isSameAccount(id, accountStore.accountNumber))

  /** The gateway may know the credentials before it lists their account. */
  function listAccountOfCredentials(): void {
    const { oandaConfig, accountNumber: number } = accountStore
    if (!oandaConfig || !number || findAccountOfCredentials()) return
    const environment = oandaConfig.environment || 'practice'
    availableAccounts.value = [
      ...availableAccounts.value,
      {
        id: toBrokerAccountId('oanda', number),
        broker_type: 'oanda',
        account_number: number,
        environment,
        is_demo: environment === 'practice',
        display_name: `OANDA Account (${number})`,
        created_at: oandaConfig.created_at || new Date().toISOString(),
      },
    ]
  }

  return {
    availableAccounts,
    listError,
    fetchAvailableAccounts,
    findAccountOfCredentials,
    findFirstAccount,
    listAccountOfCredentials,
    stop: () => recovery.end(),
    clear() {
      availableAccounts.value = []
      listError.value = null
    },
  }
}
