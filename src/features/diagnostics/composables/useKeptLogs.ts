import { onScopeDispose, shallowRef } from 'vue'
import { addLogListener, type LogEntry } from '@/core/utils/logger'
import { persistLogs, restoreLogs } from '../utils/logBuffer'

export const MAX_DISPLAY_LOGS = 2000
const LOG_PERSIST_DELAY_MS = 500

/** Entries up to here were cleared; the logger still holds them and hands them out once more. */
let clearedUntil = 0

/** The newest log entries, oldest first. The list is replaced at most once per frame. */
export function useKeptLogs() {
  let kept = restoreLogs()
  /** The logger hands out once more what it still holds, and much of that is in the buffer. */
  const restored = new Set(kept.map(identify))
  const allLogs = shallowRef<readonly LogEntry[]>(kept)
  let frame = 0
  let write: ReturnType<typeof setTimeout> | undefined

  function receive(entry: LogEntry): void {
    if (entry.timestamp.getTime() <= clearedUntil || restored.has(identify(entry))) return
    kept.push(entry)
    if (kept.length > MAX_DISPLAY_LOGS) kept.splice(0, kept.length - MAX_DISPLAY_LOGS)
    // Logging happens while screens render, too; this one must not change in that same pass.
    frame ||= requestAnimationFrame(show)
    clearTimeout(write)
    write = setTimeout(() => persistLogs(kept), LOG_PERSIST_DELAY_MS)
  }

  function show(): void {
    frame = 0
    // Something can be logged before the older entries have been handed out.
    kept.sort((one, other) => one.timestamp.getTime() - other.timestamp.getTime())
    allLogs.value = [...kept]
  }

  function clear(): void {
    clearedUntil = Date.now()
    kept = []
    show()
  }

  const unsubscribe = addLogListener(receive)
  onScopeDispose(() => {
    unsubscribe()
    cancelAnimationFrame(frame)
    clearTimeout(write)
    persistLogs(kept)
  })

  return {
    allLogs,
    /** Up to date also between two frames. */
    currentLogs: (): readonly LogEntry[] => [...kept],
    clear,
  }
}

const identify = ({ timestamp, module, message }: LogEntry) =>
  `${timestamp.getTime()} ${module} ${message}`
