/*
 * Holds the signed-in user and the tokens, in memory for the screens and in storage for requests,
 * reloads and other tabs. Signing in, restoring and refreshing all end in _setAuthData, which
 * begins a session; signing out goes through _clearAuthData, which ends it, and the session then
 * has forgetUser empty the refs. Whatever waits for the gateway remembers its session first and
 * drops the answer if that session is over or the saved sign-in belongs to somebody else. Actions
 * started from a form run inside runAction, which keeps status and error.
 */
import { promiseTimeout } from '@vueuse/core'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { authService, type Credentials, type Registration } from '@/core/services/api/auth'
import {
  beginSession,
  bindToSession,
  endSession,
  isSavedSignInOwn,
  rememberSession,
  renameSession,
} from '@/core/session'
import type { LoadStatus } from '@/core/types/loadStatus'
import { appLogger } from '@/core/utils/logger'
import { isRecord } from '@/core/utils/records'
import { failureDetail, failureText } from '@/core/utils/requestError'
import { savedStorage } from '@/core/utils/storage'
import { useAccountStore } from '@/features/accounts/stores/accountStore'

/**
 * The id can be an empty string for a while, when the sign-in reply names no user; the profile
 * then fills it in.
 */
export interface AuthUser {
  id: string | number
  email: string
  first_name: string
  last_name: string
  /** Whatever else the gateway's profile says. */
  [field: string]: unknown
}

export interface PasswordChange {
  current_password: string
  new_password: string
}

export type ProfileChange = Pick<AuthUser, 'first_name' | 'last_name' | 'email'>

/** Names that arrive later still appear. */
const LONGEST_PROFILE_WAIT_MS = 5000
const ACCESS_TOKEN_KEY = 'access_token'
const REFRESH_TOKEN_KEY = 'refresh_token'
/**
 * useSharedSignIn listens for this same key by its literal name, so the two have to change
 * together.
 */
const USER_KEY = 'user'

/**
 * Checks for the presence of an id and nothing else; the other fields of a saved user may still be
 * missing.
 */
export const isUser = (value: unknown): value is AuthUser => isRecord(value) && 'id' in value

export const useAuthStore = defineStore('auth', () => {
  const account = useAccountStore()
  const user = shallowRef<AuthUser | null>(null)
  const accessToken = shallowRef<string | null>(null)
  const refreshToken = shallowRef<string | null>(null)
  const status = shallowRef<LoadStatus>('idle')
  const error = shallowRef<string | null>(null)
  // The restore under way, shared by callers that ask at the same time, so that storage is read
  // and the profile fetched once.
  let pendingRestore: Promise<void> | undefined

  const isAuthenticated = computed(() => Boolean(accessToken.value) && user.value !== null)

  async function login(credentials: Credentials): Promise<void> {
    await runAction('Login failed', async () => {
      const reply = await authService.login(credentials)
      await enter(reply.access_token, {
        id: reply.user_id ?? '',
        email: credentials.username,
        first_name: '',
        last_name: '',
      })
    })
  }

  async function register(registration: Registration): Promise<void> {
    await runAction('Registration failed', async () => {
      const reply = await authService.register(registration)
      const { email, first_name, last_name } = registration
      await enter(reply.access_token, { id: reply.user_id ?? '', email, first_name, last_name })
    })
  }

  // Without a token nothing is stored and no session begins. Otherwise the user is signed in at
  // once with what is known, and the profile gets a limited time to complete the names.
  async function enter(token: string | undefined, newUser: AuthUser): Promise<void> {
    if (!token) return
    _setAuthData(token, '', newUser)
    // The catch belongs to the profile itself, not to the race: a failure after the wait is over
    // is still handled, and a missing profile never fails the sign-in.
    const profile = fetchUserProfile().catch((cause: unknown) =>
      appLogger.warning('Profile refresh after sign-in failed:', cause),
    )
    // A profile that answers after 800 ms ends the wait there; one that needs 7 seconds is left
    // behind at 5 and still updates the user when it comes.
    await Promise.race([profile, promiseTimeout(LONGEST_PROFILE_WAIT_MS)])
  }

  /** Signing out is local and works without a network. */
  function logout(): Promise<void> {
    _clearAuthData()
    appLogger.info('User logged out successfully')
    return Promise.resolve()
  }

  /** True once a new access token is stored; never fails. */
  async function refreshAuthToken(): Promise<boolean> {
    appLogger.info('Attempting to refresh authentication token...')
    // Read from storage instead of the ref, and the user likewise if memory is empty, so this also
    // works before a restore. The empty string that a sign-in stores here counts as no token.
    const spentToken = savedStorage.readText(REFRESH_TOKEN_KEY)
    const heldUser = user.value ?? savedStorage.read(USER_KEY, isUser)
    // The saved tokens can be those of somebody who signed in in another tab.
    if (!spentToken || !heldUser || !isSavedSignInOwn()) {
      appLogger.warning('No refresh token available')
      return false
    }
    const lasts = rememberSession()
    // Asked again after the request, since the user may have signed out meanwhile, or another tab
    // may have replaced the saved tokens.
    const isSameSession = () => lasts() && isSavedSignInOwn()
    try {
      const reply = await authService.refreshToken()
      if (!isSameSession()) return false
      if (!reply.access_token) {
        appLogger.warning('Token refresh response missing access_token')
        return false
      }
      // A reply without a refresh token keeps the spent one; otherwise the next refresh would find
      // an empty string and give up.
      _setAuthData(reply.access_token, reply.refresh_token || spentToken, heldUser)
      appLogger.info('Token refresh successful')
      return true
    } catch (cause) {
      appLogger.error('Token refresh failed:', cause)
      // If the session has changed by now, the failure concerns the old one, and clearing would
      // end the session that took its place.
      if (isSameSession()) _clearAuthData()
      return false
    }
  }

  async function forgotPassword(email: string): Promise<void> {
    await runAction(
      'Failed to send password reset email.',
      () => authService.forgotPassword(email),
      failureDetail,
    )
    appLogger.info('Password reset email sent successfully.')
  }

  async function resetPassword(token: string, newPassword: string): Promise<void> {
    await runAction(
      'Password reset failed.',
      () => authService.resetPassword(token, newPassword),
      failureDetail,
    )
    appLogger.info('Password reset successful.')
  }

  function changePassword(_change: PasswordChange): Promise<void> {
    return Promise.reject(
      new Error(
        'Changing the password is not available here. To set a new one, sign out and choose "Forgot Password?" on the sign-in page.',
      ),
    )
  }

  function updateProfile(_profile: ProfileChange): Promise<void> {
    return Promise.reject(new Error('Changing the profile is not available here.'))
  }

  /** The saved sign-in is in force as soon as this returns its promise; the profile follows. */
  function loadUserFromStorage(): Promise<void> {
    // An async function runs up to its first await at once, so a valid saved sign-in is set before
    // the promise is handed out. Clearing the variable at the end lets a later call read storage
    // anew.
    pendingRestore ??= restore().finally(() => (pendingRestore = undefined))
    return pendingRestore
  }

  async function restore(): Promise<void> {
    const token = savedStorage.readText(ACCESS_TOKEN_KEY)
    // With either key missing there is nothing to restore, and storage stays as it is. A saved
    // user that is there but unusable leads to a logout instead, which removes the leftovers.
    if (!token || !savedStorage.readText(USER_KEY)) return
    const savedUser = savedStorage.read(USER_KEY, isUser)
    if (!savedUser) return await logout()
    _setAuthData(token, savedStorage.readText(REFRESH_TOKEN_KEY) ?? '', savedUser)
    await fetchUserProfile().catch((cause: unknown) =>
      appLogger.warning('Profile refresh after restoring the sign-in failed:', cause),
    )
  }

  // Lays the gateway's profile over the held user and saves the result. It rethrows failures;
  // enter and restore catch them, because the sign-in holds without a profile.
  async function fetchUserProfile(): Promise<void> {
    const isSameSession = rememberSession()
    try {
      const profile = await authService.getCurrentUser()
      if (!isSameSession() || !user.value || !isSavedSignInOwn()) return
      if (isRecord(profile)) {
        const { id, email } = user.value
        // The profile wins except where its id or email is empty. A user with id 7 who gets a
        // profile with first name "Ada", an empty email and no id keeps the 7 and the address
        // typed at sign-in.
        user.value = {
          ...user.value,
          ...profile,
          id: (profile.id as AuthUser['id'] | null) || id,
          email: (profile.email as string | null) || email,
        }
        // The session may have begun under an empty id, or under another form of it, so it takes
        // over the one that now holds.
        renameSession(String(user.value.id))
        savedStorage.write(USER_KEY, user.value)
      }
      appLogger.info('User profile hydrated', user.value.email)
      status.value = 'success'
    } catch (cause) {
      appLogger.error('Failed to fetch user profile:', cause)
      throw cause
    }
  }

  function _setAuthData(newAccessToken: string, newRefreshToken: string, newUser: AuthUser): void {
    beginSession(String(newUser.id))
    accessToken.value = newAccessToken
    refreshToken.value = newRefreshToken
    user.value = newUser
    // Requests read the token from storage, so it has to be there before anything is sent; and the
    // user before it, so that no other tab takes it for its own.
    savedStorage.write(USER_KEY, newUser)
    savedStorage.writeText(ACCESS_TOKEN_KEY, newAccessToken)
    savedStorage.writeText(REFRESH_TOKEN_KEY, newRefreshToken)
    // Not awaited, so that signing in doesn't depend on this answer.
    void account.fetchOandaConfig()
  }

  function _clearAuthData(): void {
    // When another tab has saved a different sign-in, the keys are no longer this tab's to remove;
    // just the session here ends.
    if (isSavedSignInOwn()) {
      for (const key of [ACCESS_TOKEN_KEY, REFRESH_TOKEN_KEY, USER_KEY]) savedStorage.remove(key)
    }
    // The refs are not touched here: ending the session calls forgetUser through the binding
    // below.
    endSession()
  }

  function forgetUser(): void {
    user.value = null
    accessToken.value = null
    refreshToken.value = null
    status.value = 'idle'
    error.value = null
  }
  bindToSession('auth', { stop: forgetUser, clear() {} })

  // Wraps an action in status and error. The failure is thrown on after it has been noted, so
  // callers can react and the success messages after the await are skipped.
  async function runAction(
    fallback: string,
    action: () => Promise<void>,
    explain: (cause: unknown, fallback: string) => string | null = failureText,
  ): Promise<void> {
    status.value = 'loading'
    error.value = null
    try {
      await action()
      status.value = 'success'
    } catch (cause) {
      // An explanation may be null when the failure says nothing fit to show; the fallback then
      // keeps the error from being empty.
      error.value = explain(cause, fallback) ?? fallback
      status.value = 'error'
      throw cause
    }
  }

  return {
    user,
    accessToken,
    refreshToken,
    status,
    error,
    isAuthenticated,
    authStatus: computed(() => status.value),
    authError: computed(() => error.value),
    currentUser: computed(() => user.value),
    login,
    register,
    logout,
    refreshAuthToken,
    forgotPassword,
    resetPassword,
    changePassword,
    updateProfile,
    loadUserFromStorage,
    fetchUserProfile,
    _setAuthData,
    _clearAuthData,
  }
})
