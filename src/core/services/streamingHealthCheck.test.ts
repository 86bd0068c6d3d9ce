// @vitest-environment node
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import WebSocket from 'ws'
import { createGateway, type Gateway } from '../../../gateway/createGateway'

/**
 * Set anew for every test, because the tests break the gateway they get.
 */
let gateway: Gateway

beforeEach(async () => {
  for (const method of ['log', 'info', 'debug', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {})
  }
  gateway = await createGateway()
  const user = await gateway.users.add({ email: 'a@b', first_name: '', last_name: '' }, 'secret')
  const token = gateway.users.issueToken('access', user!, 60_000, 'test')
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => (key === 'access_token' ? token : null),
  })
  vi.stubGlobal('WebSocket', WebSocket)
  vi.stubEnv('VITE_API_BASE_URL', gateway.url)
  // Forgets the modules of an earlier test, so that the import in check() evaluates them anew,
  // after the stubs and with this gateway's address.
  vi.resetModules()
})
afterEach(async () => {
  vi.unstubAllEnvs()
  await gateway.close()
})

async function check(instrument?: string) {
  const { streamingHealthCheck } = await import('./streamingHealthCheck')
  return streamingHealthCheck.checkStreamHealth(5000, 'M1', 3, instrument)
}

it('passes when candles and ticks arrive, and leaves no stream open', async () => {
  expect(await check('GBP/USD')).toMatchObject({
    connected: true,
    historyReceived: true,
    ticksReceived: 3,
    requiredTicksReceived: true,
    errors: [],
  })
  // Closing a socket is a handshake, so check() can return shortly before the gateway has dropped
  // the stream from its list.
  await vi.waitFor(() => expect(gateway.ticks.open).toEqual([]))
})

// The 10 s at the end leave room for the check's own limit of 5000 ms, which equals Vitest's
// default for a whole test.
it.each([
  ['no stream', () => gateway.ticks.refuse(true), { connected: false, ticksReceived: 0 }],
  [
    'no candles',
    () => gateway.faults.add({ path: /unified/, status: 500 }),
    { connected: true, ticksReceived: 3, historyReceived: false },
  ],
])(
  'fails with %s',
  async (_, fail, metrics) => {
    fail()
    const result = await check()
    expect(result).toMatchObject({ ...metrics, requiredTicksReceived: false })
    // A step that succeeds adds no message, so one broken step leaves exactly one.
    expect(result.errors).toHaveLength(1)
  },
  10_000,
)
