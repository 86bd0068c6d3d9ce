import { readonly, shallowRef } from 'vue'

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
