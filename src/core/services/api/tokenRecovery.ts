import axios, { AxiosHeaders, isAxiosError, type AxiosRequestConfig } from 'axios'
import { CORVANE_URL, USES_HASH_ROUTES } from '@/core/config'
import { expireSession, isSavedSignInOwn, sessionToken } from '@/core/session'
import { isRecord } from '@/core/utils/records'
import type { RequestError } from '@/core/utils/requestError'
import { savedStorage } from '@/core/utils/storage'

/** These requests carry credentials of their own; their 401 says nothing about the sign-in. */
const CREDENTIAL_PATHS = [
  '/auth/login',
  '/auth/register',
  '/auth/refresh',
  '/auth/forgot-password',
  '/auth/reset-password',
]

let refreshToken: () => Promise<boolean> = () => Promise.resolve(false)
let pendingRecovery: Promise<boolean> | undefined

/** The auth store sends through the clients, so it hands them its refresh instead of being imported. */
export function connectTokenRefresh(refresh: () => Promise<boolean>): void {
  refreshToken = refresh
}

export function isExpiredTokenReply(
  error: RequestError,
  request: AxiosRequestConfig,
  tag: string,
): boolean {
  if (error.status !== 401 || request.isResent) return false
  if (CREDENTIAL_PATHS.some((path) => request.url?.includes(path))) return false
  console.warn(
    `🔐 ${tag} 401 Unauthorized for:`,
    request.url,
    '- NOT clearing auth (may be endpoint-specific issue)',
  )
  return speaksOfToken(error) && sentToken(request) !== null && !isSignInPageOpen()
}

/** Whether the request can be sent again with a token that the gateway takes. */
export async function recoverToken(request: AxiosRequestConfig, tag: string): Promise<boolean> {
  const token = sessionToken()
  if (token !== sentToken(request)) return Boolean(token)
  // Requests that fail together share one refresh: a refresh token can be spent only once.
  pendingRecovery ??= renewSignIn(token!, tag).finally(() => (pendingRecovery = undefined))
  return await pendingRecovery
}

async function renewSignIn(token: string, tag: string): Promise<boolean> {
  // A gateway route can also answer 401 for the broker's token. Only the profile tells for sure.
  if (!(await isRefused(token))) return false
  console.warn(`🔐 ${tag} Token appears expired/invalid - Attempting token refresh`)
  try {
    if ((await refreshToken()) && sessionToken()) {
      console.log(`🔐 ${tag} Token refreshed successfully, retrying request`)
      return true
    }
  } catch (error) {
    console.error(`🔐 ${tag} Token refresh failed:`, error)
  }
  // The refresh may have ended the session already; another user's sign-in is none of its business.
  if (!isSavedSignInOwn()) return false
  console.warn(`🔐 ${tag} Clearing auth and redirecting to login`)
  expireSession()
  for (const key of ['access_token', 'refresh_token', 'user']) savedStorage.remove(key)
  loadSignInPage()
  return false
}

async function isRefused(token: string): Promise<boolean> {
  try {
    await axios.get(`${CORVANE_URL}/api/v1/auth/me`, {
      headers: { Authorization: `Bearer ${token}` },
      timeout: 15_000,
    })
    return false
  } catch (error) {
    return isAxiosError(error) && error.response?.status === 401
  }
}

function speaksOfToken(error: RequestError): boolean {
  const detail = isRecord(error.data) ? error.data.detail : null
  if (typeof detail !== 'string') return false
  return (
    /expired|invalid|token|credentials/.test(detail) ||
    detail.toLowerCase().includes('could not validate')
  )
}

function sentToken(request: AxiosRequestConfig): string | null {
  const header = AxiosHeaders.from(request.headers as AxiosHeaders).get('Authorization')
  return typeof header === 'string' ? header.replace('Bearer ', '') : null
}

function isSignInPageOpen(): boolean {
  const path = USES_HASH_ROUTES ? window.location.hash : window.location.pathname
  return path.includes('/login')
}

/** A real page load: it throws away everything that the page still holds of the user. */
function loadSignInPage(): void {
  if (!USES_HASH_ROUTES) {
    window.location.assign(`${import.meta.env.BASE_URL}login`)
    return
  }
  window.location.hash = '#/login'
  window.location.reload()
}
