/*
 * Writes one info entry per event to the logger of its area: socket messages, OHLC data, chart
 * events and health checks. An entry carries its category, a timestamp and the data beside the
 * line. Where the line shows data too, it is cut to 200 characters; a health check puts only the
 * status there.
 */
import { chartLogger, healthLogger, ohlcLogger, wsLogger } from './logger'
import { toPlainData } from './plainData'

export const LOG_CATEGORIES = {
  WEBSOCKET: 'websocket',
  OHLC: 'ohlc',
  CHART: 'chart',
  HEALTH: 'health',
  SYSTEM: 'system',
} as const

const PREVIEW_LENGTH = 200

const now = () => new Date().toISOString()
const preview = (value: unknown) => JSON.stringify(toPlainData(value)).slice(0, PREVIEW_LENGTH)

export function logWebSocketMessage(direction: 'sent' | 'received', data: unknown = {}): void {
  const text = typeof data === 'string' ? data : JSON.stringify(toPlainData(data))
  const arrow = direction === 'sent' ? '→' : '←'
  // Goes by the uncut text: 200 characters stand as they are, 201 lose the last one and get the
  // dots.
  const ellipsis = text.length > PREVIEW_LENGTH ? '...' : ''
  wsLogger.info(`${arrow} ${text.slice(0, PREVIEW_LENGTH)}${ellipsis}`, {
    category: LOG_CATEGORIES.WEBSOCKET,
    direction,
    timestamp: now(),
    data: typeof data === 'string' ? parsed(data) : data,
  })
}

export function logOHLCData(type: string, data: unknown = {}): void {
  ohlcLogger.info(`${type}: ${preview(data)}`, {
    category: LOG_CATEGORIES.OHLC,
    type,
    timestamp: now(),
    data,
  })
}

export function logChartEvent(event: string, details: unknown = {}): void {
  chartLogger.info(`${event}: ${preview(details)}`, {
    category: LOG_CATEGORIES.CHART,
    event,
    timestamp: now(),
    details,
  })
}

export function logHealthCheck(status: string, details: unknown = {}): void {
  healthLogger.info(`Health Check: ${status}`, {
    category: LOG_CATEGORIES.HEALTH,
    status,
    timestamp: now(),
    details,
  })
}

/** Peers also send plain texts; a log line must not fail on one. */
function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
