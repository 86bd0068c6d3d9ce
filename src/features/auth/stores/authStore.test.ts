/*
 * Runs the auth store against mocked gateway services, with the real session module and the real
 * localStorage. Most tests sign in through the store, then compare two places that have to agree:
 * what the store holds in memory and what is saved for the next start. Timing matters in some of
 * them, since a profile can answer after its user has left.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { authService, type ProfileReply } from '@/core/services/api/auth'
import { brokersService } from '@/core/services/api/brokers'
import { sessionUserId } from '@/core/session'
import { RequestError } from '@/core/utils/requestError'
import { useAuthStore } from './authStore'

/**
 * A plain copy of the storage, so that comparing it with an empty object proves that no key at all
 * was left behind.
 */
const saved = () => Object.fromEntries(Object.entries(localStorage)) as Record<string, string>

describe('auth store', () => {
  let auth: ReturnType<typeof useAuthStore>

  beforeEach(() => {
    for (const method of ['debug', 'info', 'warn', 'error'] as const) {
      vi.spyOn(console, method).mockImplementation(() => {})
    }
    localStorage.clear()
    setActivePinia(createPinia())
    auth = useAuthStore()
    vi.spyOn(authService, 'login').mockResolvedValue({ access_token: 'token', user_id: 7 })
    vi.spyOn(brokersService, 'getBrokerCredentials').mockResolvedValue({ exists: false })
    vi.spyOn(authService, 'getCurrentUser').mockResolvedValue({ first_name: 'Ada', email: '' })
  })
  // The session is imported from outside Pinia, so a new Pinia alone would not end it between
  // tests.
  afterEach(() => auth.logout())

  const signIn = () => auth.login({ username: 'Ada@Example.com', password: 'secret' })

  it('signs in, completes the user from the profile and keeps both over a restart', async () => {
    await signIn()
    expect(auth.user).toMatchObject({ id: 7, email: 'Ada@Example.com', first_name: 'Ada' })
    expect(auth.status).toBe('success')

    // A second Pinia stands for a reloaded page: the new store's memory is empty and it has just
    // localStorage to go by.
    setActivePinia(createPinia())
    const restarted = useAuthStore()
    // Not awaited on purpose: the saved sign-in has to count before the profile has answered.
    void restarted.loadUserFromStorage()
    expect(restarted.isAuthenticated).toBe(true)
    expect(sessionUserId.value).toBe('7')
  })

  it('shows why the gateway refused, and passes the failure on', async () => {
    const refusal = new RequestError({
      message: 'Request failed with status code 401',
      status: 401,
      data: { detail: 'Incorrect email or password' },
    })
    vi.mocked(authService.login).mockRejectedValue(refusal)
    await expect(signIn()).rejects.toBe(refusal)
    expect(auth.authError).toBe('Incorrect email or password')
    expect(auth.authStatus).toBe('error')
  })

  it('is not signed in by a reply without a token', async () => {
    vi.mocked(authService.login).mockResolvedValue({ user_id: 7 })
    await signIn()
    expect(auth.isAuthenticated).toBe(false)
    expect(saved()).toEqual({})
  })

  it('drops a profile that arrives after signing out', async () => {
    // Replaced below by the promise's own resolve, so that the test decides when the profile
    // arrives.
    let answer = (_profile: ProfileReply) => {}
    vi.mocked(authService.getCurrentUser).mockReturnValue(
      new Promise((resolve) => (answer = resolve)),
    )
    const signingIn = signIn()
    // The token is set before the profile is asked for, so this turns true while signIn is still
    // waiting.
    await vi.waitFor(() => expect(auth.isAuthenticated).toBe(true))
    await auth.logout()
    answer({ id: 7, email: 'ada@example.com' })
    await signingIn
    expect(auth.user).toBeNull()
    expect(saved()).toEqual({})
  })

  // The first is broken JSON, the second parses to null and the third to an array without an id.
  it.each(['{"id":', 'null', '[]'])('signs out when the saved user is %j', async (user) => {
    localStorage.setItem('access_token', 'token')
    localStorage.setItem('user', user)
    await auth.loadUserFromStorage()
    expect(auth.isAuthenticated).toBe(false)
    expect(saved()).toEqual({})
  })

  describe('refreshing the token', () => {
    it('asks nothing without a refresh token', async () => {
      const refresh = vi.spyOn(authService, 'refreshToken')
      await signIn()
      expect(await auth.refreshAuthToken()).toBe(false)
      expect(refresh).not.toHaveBeenCalled()
      expect(auth.isAuthenticated).toBe(true)
    })

    it('stores the new pair, or signs out when the gateway refuses', async () => {
      await signIn()
      // Written straight to storage, because refreshAuthToken takes the token from there and not
      // from the store's ref.
      localStorage.setItem('refresh_token', 'first')
      const refresh = vi.spyOn(authService, 'refreshToken').mockResolvedValue({
        access_token: 'fresh',
      })
      expect(await auth.refreshAuthToken()).toBe(true)
      // The reply brought no refresh token of its own, so the old one, "first", stays in use.
      expect(saved()).toMatchObject({ access_token: 'fresh', refresh_token: 'first' })

      refresh.mockRejectedValue(new RequestError({ message: 'Unauthorized', status: 401 }))
      expect(await auth.refreshAuthToken()).toBe(false)
      expect(auth.isAuthenticated).toBe(false)
      expect(saved()).toEqual({})
    })
  })
})
