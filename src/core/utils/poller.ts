import { createLogger } from './logger'

export interface PollerOptions {
  /** Names the poller in the log when a poll fails unhandled. */
  name: string
  /** The period at rest; a claim can ask for a faster one. */
  intervalMs: number
  poll: () => Promise<unknown>
  /** Off when the first claim's holder loads the data itself. */
  pollsAtOnce?: boolean
}

const log = createLogger('Poller')

/** A background refresh that runs while somebody holds a claim, at the fastest period asked for. */
export class Poller {
  private claims = 0
  private timer: ReturnType<typeof setInterval> | undefined
  private running: Promise<unknown> | undefined
  private readonly options: PollerOptions
  private currentIntervalMs: number

  constructor(options: PollerOptions) {
    this.options = options
    this.currentIntervalMs = options.intervalMs
  }

  get isActive(): boolean {
    return this.timer !== undefined
  }

  get intervalMs(): number {
    return this.currentIntervalMs
  }

  acquire(intervalMs = this.options.intervalMs): void {
    const isFirst = this.claims === 0
    this.claims++
    this.currentIntervalMs = Math.min(this.currentIntervalMs, intervalMs)
    this.restartTimer()
    if (isFirst && this.options.pollsAtOnce !== false) this.tick()
  }

  release(): void {
    this.claims = Math.max(this.claims - 1, 0)
    if (this.claims === 0) this.rest()
  }

  /** Ends every claim at once, as the end of a session does. */
  stop(): void {
    this.claims = 0
    this.rest()
    // The former user's request must not keep the next user waiting.
    this.running = undefined
  }

  /**
   * Polls at once and from then on, even when a poll is under way: what it asks for may no longer be
   * wanted. Without any claim this lasts until the next release.
   */
  start(): void {
    this.running = undefined
    this.restartTimer()
    this.tick()
  }

  /** Changes the period at run time, for example to back off after errors. */
  setInterval(intervalMs: number): void {
    this.currentIntervalMs = intervalMs
    if (this.isActive) this.restartTimer()
  }

  private rest(): void {
    clearInterval(this.timer)
    this.timer = undefined
    this.currentIntervalMs = this.options.intervalMs
  }

  private restartTimer(): void {
    clearInterval(this.timer)
    this.timer = setInterval(() => this.tick(), this.currentIntervalMs)
  }

  private tick(): void {
    if (this.running) return
    const run = this.options
      .poll()
      .catch((error: unknown) => log.warning(`${this.options.name} failed`, error))
      .finally(() => {
        if (this.running === run) this.running = undefined
      })
    this.running = run
  }
}
