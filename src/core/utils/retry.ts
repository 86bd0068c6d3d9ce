export interface RetryOptions {
  attempts: number
  /** How long to wait after an attempt; the first is number 1. */
  pauseMs: (attempt: number) => number
  isRetryable: (error: unknown) => boolean
  /** Asked after each pause: user or account may have changed meanwhile. */
  isWanted?: () => boolean
  onRetry?: (error: unknown, attempt: number, pauseMs: number) => void
}

/** For readings only: a repeated order is a second order. */
export async function retry<T>(read: () => Promise<T>, options: RetryOptions): Promise<T> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await read()
    } catch (error) {
      if (attempt >= options.attempts || !options.isRetryable(error)) throw error
      const pause = options.pauseMs(attempt)
      options.onRetry?.(error, attempt, pause)
      await new Promise((resume) => setTimeout(resume, pause))
      if (options.isWanted?.() === false) throw error
    }
  }
}
