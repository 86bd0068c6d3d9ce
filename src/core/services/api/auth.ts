/*
 * Calls the gateway's sign-in, registration, profile and password routes through `apiClient` and
 * returns the bare reply bodies. Nothing is stored here: `refreshToken` reads the saved refresh
 * token, but keeping the tokens that come back is up to the caller.
 */
import { savedStorage } from '@/core/utils/storage'
import { apiClient } from './client'

export interface Credentials {
  /** The e-mail address. */
  username: string
  password: string
}

export interface Registration {
  email: string
  password: string
  first_name: string
  last_name: string
}

export interface SignInReply {
  access_token?: string
  user_id?: string | number
}

export interface RefreshReply {
  access_token?: string
  refresh_token?: string
}

export type ProfileReply = Record<string, unknown> | null

export const authService = {
  async login({ username, password }: Partial<Credentials>): Promise<SignInReply> {
    // The name is trimmed and lower-cased, the password left as typed, since spaces and case count
    // in it. Missing fields become empty strings; `URLSearchParams` would otherwise send the word
    // "undefined".
    const form = new URLSearchParams({
      username: (username ?? '').trim().toLowerCase(),
      password: password ?? '',
      grant_type: 'password',
    })
    const { data } = await apiClient.post<SignInReply>('/api/v1/auth/login', form, {
      headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    })
    return data
  },

  async register(registration: Registration): Promise<SignInReply> {
    const { data } = await apiClient.post<SignInReply>('/api/v1/auth/register', registration)
    return data
  },

  async logout(): Promise<void> {
    await apiClient.post('/api/v1/auth/logout')
  },

  async getCurrentUser(): Promise<ProfileReply> {
    const { data } = await apiClient.get<ProfileReply>('/api/v1/auth/me')
    return data
  },

  // `apiClient` leaves the bearer token off this route, so the refresh token in the body has to
  // speak for the user.
  async refreshToken(): Promise<RefreshReply> {
    const { data } = await apiClient.post<RefreshReply>('/api/v1/auth/refresh', {
      refresh_token: savedStorage.readText('refresh_token'),
    })
    return data
  },

  async forgotPassword(email: string): Promise<void> {
    await apiClient.post('/api/v1/auth/forgot-password', { email })
  },

  async resetPassword(token: string, newPassword: string): Promise<void> {
    await apiClient.post('/api/v1/auth/reset-password', { token, new_password: newPassword })
  },
}
