/*
 * Drives the console capture with a fake clock and a stubbed fetch, and reads back what was
 * shipped by parsing the posted bodies. The module builds its logger on import, which wraps the
 * console and starts a timer, so each test resets the module registry and imports it again once
 * the spies are in place.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { ConsoleLogger, FrontendLogBatch } from './consoleLogger'

describe('console capture', () => {
  const send = vi.fn<(url: string, init: RequestInit) => Promise<Response>>()
  const printError = vi.fn()
  let capture: ConsoleLogger
  const batches = () =>
    send.mock.calls.map(([, init]) => JSON.parse(init.body as string) as FrontendLogBatch)

  beforeEach(async () => {
    vi.useFakeTimers()
    vi.resetModules()
    for (const method of ['log', 'info', 'warn', 'debug'] as const) {
      vi.spyOn(console, method).mockImplementation(() => {})
    }
    // The logger saves the console methods it finds on import, so this spy has to come first; it
    // then receives whatever the logger passes through.
    vi.spyOn(console, 'error').mockImplementation(printError)
    printError.mockClear()
    send.mockReset().mockResolvedValue(new Response(null, { status: 204 }))
    vi.stubGlobal('fetch', send)
    ;({ consoleLogger: capture } = await import('./consoleLogger'))
  })
  afterEach(() => {
    capture.destroy()
    vi.useRealTimers()
  })

  it('ships the newest hundred lines of a burst in one batch', async () => {
    for (let line = 1; line <= 150; line++) console.log('line', line)
    await vi.advanceTimersByTimeAsync(2000)
    expect(batches()).toHaveLength(1)
    expect(batches()[0]!.logs).toHaveLength(100)
    expect(batches()[0]!.logs[0]).toMatchObject({ level: 'log', message: 'line 51', data: [51] })
  })

  it('sends an error at once, and one raised meanwhile with the next tick', async () => {
    console.error('first')
    // The request for the first error is still open, so this one stays queued until the tick.
    console.error('second')
    expect(batches().map(({ logs }) => logs[0]!.message)).toEqual(['first'])
    await vi.advanceTimersByTimeAsync(2000)
    expect(batches().map(({ logs }) => logs[0]!.message)).toEqual(['first', 'second'])
  })

  it('loses no other line to a value that refers back to itself', async () => {
    const loop: Record<string, unknown> = {}
    loop.self = loop
    console.warn('odd', loop)
    // The warning only waits in the queue; this error triggers the flush that carries both.
    capture.logError('Unhandled Promise Rejection', { reason: loop })
    await vi.advanceTimersByTimeAsync(0)
    expect(batches()[0]!.logs).toHaveLength(2)
  })

  it('drops a batch that the gateway refuses and tells it on the console only', async () => {
    send.mockResolvedValueOnce(new Response(null, { status: 500, statusText: 'Broken' }))
    console.error('lost')
    // A tick passes after the refusal. A single request shows that neither the batch nor the
    // failure message was queued again.
    await vi.advanceTimersByTimeAsync(2000)
    expect(printError.mock.lastCall?.[0]).toBe('Console logger error:')
    expect(send).toHaveBeenCalledOnce()
  })

  it('leaves the query out of the address, in the fragment as well', async () => {
    window.history.replaceState(null, '', '/?view=app#/reset-password?token=secret')
    console.error('here')
    await vi.advanceTimersByTimeAsync(0)
    expect(batches()[0]!.url).toMatch(/\/#\/reset-password$/)
  })
})
