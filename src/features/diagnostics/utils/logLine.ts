import { LogLevel, type LogEntry } from '@/core/utils/logger'

export interface LogLine {
  entry: LogEntry
  /** As shown and copied. */
  text: string
  /** What the search looks through. */
  searchText: string
  levelClass: string
}

const clock = new Intl.DateTimeFormat(undefined, {
  hour: '2-digit',
  minute: '2-digit',
  second: '2-digit',
  hourCycle: 'h23',
})
const lines = new WeakMap<LogEntry, LogLine>()

export function formatLevel(level: unknown): string {
  if (typeof level === 'string') return level.toUpperCase()
  return LogLevel[Number(level)] ?? 'UNKNOWN'
}

export function formatData(data: unknown): string {
  try {
    return JSON.stringify(data) ?? ''
  } catch {
    return '[Unserializable Data]'
  }
}

/** The level that the filter compares; texts come from older buffers. */
export function levelOf({ level }: LogEntry): LogLevel {
  const value: unknown = level
  if (typeof value === 'number' && !Number.isNaN(value)) return value
  const named =
    typeof value === 'string' ? LogLevel[value.toUpperCase() as keyof typeof LogLevel] : null
  return named ?? LogLevel.INFO
}

/** An entry never changes, so its line is written once, however often the list is drawn. */
export function toLogLine(entry: LogEntry): LogLine {
  const known = lines.get(entry)
  if (known) return known
  const { timestamp, module, message, data } = entry
  const hasTime = !Number.isNaN(timestamp.getTime())
  const level = formatLevel(entry.level)
  const dataText = data === undefined || data === null ? '' : formatData(data)
  const time = hasTime ? clock.format(timestamp) : '—'
  const line = {
    entry,
    text: `[${time}] [${level}] [${module}] ${message}${data ? ` ${dataText}` : ''}`,
    searchText: `${message}\n${module}\n${dataText}`.toLowerCase(),
    levelClass: `log-level-${level.toLowerCase()}`,
  }
  lines.set(entry, line)
  return line
}
