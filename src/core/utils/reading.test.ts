/*
 * Tests readings with answers given by hand, so that they can arrive late, in the wrong order or
 * not at all. A session is begun before each test and ended after it, because a reading only
 * accepts answers from the session it was asked in.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { useReading } from '@/core/composables/useReading'
import { beginSession, endSession } from '@/core/session'
import { createReading } from './reading'
import { RequestError } from './requestError'

beforeEach(() => {
  vi.useFakeTimers()
  beginSession('ada')
})
afterEach(() => {
  endSession()
  vi.useRealTimers()
})

/** A reading whose answers the test gives. */
function answers<T>() {
  // In the order of the calls: `waiting[n]` answers call n, counted from 0 over the whole test.
  const waiting: { resolve: (answer: T) => void; reject: (cause: Error) => void }[] = []
  const read = vi.fn(() => new Promise<T>((resolve, reject) => waiting.push({ resolve, reject })))
  return { read, waiting }
}

test('asks once for all who want it, and keeps what was known when a later reading fails', async () => {
  const { read, waiting } = answers<string>()
  const reading = createReading({ read, fallback: 'Not readable' })
  const first = reading.refresh()
  // Joins the first reading, so both get the answer to a single call.
  const second = reading.refresh()
  waiting[0]!.resolve('trades')
  expect([await first, await second, read.mock.calls.length]).toEqual([true, true, 1])

  const failed = reading.refresh()
  // The error has no message of its own, so the fallback is shown, while the earlier data stays.
  waiting[1]!.reject(new RequestError({ message: '', status: 503 }))
  expect(await failed).toBe(false)
  expect([reading.data.value, reading.error.value]).toEqual(['trades', 'Not readable'])
})

test('an answer about a former subject, a former user or from before a change counts as none', async () => {
  const { read, waiting } = answers<string>()
  let account = 'A'
  const reading = createReading({ read, fallback: '', subject: () => account })
  const ofA = reading.refresh()
  account = 'B'
  // The open reading is about A and can't be joined, so a second call goes out. Its answer arrives
  // first, and A's later one is dropped.
  const ofB = reading.refresh()
  waiting[1]!.resolve('of B')
  waiting[0]!.resolve('of A')
  expect([await ofA, await ofB, reading.data.value]).toEqual([false, true, 'of B'])

  const before = reading.refresh()
  // `refresh` would have joined the open reading here; `refreshAnew` makes a call of its own and
  // outdates the earlier one.
  const after = reading.refreshAnew()
  waiting[3]!.resolve('after')
  waiting[2]!.resolve('before')
  expect([await before, await after, reading.data.value]).toEqual([false, true, 'after'])

  const late = reading.refresh()
  endSession()
  waiting[4]!.resolve('of the former user')
  // The subject is still B, but the session has changed, so this doesn't join anything from
  // before.
  const ofNextUser = reading.refresh()
  waiting[5]!.resolve('of the next user')
  expect([await late, await ofNextUser]).toEqual([false, true])
  expect(reading.data.value).toBe('of the next user')
})

test('ends a reading that hangs, and tries again by itself until it succeeds', async () => {
  const { read, waiting } = answers<string>()
  const reading = createReading({ read, fallback: '', timeoutMs: 1000 })
  const scope = effectScope()
  scope.run(() => useReading(reading))
  await vi.advanceTimersByTimeAsync(1000)
  expect(reading.error.value).toBe('The gateway took too long to answer.')
  // By 4000 ms after the timeout a second call has gone out without anyone asking for it.
  await vi.advanceTimersByTimeAsync(4000)
  waiting[1]!.resolve('there')
  await vi.advanceTimersByTimeAsync(0)
  expect([reading.data.value, reading.error.value]).toEqual(['there', null])
  scope.stop()
  // Ten minutes without a further call, now that the reading has succeeded and its scope is gone.
  await vi.advanceTimersByTimeAsync(600_000)
  expect(read).toHaveBeenCalledTimes(2)
})
