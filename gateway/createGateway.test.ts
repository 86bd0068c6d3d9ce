// @vitest-environment node
import { mkdtempSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, describe, expect, it, vi } from 'vitest'
import WebSocket from 'ws'
import { createGateway, type Gateway, type GatewayOptions } from './createGateway'

/**
 * Made once, when the module loads, yet removed after each test. A test that writes into it
 * directly must therefore create it again first.
 */
const folder = mkdtempSync(join(tmpdir(), 'gateway-'))
/**
 * Each gateway that start() has opened and afterEach has still to close.
 */
const running: Gateway[] = []

/**
 * Starts a gateway on a free port, since the options leave the port at 0, and returns helpers
 * bound to its address. Several gateways can thus run side by side in one test.
 */
async function start(options?: GatewayOptions) {
  const gateway = await createGateway(options)
  running.push(gateway)

  async function send(method: string, path: string, body?: unknown, token?: string) {
    // A form goes out without a content type of its own, because fetch derives the right one from
    // URLSearchParams. Anything else is marked as JSON, even when there is no body.
    const form = body instanceof URLSearchParams
    const response = await fetch(gateway.url + path, {
      method,
      headers: {
        accept: 'application/json, text/plain, */*',
        ...(!form && { 'content-type': 'application/json' }),
        ...(token && { authorization: `Bearer ${token}` }),
      },
      ...(body !== undefined && { body: form ? body : JSON.stringify(body) }),
    })
    const text = await response.text()
    // An empty answer stays an empty string, as JSON.parse would throw on it.
    return { status: response.status, body: text && (JSON.parse(text) as Record<string, string>) }
  }

  // Doesn't check the status: a refused registration resolves too, with the error body and no
  // tokens in it. It rejects only when no readable answer arrives, which the tests of dropped
  // connections rely on.
  const register = async (email: string, password = 'secret') => {
    const { body } = await send('POST', '/api/v1/auth/register', { email, password })
    return body as Record<'access_token' | 'refresh_token' | 'user_id', string>
  }
  const login = (username: string, password: string) =>
    send('POST', '/api/v1/auth/login', new URLSearchParams({ username, password }))
  const me = (token?: string) => send('GET', '/api/v1/auth/me', undefined, token)
  return { gateway, send, register, login, me }
}

/**
 * Collects messages from the moment of connecting, so none is missed while a test waits for
 * something else. `closed` resolves with the close code and never rejects.
 */
function connect(gateway: Gateway, path: string) {
  const socket = new WebSocket(gateway.url.replace('http', 'ws') + path)
  const messages: Record<string, unknown>[] = []
  socket.on('message', (data: Buffer) => {
    messages.push(JSON.parse(data.toString()) as Record<string, unknown>)
  })
  const closed = new Promise<number>((resolve) => socket.on('close', resolve))
  // An 'error' event without a listener would be thrown and end the run. Refused and broken
  // connections still emit 'close' afterwards, and that is what tests wait for.
  socket.on('error', () => {})
  return { socket, messages, closed }
}

afterEach(async () => {
  // Closing comes before removing the folder, because close() flushes users to a data file that
  // may lie in it. splice(0) empties the list, so the next test starts with none. Tests that close
  // a gateway themselves have it closed a second time here, so close() must bear being repeated.
  await Promise.all(running.splice(0).map((gateway) => gateway.close()))
  rmSync(folder, { recursive: true, force: true })
})

describe('signing in', () => {
  it('registers an address once and finds it in any case', async () => {
    const { send, register, login, me } = await start()
    const { access_token: token, user_id: id } = await register('Ann@Example.com')
    // The address comes back as it was typed, while the sign-in below finds it in lower case. The
    // password, in contrast, must match in case.
    expect((await me(token)).body).toMatchObject({ id, email: 'Ann@Example.com' })

    expect((await login('ann@example.com', 'secret')).body).toMatchObject({ user_id: id })
    expect(await login('ann@example.com', 'Secret')).toEqual({
      status: 401,
      body: { detail: 'Incorrect e-mail address or password' },
    })
    expect((await login('bob@example.com', 'secret')).status).toBe(401)

    const again = { email: 'ANN@example.com', password: 'other' }
    expect((await send('POST', '/api/v1/auth/register', again)).status).toBe(409)
    // Both problems arrive in one answer, in the order of the fields. toMatchObject compares the
    // array's length too, so a third problem would fail here, while the `loc` of each is left
    // open.
    expect(await send('POST', '/api/v1/auth/register', { email: 'nobody' })).toMatchObject({
      status: 422,
      body: { detail: [{ msg: 'Enter a valid e-mail address' }, { msg: 'Enter a password' }] },
    })
  })

  it('ends access tokens in time and renews them with a refresh token, once', async () => {
    // The gateway reads this variable through `now`, so a test moves time by assigning to it
    // instead of waiting.
    let time = Date.now()
    const { gateway, send, register, me } = await start({
      now: () => time,
      accessTokenLifetimeMs: 1000,
    })
    const first = await register('ann@example.com')
    // Exactly the lifetime: a token issued at 0 with 1000 ms to live is already expired at 1000,
    // not only at 1001.
    time += 1000
    expect(await me(first.access_token)).toEqual({
      status: 401,
      body: { detail: 'Token has expired' },
    })
    expect((await me('made-up')).body).toEqual({ detail: 'Could not validate credentials' })
    expect((await me()).body).toEqual({ detail: 'Not authenticated' })
    // A refresh token is no substitute for an access token, although it is still valid for the
    // renewal below.
    expect((await me(first.refresh_token)).status).toBe(401)

    const refresh = { refresh_token: first.refresh_token }
    const second = await send('POST', '/api/v1/auth/refresh', refresh)
    const { access_token: renewed } = second.body as { access_token: string }
    expect((await me(renewed)).status).toBe(200)
    // The first renewal used the refresh token up, so sending the same one again is refused.
    expect((await send('POST', '/api/v1/auth/refresh', refresh)).status).toBe(401)

    // Expires the renewed token without moving the clock, which shows that expiry can also be
    // brought about by hand.
    gateway.users.expireAccessTokens(gateway.users.findByEmail('ann@example.com')!)
    expect((await me(renewed)).body).toEqual({ detail: 'Token has expired' })
  })

  it('ends all tokens of a sign-in at sign-out, and only those', async () => {
    const { send, register, login, me } = await start()
    const here = await register('ann@example.com')
    const elsewhere = (await login('ann@example.com', 'secret')).body as typeof here
    // Marked as JSON but without content, so this request also passes through the parser's case
    // for empty bodies.
    await send('POST', '/api/v1/auth/logout', undefined, here.access_token)
    expect((await me(here.access_token)).status).toBe(401)
    // `here` is the whole answer to the registration; its refresh_token is the field that counts.
    // Signing out with the access token has ended this one as well.
    expect((await send('POST', '/api/v1/auth/refresh', here)).status).toBe(401)
    expect((await me(elsewhere.access_token)).status).toBe(200)
  })

  it('resets a password with the mailed token, once, and ends every sign-in', async () => {
    vi.spyOn(console, 'info').mockReturnValue()
    const { gateway, send, register, login, me } = await start()
    const { access_token: old } = await register('ann@example.com')
    await send('POST', '/api/v1/auth/forgot-password', { email: 'ann@example.com' })
    // Takes the token from the gateway, where a user would take it from the mail.
    const reset = { token: gateway.lastResetToken('ann@example.com'), new_password: 'new secret' }
    expect((await send('POST', '/api/v1/auth/reset-password', reset)).status).toBe(200)
    // A used reset token gives 400 rather than 401: it is the content that no longer does, not the
    // sign-in.
    expect((await send('POST', '/api/v1/auth/reset-password', reset)).status).toBe(400)
    expect((await login('ann@example.com', 'secret')).status).toBe(401)
    expect((await login('ann@example.com', 'new secret')).status).toBe(200)
    expect((await me(old)).status).toBe(401)
  })
})

describe('the state file', () => {
  it('brings users back after a restart and holds no secret in the clear', async () => {
    // Nobody creates `nested` here, so the gateway has to do it when it saves.
    const dataFile = join(folder, 'nested', 'state.json')
    const before = await start({ dataFile })
    const { access_token: token } = await before.register('ann@example.com', 'my password')
    // Awaited, because close() writes the file at its very end and the next gateway reads it when
    // it starts.
    await before.gateway.close()
    const { me } = await start({ dataFile })
    expect((await me(token)).status).toBe(200)
    expect(readFileSync(dataFile, 'utf8')).not.toMatch(new RegExp(`my password|${token}`))
  })

  it('is set aside when damaged', async () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue()
    // The folder is gone if an earlier test has run, and writeFileSync creates no folders.
    mkdirSync(folder, { recursive: true })
    const dataFile = join(folder, 'state.json')
    writeFileSync(dataFile, '{"users":{"a":')
    const { register } = await start({ dataFile })
    expect(await register('ann@example.com')).toHaveProperty('access_token')
    // The new name of the damaged file is known only from the warning. Should its wording change,
    // `aside` is empty and the read below fails.
    const aside = /The old file: (.*)/.exec(String(warn.mock.calls[0]?.[0]))?.[1] ?? ''
    expect(readFileSync(aside, 'utf8')).toBe('{"users":{"a":')
  })
})

describe('candles and ticks', () => {
  // Months count from 0, so this is 15 March 2026, 13:47:31 UTC. Being 31 seconds into a minute,
  // it leaves the 13:47 candle unfinished.
  const NOW = Date.UTC(2026, 2, 15, 13, 47, 31)
  const unified = '/api/v1/analysis/unified/EUR_USD'

  it('answers the two requests that clients poll with', async () => {
    const { gateway, send, register } = await start({ now: () => NOW })
    const { access_token: token } = await register('ann@example.com')
    // With closed_only off, the running minute counts as one of the two candles: 13:46 is
    // complete, and 13:47 closes at the current quote. The clock stands still, so quote and candle
    // can be compared exactly.
    const latest = { timeframe: 'M1', candles_required: 2, closed_only: false, price: 'MBA' }
    const { bid, ask, mid } = gateway.market.quote('EUR_USD')
    expect((await send('POST', unified, latest, token)).body).toMatchObject({
      ohlc_data: {
        data: [
          { time: '2026-03-15T13:46:00.000Z' },
          { time: '2026-03-15T13:47:00.000Z', close: mid, bid_close: bid, ask_close: ask },
        ],
      },
    })
    expect((await send('POST', unified, latest)).status).toBe(401)
    expect((await send('POST', unified.replace('USD', 'XXX'), latest, token)).status).toBe(404)
    // One more than the limit, so the test fails if the bound moves in either direction.
    expect(await send('POST', unified, { candles_required: 5001 }, token)).toMatchObject({
      status: 422,
      body: { detail: [{ msg: 'candles_required must be <= 5000' }] },
    })
  })

  it('streams the prices that quotes and candles show, until cut', async () => {
    // Runs on the real clock, since ticks have to arrive by themselves.
    const { gateway, register } = await start()
    const { access_token: token } = await register('ann@example.com')
    const { socket, messages, closed } = connect(gateway, `/ws/ticks/EUR_USD?token=${token}`)
    socket.on('open', () => socket.send('{"type":"ping"}'))
    await vi.waitFor(() => expect(messages.length).toBeGreaterThan(4), 3000)
    const types = messages.map(({ type }) => type)
    expect(types).toEqual(expect.arrayContaining(['status', 'pong', 'tick']))
    const tick = messages.findLast(({ type }) => type === 'tick')!
    // Asks for the quote at the tick's own time. Equal prices show that they follow from the time
    // and not from who asks or when.
    const { mid } = gateway.market.quote('EUR_USD', Date.parse(String(tick.time)))
    expect(tick.mid).toBe(mid)

    // Refusing comes before cutting; the other way round, a client that reconnects at once could
    // slip in between.
    gateway.ticks.refuse(true)
    gateway.ticks.cut()
    await closed
    const refused = connect(gateway, `/ws/ticks/EUR_USD?token=${token}`)
    await refused.closed
    // Not even a status message arrives, unlike the refusals below, which give a reason before
    // they close.
    expect(refused.messages).toEqual([])
  })

  // The second case carries no token and still hears about the instrument, so an unknown
  // instrument is reported ahead of a missing sign-in.
  it.each([
    ['EUR_USD?token=made-up', 'Could not validate credentials'],
    ['EUR_XXX', 'Unknown instrument EUR_XXX'],
  ])('explains why it closes %s', async (path, message) => {
    const { gateway } = await start()
    const { closed, messages } = connect(gateway, `/ws/ticks/${path}`)
    // 1008 is the WebSocket code for a policy violation. The connection opens first, because a
    // client could not read a message from a refused upgrade.
    expect(await closed).toBe(1008)
    expect(messages).toEqual([{ type: 'error', message }])
  })
})

describe('faults', () => {
  const health = '/api/v1/system/health'

  it('answer otherwise, as often as asked, and can be taken back', async () => {
    const { gateway, send } = await start()
    // Strikes the first request and is then used up, so the second gets the real answer.
    gateway.faults.add({ path: health, status: 503, times: 1 })
    // Has a body but no status, so it answers with 200. It stays until `remove` is called.
    const remove = gateway.faults.add({ path: /^\/api\/v1\/market/, body: { status: 'closed' } })
    expect((await send('GET', health)).status).toBe(503)
    expect((await send('GET', health)).status).toBe(200)
    expect((await send('GET', '/api/v1/market/status')).body).toEqual({ status: 'closed' })
    remove()
    expect((await send('GET', '/api/v1/market/status')).body).toHaveProperty('sessions')
  })

  it('lose the answer to a request before or after it was carried out', async () => {
    const { gateway, register } = await start()
    const path = '/api/v1/auth/register'
    // The method is in lower case on purpose: faults compare it in upper case.
    gateway.faults.add({ method: 'post', path, dropConnection: true, times: 1 })
    await expect(register('ann@example.com')).rejects.toThrow()
    expect(gateway.users.findByEmail('ann@example.com')).toBeUndefined()

    // The client sees the same lost connection as before, but now the user exists, as the fault
    // strikes only when the answer is about to leave.
    gateway.faults.add({ path, dropConnection: true, afterwards: true, times: 1 })
    await expect(register('ann@example.com')).rejects.toThrow()
    expect(gateway.users.findByEmail('ann@example.com')).toBeDefined()
    // Both attempts are in the log, because requests are noted before a fault can strike them.
    expect(gateway.requests.filter((request) => request.path === path)).toHaveLength(2)
  })

  it('leave requests hanging, which keeps nothing from closing', async () => {
    const { gateway, send } = await start()
    gateway.faults.add({ path: health, hang: true })
    // The expectation is attached before anything is awaited, so the rejection that close() causes
    // does not go unhandled.
    const lost = expect(send('GET', health)).rejects.toThrow()
    gateway.faults.add({ path: /^\/ws\//, hang: true })
    connect(gateway, '/ws/ticks/EUR_USD')
    // Both requests must have reached the gateway before it closes, or nothing would be hanging
    // yet.
    await vi.waitFor(() => expect(gateway.requests).toHaveLength(2))
    await gateway.close()
    await lost
  })
})

describe('paths', () => {
  // What a browser accepts when it opens a page. Scripts and API calls send other values, and the
  // gateway chooses between page and JSON by them.
  const page = 'text/html,application/xhtml+xml,*/*;q=0.8'

  // /health appears twice: as a page of the client and as a JSON answer, depending on the accept
  // header. Missing assets and unknown API paths give JSON even to a browser, so a page never
  // stands in for a script.
  it.each([
    ['/', page, 200, 'text/html'],
    ['/login?next=/chart', page, 200, 'text/html'],
    ['/api-test', page, 200, 'text/html'],
    ['/health', page, 200, 'text/html'],
    ['/health', '*/*', 200, 'application/json'],
    ['/assets/app.js', '*/*', 200, 'application/javascript'],
    ['/assets/gone.js', '*/*', 404, 'application/json'],
    ['/assets/gone.js', page, 404, 'application/json'],
    ['/api/v1/unknown', page, 404, 'application/json'],
    ['/..%2fstate.json', page, 404, 'application/json'],
  ])('%s asked for as %s gives %i %s', async (path, accept, status, type) => {
    const clientFolder = join(folder, 'client')
    mkdirSync(join(clientFolder, 'assets'), { recursive: true })
    // Lies beside the client folder, where /..%2fstate.json would lead. The 404 thus means that
    // the path was not followed, not that there was no file.
    writeFileSync(join(folder, 'state.json'), '{}')
    writeFileSync(join(clientFolder, 'index.html'), '<!doctype html>')
    writeFileSync(join(clientFolder, 'assets', 'app.js'), 'export {}')
    const { gateway } = await start({ clientFolder })
    const response = await fetch(gateway.url + path, { headers: { accept } })
    expect([response.status, response.headers.get('content-type')]).toEqual([
      status,
      expect.stringContaining(type),
    ])
    // Only assets that were found may be cached for good. A 404 or a page kept that long would
    // hide a later build from the browser.
    const lasting = response.headers.get('cache-control')?.includes('immutable') ?? false
    expect(lasting).toBe(status === 200 && path.startsWith('/assets/'))
  })
})
