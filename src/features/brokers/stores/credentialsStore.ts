/*
 * Runs the saving and the deleting of broker credentials as two separate actions, then brings the
 * account, management and brokerage stores into line with the outcome. A save sends the fields,
 * reloads the configuration and only then starts the follow-up that reconnects. A removal puts the
 * account state back to demo once the deletion counts as done. A refused reply becomes an error in
 * both, and callers get a message of its own for a failed, an unanswered or a still running
 * request.
 */
import { defineStore } from 'pinia'
import { computed } from 'vue'
import {
  brokersService,
  type BrokerReply,
  type CredentialFields,
} from '@/core/services/api/brokers'
import { bindToSession, rememberSession } from '@/core/session'
import { confirmedValue, type ActionError } from '@/core/utils/actionError'
import { createSingleAction } from '@/core/utils/singleAction'
import { useAccountManagementStore } from '@/features/accounts/stores/accountManagementStore'
import { useAccountStore } from '@/features/accounts/stores/accountStore'
import { toStub } from '@/features/accounts/utils/oandaStub'
import { useBrokerageStore } from '@/features/trading/stores/brokerageStore'

const SAVE_FAILED = 'Failed to save credentials'
const DELETE_FAILED = 'Failed to delete credentials'

/**
 * Saves and deletes the broker credentials, and takes the rest of the application along: every
 * form for credentials goes through here.
 */
export const useCredentialsStore = defineStore('brokerCredentials', () => {
  const accountStore = useAccountStore()
  const management = useAccountManagementStore()
  const brokerage = useBrokerageStore()

  const saving = createSingleAction({
    async send(credentials: CredentialFields) {
      // Taken before the first await, so that the stub below is written only if the session that
      // sent the credentials is still the current one.
      const isSameSession = rememberSession()
      const reply = await brokersService.saveBrokerCredentials(credentials)
      if (!reply.success) throw new Error(reply.message || SAVE_FAILED)
      await accountStore.loadOandaConfig().catch(() => {
        // The former account must not stay in force because the new one could not be read.
        if (isSameSession()) accountStore.oandaConfig = toStub({ exists: true, ...credentials })
      })
      return reply
    },
    fallback: SAVE_FAILED,
    async reread() {
      // Read before the fetch, which may replace it: the other stores follow only when the account
      // number differs afterwards.
      const formerNumber = accountStore.accountNumber
      await accountStore.fetchOandaConfig()
      if (accountStore.accountNumber !== formerNumber) followCredentials()
    },
  })

  const deleting = createSingleAction({
    async send() {
      const reply = await brokersService.deleteBrokerCredentials('oanda')
      if (!reply.success) throw new Error(reply.message || DELETE_FAILED)
      return reply
    },
    fallback: DELETE_FAILED,
    reread: accountStore.fetchOandaConfig,
  })

  function followCredentials(): void {
    void management.handleCredentialsUpdated()
    void brokerage.connect()
  }

  /** Resolves once the credentials are in force; their account's figures follow on their own. */
  async function save(credentials: CredentialFields): Promise<BrokerReply> {
    const reply = await confirmedValue(saving.run(credentials), {
      failed: SAVE_FAILED,
      unknown:
        'No answer came, so the credentials may have been saved. Check the current configuration.',
      busy: 'Credentials are still being saved.',
    })
    followCredentials()
    return reply
  }

  async function remove(): Promise<BrokerReply> {
    const reply = await confirmedValue(deleting.run(), {
      failed: DELETE_FAILED,
      unknown:
        'No answer came, so the credentials may have been deleted. Check the current configuration.',
      busy: 'The credentials are already being deleted.',
    }).catch((cause: ActionError) => {
      // The answer got lost, but by now the gateway holds none.
      if (cause.outcome === 'unknown' && !accountStore.oandaConfig) return { success: true }
      throw cause
    })
    // Reached only after a successful reply, or a lost one with no configuration left in the
    // store. Any other outcome has thrown by now and leaves account and connection as they were.
    accountStore.forgetOandaConfig()
    accountStore.selectAccount('demo')
    accountStore.isConnected = false
    brokerage.forgetAccount()
    void management.handleCredentialsDeleted()
    return reply
  }

  bindToSession('brokerCredentials', {
    stop() {
      saving.reset()
      deleting.reset()
    },
    // Nothing to empty here: the store keeps no data besides its two actions.
    clear() {},
  })

  return {
    isSaving: computed(() => saving.isBusy.value),
    isDeleting: computed(() => deleting.isBusy.value),
    save,
    remove,
  }
})
