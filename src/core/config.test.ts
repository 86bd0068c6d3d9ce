/*
 * Checks which addresses the configuration derives from the build settings and the page it runs
 * in. The module works them out while it is being imported, so `loadConfig` prepares the
 * surroundings first and then imports a fresh copy.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'

interface Page {
  protocol: string
  host?: string
}

async function loadConfig(page: Page, env: Record<string, string> = {}, isNative = false) {
  // Without this the import below would return the constants computed for an earlier case.
  vi.resetModules()
  for (const [name, value] of Object.entries(env)) vi.stubEnv(name, value)
  const bridge = { Capacitor: { isNativePlatform: () => isNative } }
  // Replaces the whole window by the few fields that the configuration reads; a page without a
  // host gets an empty one.
  vi.stubGlobal('window', { location: { host: '', ...page }, ...bridge })
  return await import('./config')
}

const tab = { protocol: 'https:', host: 'app.example:8443' }

describe('gateway addresses', () => {
  afterEach(() => vi.unstubAllEnvs())

  // Just one trailing slash is cut, so '/v2//' becomes '/v2/', and a setting of blanks counts as
  // none.
  it.each([
    ['a browser tab', tab, '', '', 'wss://app.example:8443'],
    [
      'an explicit address',
      tab,
      ' https://gw.example/v2// ',
      'https://gw.example/v2/',
      'wss://gw.example/v2/',
    ],
    ['a scheme in capitals', tab, 'HTTP://gw.example', 'HTTP://gw.example', 'ws://gw.example'],
    ['blanks only', tab, '  ', '', 'wss://app.example:8443'],
  ])('for %s', async (_, page, setting, api, socket) => {
    const config = await loadConfig(page, { VITE_API_BASE_URL: setting })
    expect(config.API_BASE_URL).toBe(api)
    expect(config.PROXY_WS_URL).toBe(socket)
    expect(config.SIGNAL_PIPELINE_URL).toBe(api)
  })

  it.each([
    ['capacitor:', false],
    ['https:', true],
  ])('fall back to this machine in a client packaged under %s', async (protocol, isNative) => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
    const config = await loadConfig({ protocol }, {}, isNative)
    expect(config.CORVANE_URL).toBe('http://localhost:8000')
    expect(config.PROXY_WS_URL).toBe('ws://localhost:8000')
    // The other addresses reuse the one already resolved, so the fallback warns once.
    expect(warn).toHaveBeenCalledOnce()
  })

  it('take a socket origin of its own', async () => {
    const config = await loadConfig(tab, { VITE_WS_ORIGIN: 'wss://ticks.example/' })
    expect(config.PROXY_WS_URL).toBe('wss://ticks.example')
  })
})
