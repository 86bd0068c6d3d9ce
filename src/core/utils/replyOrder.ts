import { rememberSession } from '@/core/session'

/**
 * Lets replies through as they come, but never an older one after a newer one:
 *
 *     const isCurrent = replies.begin()
 *     const reply = await service.load()
 *     if (!isCurrent()) return
 *
 * Made for data that is read again on a timer: unlike with `LatestRequest`, slow replies still
 * count while the next request is already out.
 */
export class ReplyOrder {
  private begun = 0
  private taken = 0

  /** The answer is to be asked for once, when the reply is there. */
  begin(): () => boolean {
    const number = ++this.begun
    const isSameSession = rememberSession()
    return () => {
      if (number < this.taken || !isSameSession()) return false
      this.taken = number
      return true
    }
  }

  /** Whatever is still under way will not be let through. */
  cancel(): void {
    this.taken = ++this.begun
  }
}
