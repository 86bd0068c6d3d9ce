import { LogLevel, type LogEntry } from '@/core/utils/logger'
import type { PlainData } from '@/core/utils/plainData'
import { isRecord } from '@/core/utils/records'
import { formatData } from './logLine'

const SESSION_STORAGE_KEY = 'app_logs_buffer'

/** Keeps the entries for the tab's next page; a full storage costs only that. */
export function persistLogs(entries: readonly LogEntry[]): void {
  try {
    sessionStorage.setItem(SESSION_STORAGE_KEY, `[${entries.map(toBufferItem).join(',')}]`)
  } catch {
    // The former buffer stays.
  }
}

/** One entry whose data has no JSON form must not cost all the others. */
function toBufferItem({ timestamp, level, module, message, data }: LogEntry): string {
  const time = timestamp.getTime()
  const item = { timestamp: Number.isNaN(time) ? Date.now() : time, level, module, message }
  try {
    return JSON.stringify({ ...item, data })
  } catch {
    return JSON.stringify({ ...item, data: formatData(data) })
  }
}

export function restoreLogs(): LogEntry[] {
  try {
    const items: unknown = JSON.parse(sessionStorage.getItem(SESSION_STORAGE_KEY) ?? '[]')
    return Array.isArray(items) ? items.filter(isRecord).map(toEntry) : []
  } catch {
    return []
  }
}

function toEntry(item: Record<string, unknown>): LogEntry {
  const time = Number(item.timestamp ?? Number.NaN)
  const text = (value: unknown) => (typeof value === 'string' ? value : '')
  return {
    timestamp: new Date(Number.isFinite(time) ? time : Date.now()),
    level: (item.level ?? LogLevel.INFO) as LogLevel,
    module: text(item.module),
    message: text(item.message),
    data: item.data as PlainData | undefined,
    tags: [],
  }
}
