/*
 * Takes one module-wide session through sign-in, sign-out and a change of user, and checks which
 * store hooks run.
 */
import { describe, expect, it, vi } from 'vitest'
import { beginSession, bindToSession, endSession, rememberSession, sessionUserId } from './session'

describe('session', () => {
  it('stops the stores at sign-out and empties them only for another user', () => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    const fail = () => {
      throw new Error('broken')
    }
    // Bound first, so it throws before the other store's turn, and that store must be called all
    // the same.
    bindToSession('faulty', { stop: fail, clear: fail })
    const store = { stop: vi.fn(), clear: vi.fn() }
    bindToSession('positions', store)

    beginSession('anna')
    const isAnnasFirst = rememberSession()
    beginSession('anna')
    expect(isAnnasFirst()).toBe(true)

    endSession()
    expect(store.stop).toHaveBeenCalledOnce()
    expect(sessionUserId.value).toBeNull()

    beginSession('anna')
    expect(isAnnasFirst()).toBe(false)
    expect(store.clear).not.toHaveBeenCalled()

    const isAnnasSecond = rememberSession()
    beginSession('ben')
    // The second stop comes from beginSession, which ends anna's session before ben's starts.
    expect(store.stop).toHaveBeenCalledTimes(2)
    expect(store.clear).toHaveBeenCalledOnce()
    expect(isAnnasSecond()).toBe(false)
    endSession()
  })
})
