/*
 * Reads, saves, deletes and tests broker credentials through the broker gateway. Readings go
 * through `credentialReadings`, which shares a request per broker type, and are retried once after
 * failures that may pass. Saving and deleting go through `changeCredentials`, which cuts later
 * readings off from those begun before the change.
 */
import { rememberSession } from '@/core/session'
import type { BrokerCredentials, BrokerEnvironment } from '@/core/types/accounts'
import { isTimeout, RequestError } from '@/core/utils/requestError'
import { retry } from '@/core/utils/retry'
import { SharedRequests } from '@/core/utils/sharedRequests'
import { brokerGateway } from './gateway'

/** What a form or an older caller hands over; the token has gone by several names. */
export interface CredentialFields {
  broker_type?: string
  access_token?: string
  api_key?: string
  api_token?: string
  token?: string
  environment?: BrokerEnvironment
  default_account_id?: string
  account_id?: string
}

export interface BrokerReply {
  success?: boolean
  message?: string
  error?: string
}

/** The gateway gives a broker 120 s to answer; its own answer shall arrive before we give up. */
const CREDENTIALS_REQUEST_TIMEOUT_MS = 130_000
/**
 * Counts the first try, so there is one retry at most.
 */
const ATTEMPTS = 2

const credentialReadings = new SharedRequests<BrokerCredentials>()

export const brokersService = {
  /** Callers that ask at the same time share one request. */
  async getBrokerCredentials(brokerType?: string): Promise<BrokerCredentials> {
    // Lower-casing lets `'OANDA'`, `'oanda'` and no argument share one reading; the same key is
    // sent as `broker_type`.
    const key = (brokerType || 'oanda').toLowerCase()
    return credentialReadings.get(key, () => requestCredentials(key))
  },

  // Takes the fields bare or wrapped in `credentials`. The names are tried in order with `||`, so
  // an empty string falls through to the next: `{ access_token: '', api_key: 'k' }` sends `k`. If
  // no name holds a token, an empty string is sent.
  async saveBrokerCredentials(
    credentials: CredentialFields | { credentials: CredentialFields },
  ): Promise<BrokerReply> {
    const fields = 'credentials' in credentials ? credentials.credentials : credentials
    return changeCredentials(
      brokerGateway.post('/api/v1/brokers/credentials', {
        credentials: {
          broker_type: fields.broker_type || 'oanda',
          access_token:
            fields.access_token || fields.api_key || fields.api_token || fields.token || '',
          environment: fields.environment || 'practice',
          default_account_id: fields.default_account_id || fields.account_id || '',
        },
      }),
    )
  },

  async deleteBrokerCredentials(brokerType = 'oanda'): Promise<BrokerReply> {
    return changeCredentials(
      brokerGateway.delete('/api/v1/brokers/credentials', { broker_type: brokerType }),
    )
  },

  async testBrokerConnection(credentials: CredentialFields): Promise<BrokerReply> {
    return brokerGateway.post('/api/v1/brokers/test-connection', { credentials })
  },
}

async function changeCredentials(change: Promise<BrokerReply>): Promise<BrokerReply> {
  try {
    return await change
  } finally {
    // Runs after a failed change too, because one that timed out here may still have been carried
    // out by the gateway.
    credentialReadings.startAnew()
  }
}

async function requestCredentials(brokerType: string): Promise<BrokerCredentials> {
  const read = () =>
    brokerGateway.get<BrokerCredentials>(
      '/api/v1/brokers/credentials',
      { broker_type: brokerType },
      { timeout: CREDENTIALS_REQUEST_TIMEOUT_MS },
    )
  return retry(read, {
    attempts: ATTEMPTS,
    // Doubles from 400 ms up to a cap: 400, 800, 1600, 1600. With two attempts, just the first
    // pause comes into play.
    pauseMs: (attempt) => Math.min(1600, 400 * 2 ** (attempt - 1)),
    isRetryable: isRetryableBrokerError,
    // The next request would go out with the next user's token.
    isWanted: rememberSession(),
    onRetry: (error, attempt, pause) => {
      const { code, message, status } = error as RequestError
      console.warn(
        `⚠️ [Broker API] getBrokerCredentials(${brokerType}) failed (attempt ${attempt}/${ATTEMPTS}); retrying in ${pause}ms`,
        { code, message, status },
      )
    },
  })
}

/**
 * Retries time-outs, requests that got no reply at all (no status), and the statuses for overload
 * or a failing server. A 404 or 401 would come back the same, so it goes to the caller at once, as
 * does an error that is not a `RequestError`.
 */
function isRetryableBrokerError(error: unknown): boolean {
  if (isTimeout(error)) return true
  if (!(error instanceof RequestError)) return false
  return error.status === undefined || [429, 500, 502, 503, 504].includes(error.status)
}
