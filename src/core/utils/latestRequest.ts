import { rememberSession } from '@/core/session'

/**
 * Lets a reply through only while nothing newer was asked for and the same user is signed in:
 *
 *     const isLatest = requests.begin()
 *     const reply = await service.load(id)
 *     if (!isLatest()) return
 */
export class LatestRequest {
  private newest = 0

  begin(): () => boolean {
    const number = ++this.newest
    const isSameSession = rememberSession()
    return () => number === this.newest && isSameSession()
  }

  /** Whatever is still under way will not be let through. */
  cancel(): void {
    this.newest++
  }
}
