/*
 * Runs a connection test with typed credentials and holds its progress and outcome for a form.
 * Callers get read-only refs, and can clear the outcome once it no longer fits the fields.
 */
import { readonly, shallowRef } from 'vue'
import { brokersService, type CredentialFields } from '@/core/services/api/brokers'
import { failureDetail, isOutcomeUnknown } from '@/core/utils/requestError'

export interface ConnectionTestResult {
  success: boolean
  message: string
}

const FAILED = 'Connection test failed - please check your credentials'

/** Lets the broker say whether credentials work, without saving them. */
export function useConnectionTest() {
  const isTesting = shallowRef(false)
  const testResult = shallowRef<ConnectionTestResult | null>(null)

  async function test(credentials: CredentialFields): Promise<boolean> {
    isTesting.value = true
    // The former outcome goes first, so it isn't shown while the new test runs.
    testResult.value = null
    // A failed request comes back as a result instead of an exception, so the flag below is reset
    // after it too.
    testResult.value = await ask(credentials)
    isTesting.value = false
    return testResult.value.success
  }

  return {
    isTesting: readonly(isTesting),
    testResult: readonly(testResult),
    test,
    forgetResult: () => (testResult.value = null),
  }
}

async function ask(credentials: CredentialFields): Promise<ConnectionTestResult> {
  try {
    const { success, message, error } = await brokersService.testBrokerConnection(credentials)
    return success
      ? { success, message: 'Connection test successful' }
      : { success: false, message: message || error || FAILED }
  } catch (cause) {
    // Without an answer the credentials aren't blamed. A detail from the failure itself goes
    // before either text.
    const text = isOutcomeUnknown(cause) ? 'No answer came, so the connection is untested' : FAILED
    return { success: false, message: failureDetail(cause) ?? text }
  }
}
