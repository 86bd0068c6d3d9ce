/*
 * Picks log entries by module and keyword and posts them to the backend. sendLogs sends the list
 * it is given and passes the filters along without applying them, so selectLogs has to run first
 * if the list is to be narrowed.
 */
import { API_BASE_URL } from '@/core/config'
import type { LogEntry } from '@/core/utils/logger'
import { isRecord } from '@/core/utils/records'

const SAVE_LOGS_ENDPOINT = '/api/v1/frontend-logs'
const TIMEOUT_MS = 30_000

/**
 * Both lists must be in lower case, as splitFilter makes them: selectLogs lowers only the entry's
 * side.
 */
export interface SaveFilters {
  modules: string[]
  keywords: string[]
}

/**
 * 'Chart, ohlc,' gives chart and ohlc; the empty piece after the last comma must go, since an
 * empty keyword would match every message.
 */
export const splitFilter = (text: string): string[] =>
  text
    .split(',')
    .map((piece) => piece.trim().toLowerCase())
    .filter(Boolean)

/** Modules by their whole name, keywords anywhere in the message; an empty list lets all through. */
export function selectLogs(
  entries: readonly LogEntry[],
  { modules, keywords }: SaveFilters,
): LogEntry[] {
  return entries.filter(({ module, message }) => {
    const text = message.toLowerCase()
    return (
      (modules.length === 0 || modules.includes(module.toLowerCase())) &&
      (keywords.length === 0 || keywords.some((keyword) => text.includes(keyword)))
    )
  })
}

/** Works without a sign-in; an operator may be here because nobody can sign in. */
export async function sendLogs(logs: readonly LogEntry[], filters: SaveFilters): Promise<void> {
  const reply = await fetch(`${API_BASE_URL}${SAVE_LOGS_ENDPOINT}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ logs, filters }),
    signal: AbortSignal.timeout(TIMEOUT_MS),
  })
  if (!reply.ok) throw new Error(await explanation(reply))
}

async function explanation(reply: Response): Promise<string> {
  try {
    const body: unknown = await reply.json()
    // Takes message before error; a body without such a text is shown whole as JSON, and a reply
    // that is not JSON leads to the status.
    const text = isRecord(body) ? (body.message ?? body.error) : null
    return typeof text === 'string' && text ? text : JSON.stringify(body)
  } catch {
    return `Server responded with status ${reply.status}`
  }
}
