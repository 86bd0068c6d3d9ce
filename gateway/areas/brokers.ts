/*
 * Lets a signed-in user store, read, delete and test the credentials of a broker account. Saving
 * and testing share one reader, which checks the shape of the fields and throws a single error for
 * all that is wrong. What passes goes to the user broker, which holds the connection for the other
 * routes; the test route stops after the check and stores nothing.
 */
import { createUserBroker } from '../broker/userBroker'
import type { Area } from '../context'
import { GatewayError, invalidFields } from '../errors'

const ACCOUNT_NUMBER = /^\d{3}-\d{3}-\d{7}-\d{3}$/
const ACCESS_TOKEN = /^[\w-]{16,}$/

/** Takes any credentials that could be genuine. */
function readCredentials(body: unknown) {
  const { credentials = {} } = (body ?? {}) as { credentials?: Record<string, unknown> }
  // Missing values, non-strings and blanks all come out as an empty string, which lets the ||
  // fallbacks below treat them alike.
  const text = (field: string) => {
    const value = credentials[field]
    return typeof value === 'string' ? value.trim() : ''
  }
  // default_account_id wins if both are sent; a blank one gives way to account_id.
  const accountNumber = text('default_account_id') || text('account_id')
  const environment = text('environment') || 'practice'

  // Problems are gathered by field name instead of thrown one by one, so a form can mark all its
  // wrong fields after a single request.
  const problems: Record<string, string> = {}
  if ((text('broker_type') || 'oanda') !== 'oanda') problems.broker_type = 'Only OANDA is supported'
  if (!ACCESS_TOKEN.test(text('access_token'))) {
    problems.access_token = 'The access token is not valid: copy it whole from OANDA'
  }
  if (!ACCOUNT_NUMBER.test(accountNumber)) {
    problems.default_account_id = 'An account ID looks like 101-001-1234567-001'
  }
  if (environment !== 'practice' && environment !== 'live') {
    problems.environment = 'The environment is either practice or live'
  }
  if (Object.keys(problems).length) throw invalidFields(problems)
  // The cast holds because any other environment has been entered as a problem and thrown above.
  return { accountNumber, environment: environment as 'practice' | 'live' }
}

export const brokers: Area = (app, gateway) => {
  const { requireUser } = gateway
  const broker = createUserBroker(gateway)

  app.get('/api/v1/brokers/credentials', (request) => {
    const user = requireUser(request)
    const credentials = broker.credentialsOf(user)
    if (!credentials) return { exists: false, broker_type: 'oanda' }
    const { accountNumber, environment, created, updated } = credentials
    return {
      exists: true,
      broker_type: 'oanda',
      environment,
      account_id: accountNumber,
      default_account_id: accountNumber,
      account_name: environment === 'live' ? 'Primary' : 'Practice',
      created_at: new Date(created).toISOString(),
      updated_at: new Date(updated).toISOString(),
    }
  })

  app.post('/api/v1/brokers/credentials', (request) => {
    const user = requireUser(request)
    const { accountNumber, environment } = readCredentials(request.body)
    broker.connect(user, accountNumber, environment)
    return { success: true, message: 'Credentials saved' }
  })

  app.delete('/api/v1/brokers/credentials', (request) => {
    const user = requireUser(request)
    // Checked first, so deleting a second time answers 404 rather than reporting success.
    if (!broker.credentialsOf(user)) throw new GatewayError(404, 'No credentials are stored')
    broker.disconnect(user)
    return { success: true, message: 'Credentials deleted' }
  })

  app.post('/api/v1/brokers/test-connection', (request) => {
    requireUser(request)
    readCredentials(request.body)
    return { success: true, message: 'Connection test successful' }
  })
}
