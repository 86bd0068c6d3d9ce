/*
 * Keeps a list of failures for one chart and turns requests to retry or recover into window
 * events. Each failure enters through addError, which logs it and then either shows a notice or,
 * with autoRetry, starts a timer that calls retryError. The event is dispatched synchronously, so
 * a listener has done its synchronous work, such as adding a further error, before retryError goes
 * on. The list is replaced on each change and not mutated, because a shallowRef notices only a new
 * array.
 */
import { computed, onScopeDispose, shallowRef } from 'vue'
import { useNotification } from '@/core/composables/useNotification'
import { createLogger } from '@/core/utils/logger'

export type ChartErrorType =
  'initialization' | 'connection' | 'data' | 'indicator' | 'validation' | 'timeout'

export interface ChartError {
  id: string
  type: ChartErrorType
  message: string
  details: unknown
  timestamp: Date
  retryable: boolean
  /** Retries that were asked for so far. */
  retryCount: number
  /** Only of what can be retried. */
  maxRetries?: number
}

export interface ChartErrorOptions {
  maxRetries?: number
  retryDelay?: number
  /** Retries each error once by itself, `retryDelay` after it was added. */
  autoRetry?: boolean
  /** Tells the user of errors that leave the chart usable. */
  showNotifications?: boolean
}

/** What both window events carry; a page can hold several charts, so the error names its own. */
export interface ChartErrorEventDetail {
  /**
   * The same object that the list holds while the event runs, so a listener can tell by identity
   * whether the error is one of its own.
   */
  error: ChartError
  /**
   * Sent with a retry only: the number of the attempt that is asked for, one more than the error's
   * own count at that moment.
   */
  retryCount?: number
}

const CRITICAL: readonly ChartErrorType[] = ['initialization', 'validation']

const log = createLogger('useChartErrorHandler')

/** The errors of one chart. It announces retries; the chart itself does what they ask for. */
export function useChartErrorHandler(options: ChartErrorOptions = {}) {
  const { maxRetries = 3, retryDelay = 2000, autoRetry = false, showNotifications = true } = options
  const notification = useNotification()
  const errors = shallowRef<readonly ChartError[]>([])
  const isHandlingError = shallowRef(false)
  // Holds automatic retries by error id, so that removing an error or disposing the scope can
  // cancel them.
  const timers = new Map<string, ReturnType<typeof setTimeout>>()

  const find = (errorId: string) => errors.value.find(({ id }) => id === errorId)

  // A caller whose retry failed passes the attempt number as retryCount. The new error then
  // continues the count of the former one instead of starting again at 0.
  function addError(
    type: ChartErrorType,
    message: string,
    details?: unknown,
    retryable = false,
    retryCount = 0,
  ): ChartError {
    const error: ChartError = {
      id: `error_${Date.now()}_${Math.random().toString(36).slice(2, 11)}`,
      type,
      message,
      details,
      timestamp: new Date(),
      retryable,
      retryCount,
      ...(retryable && { maxRetries }),
    }
    errors.value = [...errors.value, error]
    log.error(`[${type.toUpperCase()}] ${message}`, details)
    // The timer is set here and nowhere else, so an error retries itself once at most. Further
    // automatic attempts need a new error: with maxRetries 3, errors added with counts 0, 1 and 2
    // get a timer and one added with 3 does not.
    if (autoRetry && retryable && retryCount < maxRetries) {
      timers.set(
        error.id,
        setTimeout(() => retryError(error.id), retryDelay),
      )
    }
    // Errors that can be retried stay silent here, whether or not a timer was started for them.
    if (showNotifications && !retryable) notification.showError(message, 'Chart')
    return error
  }

  // Fixes the type and the default for retryable, which a caller can still override as the third
  // argument.
  const report =
    (type: ChartErrorType, retryableByDefault: boolean) =>
    (message: string, details?: unknown, retryable = retryableByDefault): ChartError =>
      addError(type, message, details, retryable)

  function remove(isRemoved: (error: ChartError) => boolean): void {
    // Timers go first, while the list still tells which ids are meant. An error without a timer
    // yields undefined, which clearTimeout ignores.
    for (const { id } of errors.value.filter(isRemoved)) clearTimeout(timers.get(id))
    errors.value = errors.value.filter((error) => !isRemoved(error))
  }

  function clearError(errorId: string): boolean {
    if (!find(errorId)) return false
    remove(({ id }) => id === errorId)
    log.info(`Cleared error: ${errorId}`)
    return true
  }

  function clearAllErrors(): void {
    remove(() => true)
    log.info('Cleared all errors')
  }

  function clearErrorsByType(type: ChartErrorType): void {
    remove((error) => error.type === type)
    log.info(`Cleared all ${type} errors`)
  }

  /** Asks the chart to try again; false when there is nothing that can be retried. */
  function retryError(errorId: string): boolean {
    const error = find(errorId)
    if (!error?.retryable) {
      log.warning(`Cannot retry error ${errorId}: not retryable or not found`)
      return false
    }
    // With maxRetries 3, a count of 2 still allows attempt 3. After that the count is 3 and the
    // next call returns false.
    if (error.retryCount >= maxRetries) {
      log.warning(`Max retries exceeded for error ${errorId}`)
      return false
    }
    const retryCount = error.retryCount + 1
    log.info(`Retrying error ${errorId} (attempt ${retryCount})`)
    isHandlingError.value = true
    // Listeners must get the object that is still in the list, which is why the count is raised
    // only after this call.
    announce('chart-error-retry', { error, retryCount })
    isHandlingError.value = false
    // Starts from the current list, since a listener may have added or removed errors. If it
    // removed this one, nothing matches and the error does not come back.
    errors.value = errors.value.map((other) => (other === error ? { ...error, retryCount } : other))
    return true
  }

  function recoverFromError(errorId: string): boolean {
    const error = find(errorId)
    if (!error) return false
    log.info(`Recovering from error ${errorId}: ${error.message}`)
    // Cleared before the event, so that listeners find a list without this error. The event still
    // carries the object.
    clearError(errorId)
    announce('chart-error-recovery', { error })
    return true
  }

  function getErrorsByType(type: ChartErrorType): ChartError[] {
    return errors.value.filter((error) => error.type === type)
  }

  function getErrorSummary() {
    const byType: Partial<Record<ChartErrorType, number>> = {}
    // Types without errors get no key: two data errors and one timeout give { data: 2, timeout: 1
    // }.
    for (const { type } of errors.value) byType[type] = (byType[type] ?? 0) + 1
    return {
      total: errors.value.length,
      byType,
      retryable: errors.value.filter(({ retryable }) => retryable).length,
      critical: errors.value.filter(({ type }) => CRITICAL.includes(type)).length,
    }
  }

  onScopeDispose(() => timers.forEach(clearTimeout))

  return {
    errors,
    isHandlingError,
    lastError: computed(() => errors.value.at(-1) ?? null),
    hasErrors: computed(() => errors.value.length > 0),
    hasCriticalErrors: computed(() =>
      errors.value.some(
        ({ type, retryable }) => CRITICAL.includes(type) || (type === 'connection' && !retryable),
      ),
    ),
    canRetry: computed(() =>
      errors.value.some(({ retryable, retryCount }) => retryable && retryCount < maxRetries),
    ),
    addError,
    handleInitializationError: report('initialization', true),
    handleConnectionError: report('connection', true),
    handleDataError: report('data', true),
    handleIndicatorError: report('indicator', false),
    handleValidationError: report('validation', false),
    handleTimeoutError: report('timeout', true),
    clearError,
    clearAllErrors,
    clearErrorsByType,
    retryError,
    recoverFromError,
    getErrorsByType,
    getErrorSummary,
  }
}

function announce(name: string, detail: ChartErrorEventDetail): void {
  window.dispatchEvent(new CustomEvent(name, { detail }))
}
