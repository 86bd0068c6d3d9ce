import { rememberSession } from '@/core/session'

interface RunningRequest<T> {
  reply: Promise<T>
  isSameSession: () => boolean
}

/** One request at a time for each key: whoever asks meanwhile gets the same reply. */
export class SharedRequests<T> {
  private readonly running = new Map<string, RunningRequest<T>>()

  get(key: string, request: () => Promise<T>): Promise<T> {
    const running = this.running.get(key)
    if (running?.isSameSession()) return running.reply
    const started: RunningRequest<T> = {
      reply: request().finally(() => {
        if (this.running.get(key) === started) this.running.delete(key)
      }),
      isSameSession: rememberSession(),
    }
    this.running.set(key, started)
    return started.reply
  }

  /** For after a change: a reading that began before it can't answer for the time after it. */
  startAnew(): void {
    this.running.clear()
  }
}
