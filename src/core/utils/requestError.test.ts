/*
 * Pins down what the user reads about a failed request and when its result counts as unknown. The
 * text cases follow the order of preference: the detail in the reply, then the error's own
 * message, then the caller's fallback.
 */
import { describe, expect, it } from 'vitest'
import { RequestError, failureText, isOutcomeUnknown } from './requestError'

const reply = (status: number, data?: unknown) =>
  new RequestError({ message: `Request failed with status code ${status}`, status, data })

describe('the text of a failure', () => {
  it.each([
    ['a text', reply(400, { detail: 'Insufficient margin' }), 'Insufficient margin'],
    [
      'validation records',
      reply(422, { detail: [{ msg: 'value is not a valid email' }, { msg: 'too short' }] }),
      'value is not a valid email; too short',
    ],
    ['no detail', reply(500, '<html>'), 'Request failed with status code 500'],
    ['no reply', new RequestError({ message: 'Network Error' }), 'Network Error'],
    ['not even an error', undefined, 'Login failed'],
  ])('comes from %s', (_, error, text) => {
    expect(failureText(error, 'Login failed')).toBe(text)
  })
})

// A status of 500 stays unknown even when its body explains the failure, while a 400 is a definite
// no. An error that is no `RequestError` never counts as unknown.
describe('an unknown outcome', () => {
  it.each([
    [new RequestError({ message: 'timeout of 120000ms exceeded', code: 'ECONNABORTED' }), true],
    [reply(504), true],
    [reply(500), true],
    [reply(500, { detail: 'Insufficient margin' }), true],
    [reply(400, { detail: 'Unknown instrument' }), false],
    [new TypeError('a fault of our own'), false],
  ])('%s: %s', (error, unknown) => {
    expect(isOutcomeUnknown(error)).toBe(unknown)
  })
})
