/*
 * Keeps a copy of the broker credentials in tab storage, so that a reloaded page has something to
 * go on. Saving stamps the copy with the current user, and loading hands it out if that stamp
 * still matches. Both ways lead through toStub, which decides the fields and their defaults.
 */
import { sessionUserId } from '@/core/session'
import type { BrokerCredentials } from '@/core/types/accounts'
import { isRecord } from '@/core/utils/records'
import { tabStorage } from '@/core/utils/storage'

export const OANDA_STUB_STORAGE_KEY = 'corvane_oanda_stub'

/** What a reload may know of the credentials before the gateway answers. */
export type OandaConfigStub = BrokerCredentials

interface StoredStub extends OandaConfigStub {
  /** A tab outlives the sign-in; the next user must not be shown this account. */
  owner: string | null
}

/**
 * Copies named fields, so the owner stamp of a stored stub doesn't reach the caller. The two
 * account ids stand in for each other when one is missing.
 */
export function toStub(credentials: BrokerCredentials): OandaConfigStub {
  const { default_account_id: defaultId, account_id: id } = credentials
  return {
    exists: credentials.exists,
    broker_type: credentials.broker_type || 'oanda',
    environment: credentials.environment || 'practice',
    default_account_id: defaultId ?? id,
    account_id: id ?? defaultId,
    account_name: credentials.account_name,
    created_at: credentials.created_at,
    updated_at: credentials.updated_at,
  }
}

/**
 * Checks no field but exists; toStub fills gaps in the others on loading.
 */
const isStoredStub = (value: unknown): value is StoredStub =>
  isRecord(value) && value.exists === true

export function loadStubFromStorage(): OandaConfigStub | null {
  const stored = tabStorage.read(OANDA_STUB_STORAGE_KEY, isStoredStub)
  return stored && stored.owner === sessionUserId.value ? toStub(stored) : null
}

/**
 * Null, or credentials that don't exist, remove an earlier stub instead of leaving it for the next
 * reload.
 */
export function saveStubToStorage(credentials: BrokerCredentials | null): void {
  if (!credentials?.exists) return clearOandaStubFromStorage()
  const stored: StoredStub = { ...toStub(credentials), owner: sessionUserId.value }
  tabStorage.write(OANDA_STUB_STORAGE_KEY, stored)
}

export function clearOandaStubFromStorage(): void {
  tabStorage.remove(OANDA_STUB_STORAGE_KEY)
}
