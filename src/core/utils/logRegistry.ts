/*
 * Holds the state that loggers share: the levels, the configuration, the listeners and the newest
 * entries. An entry passed to `notifyListeners` is stored and delivered without another look at
 * its level, so `shouldLog` has to be asked before. Settings are read from storage on construction
 * and written back on every change, while the entries live in memory only.
 */
import { LogLevel, isLogLevel, type LogEntry, type LogListener } from './logEntry'
import { isRecord } from './records'
import { savedStorage } from './storage'

export interface LogConfig {
  enabled: boolean
  consoleOutput: boolean
  persistLocally: boolean
  maxLocalEntries: number
}

interface NamedLogger {
  readonly module: string
}

const GLOBAL_LEVEL_KEY = 'logger_global_level'
const MODULE_LEVELS_KEY = 'logger_module_levels'
const CONFIG_KEY = 'logger_config'

const defaultConfig: LogConfig = {
  enabled: true,
  consoleOutput: true,
  persistLocally: true,
  maxLocalEntries: 1000,
}

/** Decides what is logged, keeps the newest entries and hands each one to the listeners. */
export class LoggerRegistry {
  private readonly loggers = new Map<string, NamedLogger>()
  private readonly moduleLevels = new Map<string, LogLevel>()
  private globalLevel = LogLevel.DEBUG
  /**
   * A copy, because loading the settings assigns into this object and would otherwise change the
   * defaults.
   */
  private globalConfig = { ...defaultConfig }
  private listeners: LogListener[] = []
  private storedLogs: LogEntry[] = []

  constructor() {
    this.loadSettings()
  }

  registerLogger(name: string, logger: NamedLogger): void {
    this.loggers.set(name, logger)
  }

  getAllLoggers(): ReadonlyMap<string, NamedLogger> {
    return this.loggers
  }

  shouldLog(module: string, level: LogLevel): boolean {
    // A module's own level replaces the global one in both directions: a chart at DEBUG logs
    // although the global level is ERROR.
    return level >= (this.moduleLevels.get(module) ?? this.globalLevel)
  }

  addListener(listener: LogListener): () => void {
    this.listeners.push(listener)
    // Copied now, because entries that arrive before the timer fires reach the new listener
    // directly and would be replayed a second time. They can therefore be heard before the older
    // ones.
    const earlier = [...this.storedLogs]
    if (earlier.length > 0) {
      setTimeout(() => {
        for (const entry of earlier) {
          // Unsubscribing also stops a replay that is waiting or under way.
          if (!this.listeners.includes(listener)) return
          this.deliver(listener, entry)
        }
      }, 0)
    }
    return () => {
      const index = this.listeners.indexOf(listener)
      // Without the check a second unsubscribe would splice at -1 and remove somebody else's
      // listener.
      if (index >= 0) this.listeners.splice(index, 1)
    }
  }

  notifyListeners(entry: LogEntry): void {
    this.storedLogs.push(entry)
    // With a limit of 1000, the 1001st entry gives a surplus of 1 and the oldest one goes.
    const surplus = this.storedLogs.length - this.globalConfig.maxLocalEntries
    if (surplus > 0) this.storedLogs.splice(0, surplus)
    // Goes through a copy, since a listener that unsubscribes while it is called would make the
    // loop skip the next one.
    for (const listener of [...this.listeners]) this.deliver(listener, entry)
  }

  getLogs(): LogEntry[] {
    return [...this.storedLogs]
  }

  clearLogs(): void {
    this.storedLogs = []
  }

  setGlobalLevel(level: LogLevel): void {
    this.globalLevel = level
    this.saveSettings()
  }

  getGlobalLevel(): LogLevel {
    return this.globalLevel
  }

  setModuleLevel(module: string, level: LogLevel): void {
    this.moduleLevels.set(module, level)
    this.saveSettings()
  }

  getModuleLevel(module: string): LogLevel | undefined {
    return this.moduleLevels.get(module)
  }

  resetModuleLevels(): void {
    this.moduleLevels.clear()
    this.saveSettings()
  }

  setGlobalConfig(partial: Partial<LogConfig>): void {
    this.globalConfig = { ...this.globalConfig, ...partial }
    this.saveSettings()
  }

  getGlobalConfig(): LogConfig {
    return { ...this.globalConfig }
  }

  saveSettings(): void {
    savedStorage.writeText(GLOBAL_LEVEL_KEY, String(this.globalLevel))
    savedStorage.write(MODULE_LEVELS_KEY, Object.fromEntries(this.moduleLevels))
    savedStorage.write(CONFIG_KEY, this.globalConfig)
  }

  loadSettings(): void {
    // A missing text becomes NaN, which is no level, so the default stays.
    const level = Number.parseInt(savedStorage.readText(GLOBAL_LEVEL_KEY) ?? '', 10)
    if (isLogLevel(level)) this.globalLevel = level
    const levels = savedStorage.read(MODULE_LEVELS_KEY, isRecord) ?? {}
    for (const [module, moduleLevel] of Object.entries(levels)) {
      if (isLogLevel(moduleLevel)) this.moduleLevels.set(module, moduleLevel)
    }
    const config = savedStorage.read(CONFIG_KEY, isRecord) ?? {}
    for (const key of Object.keys(defaultConfig) as (keyof LogConfig)[]) {
      // A field of another type would switch logging off or let the stored entries grow for ever.
      if (typeof config[key] === typeof defaultConfig[key]) {
        Object.assign(this.globalConfig, { [key]: config[key] })
      }
    }
  }

  private deliver(listener: LogListener, entry: LogEntry): void {
    // A listener that throws must not keep the entry from the others. The console is used
    // directly, as a logged error could come back to the same listener.
    try {
      listener(entry)
    } catch (error) {
      console.error('Error in log listener:', error)
    }
  }
}
