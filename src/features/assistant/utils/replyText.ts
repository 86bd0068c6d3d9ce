import { isRecord } from '@/core/utils/records'

export interface ReplyReading {
  /** Takes a text that stands beside the answer when the answer has none. */
  readsMessageBeside?: boolean
  /** Takes a reply that is nothing but the answer. */
  readsBareText?: boolean
}

/** The assistant's words out of a chat reply, however deep they lie; undefined when it has none. */
export function replyText(body: unknown, reading: ReplyReading = {}): string | undefined {
  const { readsMessageBeside, readsBareText } = reading
  if (readsBareText && typeof body === 'string') return body || undefined
  if (!isRecord(body)) return undefined
  const { response } = body
  const inner = isRecord(response) ? response : {}
  const candidates = [
    inner.response,
    inner.message,
    response,
    readsMessageBeside ? body.message : undefined,
  ]
  const found = candidates.find(Boolean)
  if (!found) return undefined
  return typeof found === 'string' ? found : JSON.stringify(found)
}
