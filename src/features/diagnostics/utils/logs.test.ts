/*
 * Follows log entries through formatting, the session buffer, the kept list and the filters for
 * sending, with an empty session storage before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { createLogger, LogLevel, type LogEntry } from '@/core/utils/logger'
import { useKeptLogs } from '../composables/useKeptLogs'
import { persistLogs, restoreLogs } from './logBuffer'
import { levelOf, toLogLine } from './logLine'
import { selectLogs, splitFilter } from './sendLogs'

/**
 * The fields are untyped so that a test can pass malformed ones, such as a level given as text.
 * The time is local, as is the clock of the log line, so 14:05:09 holds in any time zone.
 */
const entry = (fields: Partial<Record<keyof LogEntry, unknown>> = {}) =>
  ({
    timestamp: new Date(2027, 0, 1, 14, 5, 9),
    level: LogLevel.INFO,
    module: 'chart',
    message: 'Ready',
    tags: [],
    ...fields,
  }) as LogEntry

beforeEach(() => sessionStorage.clear())

test('writes each entry as one line', () => {
  expect(toLogLine(entry({ data: { pair: 'EUR_USD' } })).text).toBe(
    '[14:05:09] [INFO] [chart] Ready {"pair":"EUR_USD"}',
  )
  // No level goes by the name WARN, so the fallback applies.
  expect(levelOf(entry({ level: 'warn' }))).toBe(LogLevel.INFO)
})

test('an entry without a JSON form does not cost the others their place in the buffer', () => {
  const cycle: Record<string, unknown> = {}
  cycle.self = cycle
  // JSON.stringify throws on the cycle, and the placeholder text replaces the data of that entry
  // alone.
  persistLogs([entry(), entry({ data: cycle })])
  expect(restoreLogs().map(({ data }) => data)).toEqual([undefined, '[Unserializable Data]'])
  // Valid JSON, yet no array.
  sessionStorage.setItem('app_logs_buffer', '{"not":"a list"}')
  expect(restoreLogs()).toEqual([])
})

test('a second visit shows each entry once, and nothing that was cleared', async () => {
  const log = createLogger('visit')
  const messages = async () => {
    const scope = effectScope()
    const logs = scope.run(useKeptLogs)!
    await vi.waitFor(() => expect(logs.allLogs.value.length).toBeGreaterThan(0))
    return { scope, logs, texts: logs.currentLogs().map(({ message }) => message) }
  }
  log.info('first')
  log.info('second')
  const visit = await messages()
  expect(visit.texts).toEqual(['first', 'second'])
  visit.scope.stop()
  const again = await messages()
  expect(again.texts).toEqual(['first', 'second'])
  again.logs.clear()
  again.scope.stop()
  // Lets the clock move on, so the third entry is later than the clearing.
  await new Promise((resolve) => setTimeout(resolve, 5))
  log.info('third')
  expect((await messages()).texts).toEqual(['third'])
})

test('sends whole modules and any of the keywords', () => {
  // The module filter becomes chart and ohlc, which rules out charts; of the two chart entries,
  // one has hist in its message.
  const logs = [entry(), entry({ module: 'charts' }), entry({ message: 'History loaded' })]
  const filters = { modules: splitFilter('Chart, ohlc,'), keywords: splitFilter('hist') }
  expect(selectLogs(logs, filters)).toEqual([logs[2]])
})
