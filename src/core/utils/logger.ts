/*
 * Turns log calls into entries with a time, a level, a module name, tags and a plain copy of the
 * data, and hands them to the console and to listeners. The loggers share one registry, which
 * decides whether a message counts and whether the console is written. The level methods all end
 * in `log`; the indicator methods put their details into the message text first and then go
 * through `info` or `error`. The shared loggers at the end are created as the module loads.
 */
import type { Plugin } from 'vue'
import { LogLevel, type LogEntry, type LogListener } from './logEntry'
import { LoggerRegistry } from './logRegistry'
import { toPlainData, type PlainData } from './plainData'

export { LogLevel, type LogEntry, type LogListener }

/**
 * Has to stand above the `createLogger` calls: each constructor registers here while the module is
 * still loading, and a constant read before its line throws.
 */
const registry = new LoggerRegistry()

try {
  // Lets a developer change levels from the console of a running page.
  Object.assign(globalThis, { __LOG_REGISTRY__: registry })
} catch {
  // A sealed global object costs only this convenience.
}

const consoleMethods = {
  [LogLevel.DEBUG]: 'debug',
  [LogLevel.INFO]: 'info',
  [LogLevel.WARNING]: 'warn',
  [LogLevel.ERROR]: 'error',
} as const

export interface LoggerOptions {
  tags?: readonly string[]
}

export class Logger {
  readonly module: string
  readonly tags: string[]

  constructor(module: string, options: LoggerOptions = {}) {
    this.module = module
    // Copied, because `withTags` pushes into this list and would otherwise change the caller's
    // array.
    this.tags = [...(options.tags ?? [])]
    registry.registerLogger(module, this)
  }

  log(level: LogLevel, message: string, data?: unknown): LogEntry | undefined {
    // Asked before the data is copied, so a message that is filtered out costs no walk through its
    // data. The caller sees `undefined` instead of an entry.
    if (!registry.shouldLog(this.module, level)) return undefined
    const entry: LogEntry = {
      timestamp: new Date(),
      level,
      module: this.module,
      message,
      data: data === undefined ? undefined : toPlainData(data),
      tags: [...this.tags],
    }
    if (registry.getGlobalConfig().consoleOutput) {
      // The console gets the plain copy, not the live object. With `??`, missing data prints as an
      // empty text while 0 and false still show.
      console[consoleMethods[level] ?? 'info'](`[${this.module}] ${message}`, entry.data ?? '')
    }
    // Outside the console check: listeners hear of the entry even when console output is off.
    registry.notifyListeners(entry)
    return entry
  }

  debug(message: string, data?: unknown): LogEntry | undefined {
    return this.log(LogLevel.DEBUG, message, data)
  }

  info(message: string, data?: unknown): LogEntry | undefined {
    return this.log(LogLevel.INFO, message, data)
  }

  warning(message: string, data?: unknown): LogEntry | undefined {
    return this.log(LogLevel.WARNING, message, data)
  }

  warn(message: string, data?: unknown): LogEntry | undefined {
    return this.warning(message, data)
  }

  error(message: string, data?: unknown): LogEntry | undefined {
    return this.log(LogLevel.ERROR, message, data)
  }

  /**
   * The details become part of the message, so the entry's own `data` stays undefined.
   */
  logIndicatorChange(component: string, action: string, details: unknown): void {
    this.info(indicatorLine(component, action, details))
  }

  logIndicatorState(component: string, state: unknown): void {
    this.info(indicatorLine(component, 'Current State', state))
  }

  logIndicatorEvent(component: string, event: string, payload: unknown): void {
    this.info(indicatorLine(component, `Event: ${event}`, payload))
  }

  logIndicatorError(component: string, action: string, error: unknown): void {
    // An Error is cut down to its message, without stack or cause; anything else thrown goes into
    // the line as plain data.
    const reason = error instanceof Error ? error.message : error
    this.error(indicatorLine(component, action, { error: reason }))
  }

  /**
   * A sub-logger `axis` of `chart` logs as `chart.axis`. It takes the parent's tags as they are
   * now; tags added to the parent later don't reach it.
   */
  createSubLogger(subModule: string, options: LoggerOptions = {}): Logger {
    return new Logger(`${this.module}.${subModule}`, {
      tags: [...this.tags, ...(options.tags ?? [])],
    })
  }

  /**
   * Changes this logger itself, so everyone who shares it gets the tags too. Entries already
   * logged keep theirs, since `log` copies the list.
   */
  withTags(...tags: string[]): this {
    this.tags.push(...tags)
    return this
  }
}

export function createLogger(module: string, options?: LoggerOptions): Logger {
  return new Logger(module, options)
}

export function addLogListener(listener: LogListener): () => void {
  return registry.addListener(listener)
}

export const appLogger = createLogger('app')
export const apiLogger = createLogger('api')
export const chartLogger = createLogger('chart')
export const backtestLogger = createLogger('backtest')
export const wsLogger = createLogger('websocket', { tags: ['websocket', 'network'] })
export const ohlcLogger = createLogger('ohlc', { tags: ['ohlc', 'market-data'] })
export const healthLogger = createLogger('health', { tags: ['health', 'system'] })
export const systemLogger = createLogger('system', { tags: ['system'] })

/** Gives every component the shared loggers, for use in templates. */
export const loggerPlugin: Plugin = {
  install(app) {
    Object.assign(app.config.globalProperties, {
      $logger: appLogger,
      $apiLogger: apiLogger,
      $chartLogger: chartLogger,
      $backtestLogger: backtestLogger,
      $createLogger: createLogger,
    })
  },
}

function indicatorLine(component: string, action: string, details: unknown): string {
  // `toPlainData` answers undefined with the text `undefined`, so there is something to stringify
  // even without details, and circular details don't throw.
  const plain: PlainData = toPlainData(details)
  return `🔍 [${component}] ${action}: ${JSON.stringify(plain, null, 2)}`
}
