/*
 * Tests the logger and its registry together, through the public functions and the registry that
 * the module puts on `globalThis`. Each test loads the module afresh over a cleared
 * `localStorage`, so that levels, entries and listeners don't leak from one test to the next. The
 * console is silenced, and its spies show what would have been printed.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'

type LoggerModule = typeof import('./logger')

async function loadLogger(): Promise<LoggerModule> {
  // Without this the import would return the module already loaded, and settings that a test has
  // put into storage would not be read.
  vi.resetModules()
  return await import('./logger')
}

const registry = () => (globalThis as unknown as { __LOG_REGISTRY__: Registry }).__LOG_REGISTRY__
type Registry = import('./logRegistry').LoggerRegistry

describe('logger', () => {
  beforeEach(() => {
    localStorage.clear()
    for (const method of ['debug', 'info', 'warn', 'error'] as const) {
      vi.spyOn(console, method).mockImplementation(() => {})
    }
  })

  it('logs by the level of the module, else by the global level', async () => {
    const { createLogger, LogLevel } = await loadLogger()
    const chart = createLogger('chart')
    const app = createLogger('app')
    registry().setGlobalLevel(LogLevel.ERROR)
    registry().setModuleLevel('chart', LogLevel.DEBUG)
    expect(chart.debug('drawn')?.message).toBe('drawn')
    // The sub-logger doesn't take over the DEBUG level of `chart`; the global ERROR applies to it.
    expect(chart.createSubLogger('axis').debug('drawn')).toBeUndefined()
    expect(app.warn('slow')).toBeUndefined()
    expect(console.debug).toHaveBeenCalledExactlyOnceWith('[chart] drawn', '')
  })

  it('keeps its levels over a reload and skips what is unusable', async () => {
    // 7 is no level, `loud` is no number and `many` has the wrong type. Each is skipped alone,
    // while its valid neighbours, 3 for `chart` and the switched-off console, are kept.
    localStorage.setItem('logger_global_level', '7')
    localStorage.setItem('logger_module_levels', '{"chart":3,"app":"loud"}')
    localStorage.setItem('logger_config', '{"consoleOutput":false,"maxLocalEntries":"many"}')
    const { createLogger, LogLevel } = await loadLogger()
    expect(registry().getGlobalLevel()).toBe(LogLevel.DEBUG)
    expect(registry().getModuleLevel('chart')).toBe(LogLevel.ERROR)
    expect(registry().getModuleLevel('app')).toBeUndefined()
    expect(registry().getGlobalConfig()).toMatchObject({ maxLocalEntries: 1000 })
    // Switching the console off silences only the output: the entry is still made and returned.
    expect(createLogger('app').info('quiet')).toBeDefined()
    expect(console.info).not.toHaveBeenCalled()
  })

  it('replays earlier entries once, and only while subscribed', async () => {
    vi.useFakeTimers()
    const { createLogger, addLogListener } = await loadLogger()
    const log = createLogger('app')
    log.info('before')
    const heard: string[] = []
    const unsubscribe = addLogListener((entry) => heard.push(entry.message))
    const left = vi.fn()
    // Unsubscribes at once, before the timer of the replay has fired, so this listener must hear
    // nothing.
    addLogListener(left)()
    log.info('between')
    vi.runAllTimers()
    unsubscribe()
    unsubscribe()
    log.info('after')
    // Sorted, because `between` is delivered at once and `before` only when the timers run.
    expect(heard.sort()).toEqual(['before', 'between'])
    expect(left).not.toHaveBeenCalled()
    vi.useRealTimers()
  })

  it('keeps the newest thousand entries and survives a failing listener', async () => {
    const { createLogger, addLogListener } = await loadLogger()
    const log = createLogger('app')
    const second = vi.fn()
    addLogListener(() => {
      throw new Error('listener')
    })
    addLogListener(second)
    for (let line = 0; line <= 1000; line++) log.debug(`line ${line}`)
    expect(second).toHaveBeenCalledTimes(1001)
    expect(registry().getLogs()).toHaveLength(1000)
    expect(registry().getLogs()[0]?.message).toBe('line 1')
  })
})
