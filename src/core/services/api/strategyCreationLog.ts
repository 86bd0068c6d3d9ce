/*
 * Writes the course of one strategy creation to the console, each line marked with the same
 * request id. The caller reports the sending first, then either a failure or an answer, and after
 * an answer whether its form was recognised. The start time and the id live in the closure, so
 * calls that overlap stay apart in the output.
 */
import type { AxiosResponse } from 'axios'
import type { StrategyDraft } from '@/core/types/strategies'
import { isRecord } from '@/core/utils/records'
import { RequestError } from '@/core/utils/requestError'
import { apiClient } from './client'
import type { toStrategyBody } from './strategyBody'

const json = (value: unknown) => JSON.stringify(value, null, 2)

/** Follows one strategy on its way to the gateway, where a lost field is hard to find later. */
export function logStrategyCreation(path: string) {
  const started = Date.now()
  // The start time in milliseconds plus up to nine base-36 digits; the slice drops the leading
  // "0." of the random number. The id appears in these lines alone and isn't sent.
  const requestId = `req_${started}_${Math.random().toString(36).slice(2, 11)}`
  const line = (text: string) => `[Strategies API] [${requestId}] ${text}`
  const log = (text: string, ...values: unknown[]) => console.log(line(text), ...values)
  const duration = () => Date.now() - started

  return {
    sending(draft: StrategyDraft, body: ReturnType<typeof toStrategyBody>): void {
      log('===== CREATE STRATEGY CALLED =====')
      log('Strategy:', draft)
      // The text fixes the draft as it is now, while a console may show a logged object as it is
      // when someone opens it. Members that are undefined drop out of the text.
      log('Strategy as JSON:', json(draft))
      log('Mapped body:', body)
      log('Main members:', {
        name: body.name,
        description: body.description,
        type: body.strategy_type,
        active: body.is_active,
        instrument: body.instrument,
        timeframe: body.timeframe,
        parameters: Object.keys(body.parameters),
      })
      log('Parameters:', json(body.parameters))
      log(`Making POST request to ${path}`, {
        baseURL: apiClient.defaults.baseURL,
        url: apiClient.getUri({ url: path }),
      })
    },

    answered({ status, headers, data }: AxiosResponse<unknown>): void {
      log(`Reply after ${duration()}ms`)
      log('Status:', status)
      // Copied into a plain object, so the console lists the header names and values directly.
      log('Headers:', { ...headers })
      log('Body:', json(data))
    },

    recognised(form: string): void {
      log(`Reply form: ${form}`)
    },

    unrecognised(data: unknown): void {
      // The reply can be anything here, even null or text. Those fall back to an empty object, and
      // the members read as undefined instead of throwing.
      const { status, data: inner, id, strategy_id } = isRecord(data) ? data : {}
      const structure = { hasBody: Boolean(data), type: typeof data, status, data: inner, id }
      console.error(line('Reply form not recognised:'), { ...structure, strategy_id, body: data })
    },

    failed(error: unknown, requestData: object): void {
      // The cast checks nothing: if a string was thrown, all three are undefined.
      const { message, name, stack } = error as Error
      // Just a RequestError is read for status and reply data; with other errors both stay
      // undefined in the log.
      const { status, data: responseData } = error instanceof RequestError ? error : {}
      console.error(line('Creating the strategy failed:'), {
        requestId,
        message,
        name,
        status,
        responseData,
        requestUrl: path,
        requestMethod: 'POST',
        requestData,
        durationMs: duration(),
        stack,
      })
    },
  }
}
