const FIRST_PAUSE_MS = 4000
const LONGEST_PAUSE_MS = 60_000

/** Tries again what has failed, at growing distances, until it works or nobody wants it any more. */
export class Recovery {
  private timer: ReturnType<typeof setTimeout> | undefined
  private pause = FIRST_PAUSE_MS
  private readonly retry: () => unknown

  constructor(retry: () => unknown) {
    this.retry = retry
  }

  failed(): void {
    clearTimeout(this.timer)
    this.timer = setTimeout(() => void this.retry(), this.pause)
    this.pause = Math.min(this.pause * 2, LONGEST_PAUSE_MS)
  }

  /** For success, and for the end of all interest. */
  end(): void {
    clearTimeout(this.timer)
    this.pause = FIRST_PAUSE_MS
  }
}
