/*
 * Runs the gateway client's interceptors against a fake adapter to check token renewal, sign-out,
 * change of user, the queue for readings and the naming of time-outs. The setup signs in user 1
 * with the token `old`, which is refused as expired until the `refresh` mock stores `new`. Tests
 * replace `answer` to change the replies, then look at `sent` and at the calls of `refresh`.
 */
import axios, { AxiosError, type AxiosAdapter, type InternalAxiosRequestConfig } from 'axios'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { beginSession, endSession } from '@/core/session'
import { RequestError } from '@/core/utils/requestError'
import { apiClient } from './client'
import { connectTokenRefresh } from './tokenRecovery'

interface Reply {
  status: number
  data?: unknown
}

const expired: Reply = { status: 401, data: { detail: 'Token has expired' } }
const ok: Reply = { status: 200, data: 'done' }

describe('gateway client', () => {
  const refresh = vi.fn<() => Promise<boolean>>()
  const sent: { url: string; token: string | undefined }[] = []
  let answer: (request: InternalAxiosRequestConfig, token: string | undefined) => Reply

  // Notes the token that really went out, after the interceptors have run. Statuses from 300 up
  // are rejected here because axios expects that of its adapter.
  const adapter: AxiosAdapter = (request) => {
    const token = (request.headers.get('Authorization') as string | null)?.replace('Bearer ', '')
    sent.push({ url: request.url!, token })
    const { status, data } = answer(request, token)
    const reply = { status, data, statusText: '', headers: {}, config: request }
    return status < 300
      ? Promise.resolve(reply)
      : Promise.reject(new AxiosError(`status ${status}`, undefined, request, null, reply))
  }

  beforeEach(() => {
    for (const method of ['log', 'warn', 'error'] as const) {
      vi.spyOn(console, method).mockImplementation(() => {})
    }
    sent.length = 0
    // `mockReset` drops the calls and results of the test before; the default refresh then stores
    // a new token, as a real one has to before the request is sent again.
    refresh.mockReset().mockImplementation(() => {
      localStorage.setItem('access_token', 'new')
      return Promise.resolve(true)
    })
    connectTokenRefresh(refresh)
    localStorage.setItem('access_token', 'old')
    localStorage.setItem('user', '{"id":1}')
    // The session's user matches the id in the stored `user`. The test with the other tab breaks
    // just this match.
    beginSession('1')
    answer = (_, token) => (token === 'old' ? expired : ok)
    // The default of axios itself is replaced too, so requests sent without `apiClient` also end
    // up here.
    apiClient.defaults.adapter = axios.defaults.adapter = adapter
  })
  afterEach(() => localStorage.clear())

  it('renews an expired token once for all requests that failed together', async () => {
    // Both requests leave with `old` and both fail, yet they wait for the same refresh and are
    // then sent once more each.
    const replies = await Promise.all([apiClient.get('/a'), apiClient.get('/b')])
    expect(replies.map(({ data }) => data as string)).toEqual(['done', 'done'])
    expect(refresh).toHaveBeenCalledOnce()
    expect(sent.filter(({ token }) => token === 'new').map(({ url }) => url)).toEqual(['/a', '/b'])
  })

  it('passes on a second 401 instead of refreshing for ever', async () => {
    // The new token is refused as well. Without a stop after the resent request, refreshing and
    // sending would go round endlessly.
    answer = () => expired
    await expect(apiClient.get('/a')).rejects.toMatchObject({ status: 401 })
    expect(refresh).toHaveBeenCalledOnce()
  })

  // In these cases a 401 doesn't mean that the user's token has run out: the password or reset
  // link was wrong, nobody is signed in any more, or `detail` says something else. In the last row
  // `detail` is a list, so code that looks for text in it must cope with that.
  it.each<[string, string, () => void, Reply]>([
    ['a wrong password', '/api/v1/auth/login', () => {}, expired],
    ['a spent reset link', '/api/v1/auth/reset-password', () => {}, expired],
    ['a signed-out poll', '/a', () => localStorage.clear(), expired],
    ['a missing right', '/a', () => {}, { status: 401, data: { detail: 'Not authenticated' } }],
    ['a validation list', '/a', () => {}, { status: 401, data: { detail: [{ msg: 'token' }] } }],
  ])('leaves the sign-in alone after %s', async (_, url, prepare, reply) => {
    prepare()
    answer = () => reply
    await expect(apiClient.get(url)).rejects.toMatchObject({ status: 401, data: reply.data })
    expect(refresh).not.toHaveBeenCalled()
  })

  it('never sends a request again for the user who signed in meanwhile', async () => {
    // The user changes while the order is under way. A working token is in storage by then, so a
    // resend would succeed, but on the wrong account; the single entry in `sent` shows that none
    // was made.
    answer = () => {
      endSession()
      localStorage.setItem('access_token', 'new')
      return expired
    }
    await expect(apiClient.post('/orders')).rejects.toMatchObject({ status: 401 })
    expect(sent).toEqual([{ url: '/orders', token: 'old' }])
  })

  it('sends nothing with the token of somebody who signed in in another tab', async () => {
    // Storage is shared between tabs, the session of this tab is not: it still belongs to user 1,
    // so the token of user 2 must stay unused.
    localStorage.setItem('user', '{"id":2}')
    localStorage.setItem('access_token', "Ben's")
    await apiClient.post('/orders')
    expect(sent).toEqual([{ url: '/orders', token: undefined }])
  })

  it('lets orders pass while readings wait for their turn', async () => {
    // Holds the replies back until the test releases them, so that the queue stays full.
    const answers: (() => void)[] = []
    apiClient.defaults.adapter = (request) => {
      sent.push({ url: request.url!, token: undefined })
      return new Promise((resolve) =>
        answers.push(() =>
          resolve({ data: null, status: 200, statusText: '', headers: {}, config: request }),
        ),
      )
    }
    // Four readings take the four places and `/5` waits. The order passes the queue by; `/5`
    // follows once `/1` has been answered.
    const readings = ['/1', '/2', '/3', '/4', '/5'].map((url) => apiClient.get(url))
    const urls = () => sent.map(({ url }) => url).join(' ')
    await vi.waitFor(() => expect(urls()).toBe('/1 /2 /3 /4'))
    void apiClient.post('/order')
    await vi.waitFor(() => expect(urls()).toBe('/1 /2 /3 /4 /order'))
    answers[0]!()
    await vi.waitFor(() => expect(urls()).toBe('/1 /2 /3 /4 /order /5'))
    // Answers the rest; `/1` is resolved a second time, which has no effect on a promise.
    answers.forEach((answer) => answer())
    await Promise.all(readings)
  })

  it('names a time-out alike however the request was sent', async () => {
    // Settles when its signal is aborted and not before, as a real `fetch` would with a silent
    // server.
    const neverAnswers = ({ signal }: Request) =>
      new Promise((_, reject) => (signal.onabort = () => reject(signal.reason as Error)))
    vi.stubGlobal('fetch', neverAnswers)
    // The `fetch` adapter reports `ETIMEDOUT`, which `toRequestError` turns into the
    // `ECONNABORTED` known from other requests.
    await expect(
      apiClient.get('http://gateway/slow', { adapter: 'fetch', timeout: 1 }),
    ).rejects.toMatchObject({ code: 'ECONNABORTED' })
  })

  it('keeps the user signed in when the broker refuses its own token', async () => {
    // `/auth/me` still accepts the user's token, so the 401 can concern just the broker's. Neither
    // a refresh nor a sign-out may follow.
    answer = ({ url }) =>
      url!.endsWith('/auth/me') ? ok : { status: 401, data: { detail: 'Broker token invalid' } }
    await expect(apiClient.get('/api/v1/brokers/credentials')).rejects.toMatchObject({
      status: 401,
    })
    expect(refresh).not.toHaveBeenCalled()
    expect(localStorage.getItem('access_token')).toBe('old')
  })

  it('signs out when no new token comes', async () => {
    // Stubbed so that the test can watch the page change without making one.
    const load = vi.spyOn(window.location, 'assign').mockImplementation(() => {})
    refresh.mockResolvedValue(false)
    await expect(apiClient.get('/a')).rejects.toBeInstanceOf(RequestError)
    expect(localStorage.getItem('access_token')).toBeNull()
    expect(localStorage.getItem('user')).toBeNull()
    expect(load).toHaveBeenCalledExactlyOnceWith('/login')
  })
})
