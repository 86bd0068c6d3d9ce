/*
 * Checks that copies made for the log leave out request details, end on circular or failing
 * objects and stay short.
 */
import { describe, expect, it } from 'vitest'
import { RequestError } from './requestError'
import { toLogText, toPlainData } from './plainData'

describe('plain data', () => {
  it('keeps the secrets of a failed request out, however deep the error lies', () => {
    const failure = new RequestError({
      message: 'Request failed with status code 422',
      status: 422,
      data: { detail: [{ msg: 'too short', input: 'hunter2' }] },
      request: { headers: { Authorization: 'Bearer secret' }, data: 'password=hunter2' },
    })
    // The last entry bypasses `toPlainData`, so the error's own JSON form has to leave the secrets
    // out as well.
    const logged = JSON.stringify([
      toPlainData({ list: [{ reason: failure }] }),
      toPlainData(new Error('outer', { cause: failure })),
      failure,
    ])
    expect(logged).toContain('status code 422')
    expect(logged).not.toMatch(/hunter2|secret/)
  })

  it('writes a value that refers back to itself', () => {
    const loop: Record<string, unknown> = { name: 'loop' }
    loop.self = loop
    // `self` is found among its own ancestors and is described instead of copied again.
    expect(toPlainData(loop)).toEqual({ name: 'loop', self: '[Object: Object] [object Object]' })
  })

  it('survives a getter that fails', () => {
    const broken = {
      get value(): string {
        throw new Error('gone')
      },
    }
    // One failing getter costs the whole record: the copy is given up and the object described.
    expect(toLogText(broken)).toBe('[Object: Object] [object Object]')
  })

  it('stays small for a long series', () => {
    const candles = Array.from({ length: 5000 }, (_, time) => ({ time, close: 1.1 }))
    expect(toLogText(candles).length).toBeLessThan(12_000)
    // 100 candles and a closing text, `… 4900 more`.
    expect(toPlainData(candles)).toHaveLength(101)
  })
})
