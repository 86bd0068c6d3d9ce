import { computed, reactive, watch } from 'vue'
import type { BrokerReply } from '@/core/services/api/brokers'
import type { BrokerEnvironment } from '@/core/types/accounts'
import { useAccountStore } from '@/features/accounts/stores/accountStore'
import { useCredentialsStore } from '../stores/credentialsStore'

const PREFILLED = ['environment', 'default_account_id'] as const

interface OandaFields {
  broker_type: string
  access_token: string
  environment: BrokerEnvironment
  default_account_id: string
}

/** The fields of a form for OANDA credentials. The token is typed, sent once and forgotten. */
export function useOandaForm() {
  const account = useAccountStore()
  const credentials = useCredentialsStore()

  const formData = reactive<OandaFields>({
    broker_type: 'oanda',
    access_token: '',
    environment: 'practice',
    default_account_id: '',
  })
  const isComplete = computed(
    () => formData.access_token.trim() !== '' && formData.default_account_id.trim() !== '',
  )

  const savedFields = computed(() => ({
    environment: account.oandaConfig?.environment || 'practice',
    default_account_id: account.accountNumber,
  }))

  // Credentials that arrive late never replace what the user has typed meanwhile.
  watch(
    savedFields,
    (saved, former) => {
      for (const field of PREFILLED) {
        const isUntouched = !former || formData[field] === former[field]
        if (isUntouched) Object.assign(formData, { [field]: saved[field] })
      }
    },
    { immediate: true },
  )

  function reset(): void {
    Object.assign(formData, { access_token: '', ...savedFields.value })
  }

  /** Fails with the text for the user, and then leaves every field as it is. */
  async function save(): Promise<BrokerReply> {
    const reply = await credentials.save({ ...formData })
    reset()
    return reply
  }

  return { formData, isComplete, save, reset }
}
