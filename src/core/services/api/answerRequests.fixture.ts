/*
 * Swaps an axios client's adapter for a function, so tests run the client's real interceptors
 * without a network. Each request is noted in the returned array before `answer` runs; its result
 * becomes a 200 reply or, for a `Failure`, a rejection.
 */
import { AxiosError, type AxiosInstance } from 'axios'
import { vi } from 'vitest'

export interface SentRequest {
  method: string
  /** With its query. */
  url: string
  body: unknown
}

/** Answers a client's requests in place of the gateway and notes them down. */
export function answerRequests(
  client: AxiosInstance,
  answer: (request: SentRequest) => unknown = () => undefined,
): SentRequest[] {
  const sent: SentRequest[] = []
  vi.spyOn(console, 'log').mockImplementation(() => {})
  client.defaults.adapter = async (config) => {
    const data: unknown = config.data
    // Axios has already serialised JSON bodies here; they are parsed back so tests can compare
    // objects.
    const request = {
      method: config.method!.toUpperCase(),
      url: client.getUri({ ...config, baseURL: '' }),
      body: typeof data === 'string' ? (JSON.parse(data) as unknown) : data,
    }
    sent.push(request)
    const reply = await answer(request)
    const status = reply instanceof Failure ? reply.status : 200
    const response = { data: reply, status, statusText: '', headers: {}, config }
    // Axios leaves rejecting bad statuses to the adapter.
    if (reply instanceof Failure) {
      throw new AxiosError(`status ${status}`, undefined, config, null, response)
    }
    return response
  }
  return sent
}

/** The answer that refuses a request. */
export class Failure {
  constructor(
    readonly status: number,
    readonly detail?: string,
  ) {}
}
