import { computed, readonly, shallowRef, type Ref } from 'vue'
import { rememberSession } from '@/core/session'
import { failureText, RequestError } from './requestError'

export interface ReadingOptions<T> {
  read: () => Promise<T>
  /** Shown when a failure brings no explanation of its own. */
  fallback: string
  /**
   * What the answer is about, such as an account or a pair. Once it has changed, answers about the
   * former one count as none, those already there included.
   */
  subject?: () => unknown
  timeoutMs?: number
}

export interface Reading<T> {
  /** The last good answer. It stays when a later reading fails. */
  readonly data: Readonly<Ref<T | undefined>>
  readonly isLoading: Readonly<Ref<boolean>>
  /** Why the newest reading failed; null again once one succeeds. */
  readonly error: Readonly<Ref<string | null>>
  /** When `data` was read, in milliseconds. */
  readonly readAt: Readonly<Ref<number | null>>
  /** Joins a reading that is under way. Never fails: whether it succeeded is the answer. */
  refresh: () => Promise<boolean>
  /** For after a change: what is under way may have been answered before it. */
  refreshAnew: () => Promise<boolean>
  /** Forgets everything, late answers included. */
  reset: () => void
}

/** Something read from the gateway: once at a time for all who ask, and kept when it fails. */
export function createReading<T>(options: ReadingOptions<T>): Reading<T> {
  const { read, fallback, subject = () => null, timeoutMs = 30_000 } = options
  const known = shallowRef<Known<T>>({ subject: undefined, readAt: null, error: null })
  const current = computed(() => (known.value.subject === subject() ? known.value : undefined))
  const isLoading = shallowRef(false)
  let running: { isOfNow: () => boolean; end: Promise<boolean> } | undefined
  let number = 0

  async function run(about: unknown): Promise<boolean> {
    const own = ++number
    const isSameSession = rememberSession()
    const counts = () => own === number && isSameSession() && subject() === about
    isLoading.value = true
    try {
      const data = await endAfter(timeoutMs, read())
      if (counts()) known.value = { subject: about, data, readAt: Date.now(), error: null }
      return counts()
    } catch (cause) {
      const kept = current.value ?? { readAt: null }
      if (counts()) {
        known.value = { ...kept, subject: about, error: failureText(cause, fallback) }
      }
      return false
    } finally {
      if (own === number) {
        isLoading.value = false
        running = undefined
      }
    }
  }

  function refreshAnew(): Promise<boolean> {
    const about = subject()
    const isSameSession = rememberSession()
    const end = run(about)
    running = { isOfNow: () => isSameSession() && subject() === about, end }
    return end
  }

  return {
    data: computed(() => current.value?.data),
    error: computed(() => current.value?.error ?? null),
    readAt: computed(() => current.value?.readAt ?? null),
    isLoading: readonly(isLoading),
    refresh: () => (running?.isOfNow() ? running.end : refreshAnew()),
    refreshAnew,
    reset() {
      number++
      running = undefined
      isLoading.value = false
      known.value = { subject: undefined, readAt: null, error: null }
    },
  }
}

interface Known<T> {
  subject: unknown
  data?: T
  readAt: number | null
  error: string | null
}

/** A request that hangs must not keep those waiting who joined it. */
async function endAfter<T>(ms: number, request: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_, reject) => {
    const failure = { message: 'The gateway took too long to answer.', code: 'ECONNABORTED' }
    timer = setTimeout(() => reject(new RequestError(failure)), ms)
  })
  try {
    return await Promise.race([request, timeout])
  } finally {
    clearTimeout(timer)
  }
}
