/*
 * Drives the poller with fake timers and a poll that stays open until the test finishes it. That
 * shows when ticks are skipped because a request is under way, and how claims, `start` and `stop`
 * begin and end the timer.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { Poller } from './poller'

describe('poller', () => {
  // Resolves the newest poll only; each call of `poll` replaces it.
  let finish: () => void
  const poll = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)))
  const settle = async () => {
    finish()
    // Advancing by nothing lets promise callbacks run, so the poller notices that its request has
    // ended.
    await vi.advanceTimersByTimeAsync(0)
  }

  beforeEach(() => {
    vi.useFakeTimers()
    poll.mockClear()
  })
  afterEach(() => vi.useRealTimers())

  it('runs for its holders at the fastest period, one request at a time', async () => {
    const poller = new Poller({ name: 'news', intervalMs: 1000, poll })
    poller.acquire()
    poller.acquire(200)
    expect(poll).toHaveBeenCalledTimes(1)
    // The ticks at 200, 400 and 600 ms find the first request still open and do nothing.
    await vi.advanceTimersByTimeAsync(600)
    expect(poll).toHaveBeenCalledTimes(1)
    await settle()
    await vi.advanceTimersByTimeAsync(200)
    expect(poll).toHaveBeenCalledTimes(2)
    await settle()

    // One claim is left, and the period stays at 200 ms: it returns to 1000 only when the last
    // claim goes.
    poller.release()
    await vi.advanceTimersByTimeAsync(200)
    expect(poll).toHaveBeenCalledTimes(3)
    poller.release()
    // One release too many; the count stops at zero.
    poller.release()
    await settle()
    await vi.advanceTimersByTimeAsync(5000)
    expect(poll).toHaveBeenCalledTimes(3)
    expect(poller.intervalMs).toBe(1000)
  })

  it('leaves nothing running when the only claim goes during the first request', async () => {
    const poller = new Poller({ name: 'news', intervalMs: 1000, poll })
    poller.acquire()
    poller.release()
    await settle()
    expect(vi.getTimerCount()).toBe(0)
  })

  it('starts afresh for the next user although an old request hangs', () => {
    const poller = new Poller({ name: 'news', intervalMs: 1000, poll })
    poller.acquire()
    poller.stop()
    poller.acquire()
    // `stop` forgets the open request, so the new claim polls at once.
    expect(poll).toHaveBeenCalledTimes(2)
    poller.stop()
  })

  it('runs without a claim until somebody releases', async () => {
    const poller = new Poller({ name: 'news', intervalMs: 1000, poll })
    poller.start()
    await settle()
    poller.acquire()
    poller.start()
    // One poll each from `start`, the first claim and the second `start`, which doesn't wait for
    // the claim's open request.
    expect(poll).toHaveBeenCalledTimes(3)
    poller.release()
    expect(vi.getTimerCount()).toBe(0)
    poller.start()
    poller.release()
    expect(poller.isActive).toBe(false)
  })

  it('goes on after a failed request', async () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    poll.mockRejectedValueOnce(new Error('offline'))
    const poller = new Poller({ name: 'news', intervalMs: 1000, poll })
    poller.acquire()
    await vi.advanceTimersByTimeAsync(1000)
    expect(poll).toHaveBeenCalledTimes(2)
    poller.stop()
  })
})
