/*
 * Follows chart errors from being reported to being retried, recovered or dropped, using a fake
 * clock and the events that the handler sends to the window. Each handler lives in an effect
 * scope, so that stopping the scope stands for the chart going away.
 */
import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useNotification } from '@/core/composables/useNotification'
import { useChartErrorHandler, type ChartErrorEventDetail } from './useChartErrorHandler'

const announced: string[] = []
const remember = (event: Event) => {
  const { error, retryCount } = (event as CustomEvent<ChartErrorEventDetail>).detail
  // A missing retry count joins as empty text, and trim removes the space that it leaves behind.
  announced.push([event.type, error.message, retryCount].join(' ').trim())
}

let scope = effectScope()
const createHandler = (options?: Parameters<typeof useChartErrorHandler>[0]) =>
  scope.run(() => useChartErrorHandler({ autoRetry: true, ...options }))!

beforeEach(() => {
  // Set before a handler exists, so that its retry delay runs on the fake clock.
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockReturnValue()
  scope = effectScope()
  announced.length = 0
  window.addEventListener('chart-error-retry', remember)
  window.addEventListener('chart-error-recovery', remember)
})

afterEach(() => {
  scope.stop()
  // The window outlives each test, so a listener left there would go on recording.
  window.removeEventListener('chart-error-retry', remember)
  window.removeEventListener('chart-error-recovery', remember)
  vi.useRealTimers()
})

it('retries once by itself, then on request, and gives up after three', () => {
  const { handleInitializationError, retryError, lastError, canRetry } = createHandler()
  const { id } = handleInitializationError('No chart')
  vi.advanceTimersByTime(1999)
  expect(announced).toEqual([])
  // Ten more seconds bring one retry only: the handler repeats by itself just once.
  vi.advanceTimersByTime(10_000)
  expect(announced).toEqual(['chart-error-retry No chart 1'])

  // The automatic retry counts as the first of three, so two requests succeed and the third is
  // refused.
  expect([retryError(id), retryError(id), retryError(id)]).toEqual([true, true, false])
  expect(announced).toHaveLength(3)
  expect(lastError.value?.retryCount).toBe(3)
  expect(canRetry.value).toBe(false)
})

it('tells of errors that leave the chart usable, and never retries them', () => {
  const { handleValidationError, retryError } = createHandler()
  const { id } = handleValidationError('Failed to change chart type')
  const { notifications, clearAllNotifications } = useNotification()
  expect(notifications.value.map(({ message }) => message)).toEqual(['Failed to change chart type'])
  // The list of notifications is shared, so it is emptied here for whatever runs next.
  clearAllNotifications()
  expect(retryError(id)).toBe(false)
  expect(retryError('')).toBe(false)
  expect(announced).toEqual([])
})

it('forgets what was recovered, and everything with its chart', () => {
  const { handleDataError, recoverFromError, hasErrors, getErrorSummary } = createHandler()
  const { id } = handleDataError('No candles')
  handleDataError('No ticks')
  expect(getErrorSummary()).toEqual({ total: 2, byType: { data: 2 }, retryable: 2, critical: 0 })
  // The first call removes the error, so the second finds nothing to recover.
  expect([recoverFromError(id), recoverFromError(id)]).toEqual([true, false])
  expect(announced).toEqual(['chart-error-recovery No candles'])
  expect(hasErrors.value).toBe(true)
  scope.stop()
  // The error about ticks was still waiting for its retry; after the stop that retry must not
  // come, and the recovery stays the only event.
  vi.advanceTimersByTime(10_000)
  expect(announced).toHaveLength(1)
})
