import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { brokersService } from '@/core/services/api/brokers'
import { bindToSession, rememberSession } from '@/core/session'
import type { BrokerCredentials } from '@/core/types/accounts'
import { Recovery } from '@/core/utils/recovery'
import { ReplyOrder } from '@/core/utils/replyOrder'
import { failureText } from '@/core/utils/requestError'
import { DEMO_BROKER_NAME } from '../utils/demoAccount'
import {
  clearOandaStubFromStorage,
  loadStubFromStorage,
  saveStubToStorage,
} from '../utils/oandaStub'
import { createAccountFigures } from './accountFigures'

const BROKERS = [
  { id: 'oanda', name: 'OANDA', type: 'Live' },
  { id: 'demo', name: 'Demo Account', type: 'Demo' },
] as const

/** The user's one broker: the saved credentials, and a set of figures beside them. */
export const useAccountStore = defineStore('account', () => {
  const oandaConfig = shallowRef<BrokerCredentials | null>(null)
  const isConnected = shallowRef(false)
  const brokerName = shallowRef(DEMO_BROKER_NAME)
  /** Why the credentials could not be read; what was known of them stays. */
  const configError = shallowRef<string | null>(null)
  const configReplies = new ReplyOrder()
  const configRecovery = new Recovery(() => fetchOandaConfig())

  /** The broker's number of the account that the saved credentials lead to. */
  const accountNumber = computed(
    () => oandaConfig.value?.default_account_id || oandaConfig.value?.account_id || '',
  )

  const figures = createAccountFigures({
    isConnected,
    brokerName,
    ready: async () => {
      if (!oandaConfig.value) await fetchOandaConfig()
    },
  })

  /** Reads the saved credentials; after a reload their copy in this tab bridges the wait. */
  async function loadOandaConfig(): Promise<void> {
    const isCurrent = configReplies.begin()
    oandaConfig.value ??= loadStubFromStorage()
    const isSameSession = rememberSession()
    try {
      const credentials = await brokersService.getBrokerCredentials('oanda')
      if (!isCurrent()) return
      configError.value = null
      configRecovery.end()
      oandaConfig.value = credentials?.exists ? credentials : null
      saveStubToStorage(oandaConfig.value)
    } catch (cause) {
      if (isSameSession()) {
        configError.value = failureText(cause, 'Request failed')
        configRecovery.failed()
      }
      throw cause
    }
  }

  /** The same for callers to whom a failure makes no difference. */
  async function fetchOandaConfig(): Promise<void> {
    try {
      await loadOandaConfig()
    } catch (cause) {
      console.warn('OANDA configuration not loaded:', failureText(cause, 'Request failed'))
    }
  }

  /** For deleted credentials: no reading that began earlier may bring them back. */
  function forgetOandaConfig(): void {
    configReplies.cancel()
    configRecovery.end()
    configError.value = null
    oandaConfig.value = null
    clearOandaStubFromStorage()
  }

  function setConnectionStatus(connected: boolean): void {
    isConnected.value = connected
  }

  function disconnectBroker(): void {
    isConnected.value = false
    figures.members.error.value = null
  }

  bindToSession('account', {
    stop() {
      figures.session.stop()
      forgetOandaConfig()
    },
    clear() {
      isConnected.value = false
      brokerName.value = DEMO_BROKER_NAME
      figures.session.clear()
    },
  })

  return {
    oandaConfig,
    configError,
    accountNumber,
    isConnected,
    brokerName,
    availableBrokers: BROKERS,
    isBrokerageConnected: computed(() => isConnected.value),
    loadOandaConfig,
    fetchOandaConfig,
    forgetOandaConfig,
    setConnectionStatus,
    disconnectBroker,
    ...figures.members,
  }
})
