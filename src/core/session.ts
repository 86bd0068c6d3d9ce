import { readonly, shallowRef } from 'vue'
import { isRecord } from './utils/records'
import { savedStorage, tabStorage } from './utils/storage'

/**
 * Whose session it is. Stores outlive a sign-out, so each store that holds a user's things says
 * here how it stops and how it empties; nobody else has to know which stores there are.
 */
export interface SessionBound {
  /** Ends timers, sockets and claims. The data stays, for the same user's next sign-in. */
  stop?: () => void
  /** Empties everything that belongs to the user. */
  clear: () => void
}

const EXPIRED_KEY = 'session_expired'
const boundStores = new Map<string, SessionBound>()
const userId = shallowRef<string | null>(null)
let dataOwner: string | null = null
let sessionNumber = 0

/** The signed-in user's id; null while nobody is signed in. */
export const sessionUserId = readonly(userId)

export function bindToSession(storeId: string, store: SessionBound): void {
  boundStores.set(storeId, store)
}

/** Starts or continues a session. Call it before anything is loaded or saved for the user. */
export function beginSession(id: string): void {
  if (userId.value === id) return
  tabStorage.remove(EXPIRED_KEY)
  if (userId.value !== null) endSession()
  if (dataOwner !== null && dataOwner !== id) {
    forEachStore((store) => store.clear())
  }
  dataOwner = id
  userId.value = id
}

/** The gateway's profile can know the user by another id than the sign-in reply did. */
export function renameSession(id: string): void {
  if (userId.value === null) return
  dataOwner = id
  userId.value = id
}

export function endSession(): void {
  sessionNumber++
  userId.value = null
  forEachStore((store) => store.stop?.())
}

const isSavedUser = (value: unknown): value is { id: unknown } => isRecord(value) && 'id' in value

/**
 * Tabs share the saved sign-in, but not what they hold in memory: whether it is still that of this
 * tab's user.
 */
export function isSavedSignInOwn(): boolean {
  return savedUserId() === userId.value
}

function savedUserId(): string | null {
  const user = savedStorage.read('user', isSavedUser)
  return user && String(user.id)
}

/**
 * For whenever the sign-in may have changed behind the page's back: in another tab, or while the
 * browser kept the page. The session ends before the page is loaded anew, which can take a while.
 */
export function followSavedSignIn(): void {
  if (isSavedSignInOwn()) return
  endSession()
  window.location.reload()
}

/** The token for requests; never that of somebody who signed in elsewhere. */
export function sessionToken(): string | null {
  const token = savedStorage.readText('access_token')
  // A sign-in saves the user before his token, so what is read after the token can't be older.
  return [null, userId.value].includes(savedUserId()) ? token : null
}

/** Ends a session that the gateway no longer accepts. The tab remembers it until the next sign-in. */
export function expireSession(): void {
  endSession()
  tabStorage.writeText(EXPIRED_KEY, 'true')
}

export const hasSessionExpired = () => tabStorage.readText(EXPIRED_KEY) !== null

/** One store's fault must not leave the user's things in the others. */
function forEachStore(action: (store: SessionBound) => void): void {
  for (const [id, store] of boundStores) {
    try {
      action(store)
    } catch (error) {
      console.error(`Error during logout: ${id}`, error)
    }
  }
}

/** Remember the session before a request; the answer tells afterwards whether it still lasts. */
export function rememberSession(): () => boolean {
  const remembered = sessionNumber
  return () => remembered === sessionNumber
}
