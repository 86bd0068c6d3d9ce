import axios, {
  AxiosError,
  isAxiosError,
  type AxiosInstance,
  type AxiosRequestConfig,
  type InternalAxiosRequestConfig,
} from 'axios'
import { CORVANE_URL, SIGNAL_PIPELINE_URL } from '@/core/config'
import { rememberSession, sessionToken } from '@/core/session'
import { createQueue } from '@/core/utils/queue'
import { RequestError } from '@/core/utils/requestError'
import { isExpiredTokenReply, recoverToken } from './tokenRecovery'

declare module 'axios' {
  interface AxiosRequestConfig {
    /** Sends the request without the bearer token. */
    skipAuthInterceptor?: boolean
    /**
     * For requests that must not be carried out twice. When a connection that has served before
     * breaks off, browsers send its request again on the next one, orders included. Without
     * cookies, which only `fetch` can leave out, a request has connections of its own. The first
     * one is safe then; one that soon follows another can still be sent twice.
     */
    avoidsResending?: boolean
    /** For a POST that changes nothing. */
    isReading?: boolean
    /**
     * For a reading that waits for no other: neither for its turn nor, as browsers have it, for the
     * end of an equal request whose reply they might use again.
     */
    isUrgent?: boolean
    /** Set on the one request that is sent again with a fresh token. */
    isResent?: boolean
    /** Whether the user is still signed in for whom the request was sent. */
    isSameSession?: () => boolean
  }
}

const READING_TIMEOUT_MS = 60_000
const readings = createQueue(4)

/** The client for the gateway; chat replies of the AI services are slow. */
export function createApiClient(): AxiosInstance {
  const client = createClient(CORVANE_URL, 120_000)
  client.interceptors.request.use((request) => {
    if (request.skipAuthInterceptor || request.url?.includes('/auth/refresh')) {
      console.log(
        '🔑 API Interceptor - Skipping auth header (refresh request or skipAuthInterceptor=true)',
      )
      return request
    }
    return addBearerToken(request, 'API Interceptor')
  })
  addFailureHandling(client, '[API]', logNetworkError)
  return client
}

/** The client for broker accounts, whose calls the gateway forwards. */
export function createBrokerApiClient(): AxiosInstance {
  const client = createClient(CORVANE_URL, 60_000)
  client.interceptors.request.use((request) => addBearerToken(request, 'Broker API Interceptor'))
  addFailureHandling(client, '[Broker API]')
  return client
}

/** The client for the signal pipeline; its failures go to the caller as they are. */
export function createSignalPipelineClient(): AxiosInstance {
  const client = createClient(SIGNAL_PIPELINE_URL, 15_000)
  client.interceptors.request.use((request) => addBearerToken(request))
  client.interceptors.response.use(undefined, (error) => Promise.reject(toRequestError(error)))
  return client
}

export function createClient(baseURL: string, timeout: number): AxiosInstance {
  const client = axios.create({
    baseURL,
    timeout,
    headers: { 'Content-Type': 'application/json' },
  })
  client.interceptors.request.use((request) => {
    const isPlain = typeof request.adapter !== 'function'
    if (request.avoidsResending && isPlain) {
      Object.assign(request, { adapter: 'fetch', withCredentials: false })
    }
    if (request.isUrgent && isPlain) {
      Object.assign(request, { adapter: 'fetch', fetchOptions: { cache: 'no-store' } })
    }
    // A request that is sent again brings its place along.
    return request.isResent ? request : takingTurns(request, timeout)
  })
  return client
}

/**
 * Browsers open about six connections to a host. Readings leave some of them to orders, and give
 * theirs back in time.
 */
function takingTurns(
  request: InternalAxiosRequestConfig,
  usualTimeout: number,
): InternalAxiosRequestConfig {
  const isReading = request.method === 'get' || request.isReading
  if (!isReading || request.isUrgent) return request
  const send = axios.getAdapter(request.adapter, request)
  return Object.assign(request, {
    adapter: (sent: InternalAxiosRequestConfig) => readings(() => send(sent)),
    timeout:
      request.timeout === usualTimeout
        ? Math.min(usualTimeout, READING_TIMEOUT_MS)
        : request.timeout,
  })
}

export function addBearerToken(
  request: InternalAxiosRequestConfig,
  logName?: string,
): InternalAxiosRequestConfig {
  const token = sessionToken()
  if (token) request.headers.set('Authorization', `Bearer ${token}`)
  if (logName) {
    console.log(
      token
        ? `🔑 ${logName} - Authorization header set`
        : `🔑 ${logName} - No token found, request will be unauthenticated`,
    )
  }
  return request
}

function addFailureHandling(
  client: AxiosInstance,
  tag: string,
  log?: (tag: string, error: RequestError, request?: AxiosRequestConfig) => void,
): void {
  client.interceptors.request.use((request) =>
    Object.assign(request, { isSameSession: rememberSession() }),
  )
  client.interceptors.response.use(undefined, async (cause: unknown) => {
    const error = toRequestError(cause)
    const request = isAxiosError(cause) ? cause.config : undefined
    if (error.status === undefined) log?.(tag, error, request)
    if (!request?.isSameSession?.() || !isExpiredTokenReply(error, request, tag)) throw error
    // Sent again under another user's token, an order would be placed on his account.
    if (!(await recoverToken(request, tag)) || !request.isSameSession()) throw error
    return client.request({ ...request, isResent: true })
  })
}

function logNetworkError(tag: string, error: RequestError, request?: AxiosRequestConfig): void {
  console.error(`🚨 ${tag} Network Error:`, {
    message: error.message,
    code: error.code,
    url: `${request?.baseURL || 'unknown'}${request?.url || 'unknown'}`,
    method: request?.method?.toUpperCase() ?? 'UNKNOWN',
  })
}

export function toRequestError(cause: unknown): RequestError {
  if (!isAxiosError(cause)) {
    return new RequestError({ message: cause instanceof Error ? cause.message : String(cause) })
  }
  return new RequestError({
    message: cause.message,
    // Requests sent with `fetch` name a time-out otherwise.
    code: cause.code === AxiosError.ETIMEDOUT ? AxiosError.ECONNABORTED : cause.code,
    status: cause.response?.status,
    data: cause.response?.data,
    request: cause.config,
  })
}

export const apiClient = createApiClient()
export const brokerApiClient = createBrokerApiClient()
export const signalPipelineClient = createSignalPipelineClient()
