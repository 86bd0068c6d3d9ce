import type { Router } from 'vue-router'
import { followSavedSignIn } from './session'

const streams = new Set<WebSocket>()

/**
 * A page in memory falls behind the saved sign-in when somebody signs in or out in another tab, and
 * when the browser keeps it after it was left, to show it again as it was on "Back".
 */
export function followPageVisits(router: Router): void {
  window.addEventListener('storage', ({ key }) => {
    if (key === 'user' || key === null) followSavedSignIn()
  })
  window.addEventListener('pagehide', () => streams.forEach((stream) => stream.close()))
  window.addEventListener('pageshow', ({ persisted }) => {
    if (!persisted) return
    followSavedSignIn()
    // Whoever was signed out meanwhile is led from here to the sign-in.
    void router.replace({ path: router.currentRoute.value.fullPath, force: true })
  })
}

/** A kept page would hold its streams open. They are found closed when it is shown again. */
export function closeOnLeaving(stream: WebSocket): WebSocket {
  streams.add(stream)
  stream.addEventListener('close', () => streams.delete(stream))
  return stream
}
