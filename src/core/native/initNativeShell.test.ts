/*
 * Runs the native start-up against mocked plugins and a mocked router. Registered listeners are
 * kept by name, so a test can play the phone and fire a back press or a link itself.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { initNativeShell } from './initNativeShell'

type Listener = (event: { url?: string; canGoBack?: boolean }) => void

const listeners: Record<string, Listener> = {}
/**
 * Imports run before the rest of the file, and the mock factories with them, so what these read at
 * once has to be hoisted. `listeners` is read only when a listener is added and needs no hoisting.
 */
const shell = vi.hoisted(() => ({
  hideSplash: vi.fn(),
  exitApp: vi.fn(() => Promise.resolve()),
  push: vi.fn((path: string) => Promise.resolve(path)),
}))

// The empty `StatusBar` has no methods, so the first step throws in these tests and the later ones
// must still run.
vi.mock('@capacitor/status-bar', () => ({ Style: {}, StatusBar: {} }))
vi.mock('@capacitor/splash-screen', () => ({ SplashScreen: { hide: shell.hideSplash } }))
vi.mock('@capacitor/app', () => ({
  App: {
    exitApp: shell.exitApp,
    addListener: (name: string, listener: Listener) => (listeners[name] = listener),
  },
}))
vi.mock('@/core/router', () => {
  const pages = ['/dashboard', '/strategy', '/settings/brokerage']
  return {
    router: {
      push: shell.push,
      // An empty `matched` stands for a path without a page.
      resolve: (path: string) => ({ matched: pages.filter((page) => page === path) }),
    },
  }
})

beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.stubGlobal('Capacitor', { isNativePlatform: () => true })
})

it('does nothing in a browser', async () => {
  vi.stubGlobal('Capacitor', undefined)
  await initNativeShell()
  expect(shell.hideSplash).not.toHaveBeenCalled()
  expect(console.warn).not.toHaveBeenCalled()
})

it('goes on without a working status bar', async () => {
  await initNativeShell()
  expect(console.warn).toHaveBeenCalledWith('[native] StatusBar init skipped:', expect.anything())
  expect(shell.hideSplash).toHaveBeenCalled()
  expect(Object.keys(listeners)).toEqual(['backButton', 'appUrlOpen'])
})

it.each([
  ['corvane://dashboard', '/dashboard'],
  ['corvane:///dashboard', '/dashboard'],
  ['corvane://settings/brokerage?a=1#b', '/settings/brokerage'],
  ['corvane://app/strategy', '/strategy'],
  ['corvane://nowhere', null],
  ['corvane://', null],
  ['no link', null],
])('opens %s as %s', async (url, page) => {
  await initNativeShell()
  // Starting again replaced the listeners, but the row must count only its own pushes.
  shell.push.mockClear()
  listeners.appUrlOpen!({ url })
  expect(shell.push.mock.calls).toEqual(page ? [[page]] : [])
})

it('leaves the application at the first page only', async () => {
  const back = vi.spyOn(window.history, 'back').mockImplementation(() => {})
  await initNativeShell()
  listeners.backButton!({ canGoBack: true })
  expect(back).toHaveBeenCalled()
  expect(shell.exitApp).not.toHaveBeenCalled()
  listeners.backButton!({ canGoBack: false })
  await flushPromises()
  expect(shell.exitApp).toHaveBeenCalled()
})
