export interface RequestErrorFields {
  message: string
  /** Absent when no reply came. */
  status?: number
  /** The parsed body of the reply. */
  data?: unknown
  /** "ECONNABORTED" when the time-out ran out. */
  code?: string
  /** The settings of the request that failed; they hold the token and whatever the user typed. */
  request?: object
}

/** What every failed gateway request rejects with. */
export class RequestError extends Error {
  override readonly name = 'RequestError'
  readonly status?: number
  readonly code?: string
  declare readonly data: unknown
  declare readonly request: object | undefined

  constructor({ message, status, data, code, request }: RequestErrorFields) {
    super(message)
    this.status = status
    this.code = code
    // Kept out of enumeration, so that no console, serialiser or copy takes them along: a
    // validation reply can echo a password as easily as the request itself.
    Object.defineProperties(this, { data: { value: data }, request: { value: request } })
  }

  /** The reply in the shape that HTTP libraries give it. */
  get response(): { status: number; data: unknown } | undefined {
    return this.status === undefined ? undefined : { status: this.status, data: this.data }
  }

  toJSON(): object {
    return { name: this.name, message: this.message, status: this.status, code: this.code }
  }
}

/** The gateway's own explanation of a failure, or null when it gave none. */
export function failureDetail(error: unknown): string | null {
  const data = error instanceof RequestError ? error.data : null
  const detail = typeof data === 'object' && data !== null && 'detail' in data ? data.detail : null
  if (typeof detail === 'string') return detail || null
  if (!Array.isArray(detail)) return null
  const texts = detail
    .map((entry: unknown) =>
      typeof entry === 'object' && entry !== null && 'msg' in entry ? entry.msg : entry,
    )
    .filter((text): text is string => typeof text === 'string' && text !== '')
  return texts.join('; ') || null
}

/** What the user reads about a failure: the gateway's explanation, the transport's, or `fallback`. */
export function failureText(error: unknown, fallback: string): string {
  return failureDetail(error) ?? ((error instanceof Error && error.message) || fallback)
}

/** Whether the gateway may have acted on a request although it reported no result. */
export function isOutcomeUnknown(error: unknown): boolean {
  if (!(error instanceof RequestError)) return false
  const { status } = error
  // Whatever a failing gateway explains, it may have failed after the deed.
  return status === undefined || status === 408 || status >= 500
}

/** Whether the gateway may still be at it: others gave up waiting for it, or we did. */
export function isStillPossible(error: unknown): boolean {
  if (!(error instanceof RequestError)) return false
  return error.status === undefined || [408, 502, 504].includes(error.status)
}

export function isTimeout(error: unknown): boolean {
  if (!(error instanceof Error)) return false
  return (error as RequestError).code === 'ECONNABORTED' || /timeout/i.test(error.message)
}
