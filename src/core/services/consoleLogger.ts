/*
 * Wraps the console methods so that each call is queued as an entry and then printed as usual. A
 * timer ships the queue every two seconds, while errors ask for a flush at once. Both ways end in
 * one flush routine that allows a single request at a time and hands over the whole queue. A batch
 * that cannot be delivered is reported on the saved console and not queued again.
 */
import { API_BASE_URL } from '@/core/config'
import { toLogText, toPlainData, type PlainData } from '@/core/utils/plainData'

const consoleMethods = ['log', 'info', 'warn', 'error', 'debug'] as const
type ConsoleMethod = (typeof consoleMethods)[number]
type Print = (...args: unknown[]) => void

export interface ConsoleLogEntry {
  level: ConsoleMethod
  message: string
  timestamp: string
  source: string
  data?: PlainData[]
}

export interface FrontendLogBatch {
  logs: ConsoleLogEntry[]
  timestamp: string
  userAgent: string
  url: string
}

const now = () => new Date().toISOString()

/** Ships what the page prints to the gateway, so that faults on a user's device can be read there. */
export class ConsoleLogger {
  private readonly maxQueueSize = 100
  private readonly flushInterval = 2000
  private readonly originalConsole: Record<ConsoleMethod, Print>
  private readonly flushTimer: ReturnType<typeof setInterval>
  private logQueue: ConsoleLogEntry[] = []
  /**
   * True while a request is under way. Lines logged meanwhile gather in the fresh queue and go
   * with a later flush.
   */
  private isProcessing = false
  private isCapturing = false

  constructor() {
    // The methods are saved before the loop below replaces them; the wrappers print through these
    // copies, since calling console again would recurse.
    this.originalConsole = Object.fromEntries(
      consoleMethods.map((method) => [method, console[method].bind(console) as Print]),
    ) as Record<ConsoleMethod, Print>
    for (const method of consoleMethods) {
      console[method] = (...args: unknown[]) => {
        this.capture(method, args)
        this.originalConsole[method](...args)
      }
    }
    this.flushTimer = setInterval(() => void this.flushLogs(), this.flushInterval)
  }

  flush(): void {
    void this.flushLogs()
  }

  /**
   * Queues an error without printing it. The data is made plain first because JSON.stringify would
   * throw on a value that refers to itself.
   */
  logError(context: string, errorData: unknown): void {
    const data = toPlainData(errorData)
    this.logQueue.push({
      level: 'error',
      message: `[${context}] ${JSON.stringify(data, null, 2)}`,
      timestamp: now(),
      source: callerLocation(),
      data: [data],
    })
    this.flush()
  }

  destroy(): void {
    clearInterval(this.flushTimer)
    // The flush takes the queue synchronously, so lines still waiting leave with it if no other
    // request is open.
    this.flush()
    Object.assign(console, this.originalConsole)
  }

  private capture(level: ConsoleMethod, args: unknown[]): void {
    // A getter can print while its object is being written down.
    if (this.isCapturing) return
    this.isCapturing = true
    try {
      this.logQueue.push({
        level,
        message: args.map(toLogText).join(' '),
        timestamp: now(),
        source: callerLocation(),
        ...(args.length > 1 && { data: args.slice(1).map(toPlainData) }),
      })
    } finally {
      this.isCapturing = false
    }
    // The newest lines survive a burst: with 100 queued, the next one pushes out the oldest.
    if (this.logQueue.length > this.maxQueueSize) this.logQueue.shift()
    if (level === 'error') this.flush()
  }

  private async flushLogs(): Promise<void> {
    if (this.isProcessing || this.logQueue.length === 0) return
    this.isProcessing = true
    const batch = this.logQueue
    // A new array before the await keeps lines printed during the request out of the batch being
    // sent.
    this.logQueue = []
    await this.sendLogsToBackend(batch)
    // Reached after a failed request too, because sendLogsToBackend catches it; a flag left set
    // would block later flushes.
    this.isProcessing = false
  }

  private async sendLogsToBackend(logs: ConsoleLogEntry[]): Promise<void> {
    const batch: FrontendLogBatch = {
      logs,
      timestamp: now(),
      userAgent: navigator.userAgent,
      url: pageAddress(),
    }
    try {
      const reply = await fetch(`${API_BASE_URL}/api/v1/logs/frontend`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify(batch),
      })
      // fetch resolves on an HTTP error status, so throwing sends a refusal down the same path as
      // a network failure.
      if (!reply.ok) throw new Error(`HTTP ${reply.status}: ${reply.statusText}`)
    } catch (error) {
      // The saved method keeps this line out of the queue, which could otherwise never drain.
      this.originalConsole.error('Console logger error:', error)
    }
  }
}

/** The page's address without any query: in the phone build the fragment has one, too. */
function pageAddress(): string {
  const { origin, pathname, hash } = window.location
  return `${origin}${pathname}${hash.split('?')[0]}`
}

/** File and line of whoever printed, past the logging modules. */
function callerLocation(): string {
  const frames = new Error().stack?.split('\n').slice(1) ?? []
  const caller = frames.find((frame) => !/consoleLogger|logger\.ts/i.test(frame))
  // Takes the file name without folder or query, and the line without the column: a frame ending
  // in "App.vue?t=12:34:5)" gives "App.vue:34".
  const [, file, line] = caller?.match(/([^/\\(\s]+?)(?:\?[^:]*)?:(\d+):\d+\)?$/) ?? []
  return file ? `${file}:${line}` : 'unknown'
}

export const consoleLogger = new ConsoleLogger()
