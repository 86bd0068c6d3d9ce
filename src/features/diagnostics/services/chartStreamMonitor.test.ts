/*
 * Checks the monitor's counts and per-minute rates on fake time, starting from an empty registry.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { chartStreamMonitor as monitor } from './chartStreamMonitor'

beforeEach(() => {
  vi.useFakeTimers()
  monitor.reset()
})
afterEach(() => vi.useRealTimers())

test('averages the rates of the active connections and counts each disconnect once', () => {
  expect(monitor.getMetrics()).toMatchObject({ activeConnections: 0, avgTicksPerMinute: 0 })
  monitor.registerConnection('EUR_USD', 'M1', 'old')
  for (let tick = 0; tick < 30; tick++) monitor.recordTick('old')
  vi.advanceTimersByTime(117_000)
  monitor.registerConnection('USD_JPY', 'M1', 'new')
  monitor.recordTick('new')
  monitor.recordTick('new')
  vi.advanceTimersByTime(3000)
  // The old connection has 30 ticks in 2 minutes, 15 a minute; the new one has 2 in 3 seconds,
  // taken as 0.1 minutes, 20 a minute.
  expect(monitor.getMetrics()).toMatchObject({ activeConnections: 2, avgTicksPerMinute: 17.5 })

  monitor.disconnectConnection('old')
  monitor.disconnectConnection('old')
  monitor.recordTick('old')
  monitor.recordTick('unknown')
  // The late tick of the closed connection counts in the total, the unknown one does not: 30 + 2 +
  // 1.
  expect(monitor.getMetrics()).toMatchObject({
    activeConnections: 1,
    totalConnections: 2,
    totalTicksReceived: 33,
    avgTicksPerMinute: 20,
  })
})
