/*
 * Drives a single action through its outcomes by giving it `send` and `reread` functions that the
 * tests settle by hand. Holding a promise open makes the busy phase observable; settling it then
 * shows which outcome `run` reports and when the action is free again.
 */
import { describe, expect, it, vi } from 'vitest'
import { RequestError } from './requestError'
import { createSingleAction } from './singleAction'

describe('single action', () => {
  it('sends once while it runs', async () => {
    // Replaced as soon as `send` is called, which `run` does before its first await, so the real
    // resolver is in place by the time of `confirm('17')`.
    let confirm = (_id: string) => {}
    const send = vi.fn(() => new Promise<string>((resolve) => (confirm = resolve)))
    const action = createSingleAction({ send, fallback: 'Order failed' })
    const first = action.run()
    expect(await action.run()).toEqual({ kind: 'busy' })
    confirm('17')
    expect(await first).toEqual({ kind: 'confirmed', value: '17' })
    expect(send).toHaveBeenCalledOnce()
    expect(action.isBusy.value).toBe(false)
  })

  it('tells a refusal with its reason', async () => {
    const error = new RequestError({
      message: 'Request failed with status code 400',
      status: 400,
      data: { detail: 'Insufficient margin' },
    })
    const action = createSingleAction({
      send: () => Promise.reject(error),
      fallback: 'Order failed',
    })
    expect(await action.run()).toEqual({ kind: 'refused', reason: 'Insufficient margin', error })
  })

  it('stays busy after a lost reply until the state was read again', async () => {
    let finishReading = () => {}
    const reread = vi.fn(() => new Promise<void>((resolve) => (finishReading = resolve)))
    // Without a status the outcome is unknown, which is what triggers `reread`.
    const lost = new RequestError({ message: 'timeout of 120000ms exceeded' })
    const action = createSingleAction({
      send: () => Promise.reject(lost),
      fallback: 'Order failed',
      reread,
    })
    const outcome = action.run()
    // The rejection is handled in later microtasks; calling `finishReading` before `reread` ran
    // would hit the empty placeholder and leave the outcome pending for good.
    await vi.waitFor(() => expect(reread).toHaveBeenCalledOnce())
    expect(action.isBusy.value).toBe(true)
    finishReading()
    expect(await outcome).toMatchObject({ kind: 'unknown' })
    expect(action.isBusy.value).toBe(false)
  })
})
