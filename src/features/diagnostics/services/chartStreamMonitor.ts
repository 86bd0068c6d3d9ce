/*
 * Keeps one record for each chart stream id in a module-wide reactive map, along with running
 * totals of ticks and candle updates. A stream is registered first; later reports look its record
 * up by id, and a report for an unknown id ends in a warning and changes nothing. Disconnecting
 * marks the record but leaves it in the map, so it still counts among all connections until a
 * reset. Rates are not stored: they are worked out from the age of the active records when metrics
 * are asked for.
 */
import { reactive } from 'vue'
import { createLogger } from '@/core/utils/logger'

/** A live price stream that a chart holds for an instrument and timeframe. */
export interface ChartStreamConnection {
  id: string
  instrument: string
  timeframe: string
  startTime: Date
  lastActivity: Date
  initialDataReceived: boolean
  tickCount: number
  candleUpdates: number
  errors: { message: string; timestamp: Date }[]
  disconnected: boolean
  disconnectTime?: Date
  disconnectReason?: string
}

export interface ChartStreamMetrics {
  activeConnections: number
  totalConnections: number
  totalTicksReceived: number
  totalCandleUpdates: number
  avgTicksPerMinute: number
  avgCandleUpdatesPerMinute: number
  connectionsWithErrors: number
  totalErrors: number
}

type Registry = Map<string, ChartStreamConnection>

const MINUTE_MS = 60_000
/** A connection of a few seconds would otherwise seem to run at a thousand ticks a minute. */
const YOUNGEST_MINUTES = 0.1

const log = createLogger('chartStreamMonitor')

/**
 * The totals stand apart from the records because registering an id again replaces its record with
 * zeros; ticks already counted stay in the totals.
 */
const state = reactive({
  connections: new Map() as Registry,
  totalTicksReceived: 0,
  totalCandleUpdates: 0,
  activeConnections: 0,
})

/**
 * Counts afresh instead of adding or subtracting one, so disconnecting or registering the same id
 * twice cannot skew the number. It has to follow each change to the map or to a disconnected flag.
 */
const countActive = () => (state.activeConnections = getActiveConnections().length)

function getActiveConnections(): ChartStreamConnection[] {
  return [...state.connections.values()].filter(({ disconnected }) => !disconnected)
}

/** The record, marked as active just now; unknown ids are only worth a warning. */
function touch(id: string, warning: string): ChartStreamConnection | undefined {
  // A read through the reactive map hands back a reactive record, so callers can change its fields
  // in place and watchers notice.
  const connection = state.connections.get(id)
  if (connection) connection.lastActivity = new Date()
  else log.warning(`Tried to ${warning} connection: ${id}`)
  return connection
}

const streamOf = ({ instrument, timeframe }: ChartStreamConnection) => `${instrument}:${timeframe}`

function registerConnection(instrument: string, timeframe: string, instanceId?: string): string {
  // Without an instanceId, two calls for the same instrument and timeframe within one millisecond
  // get the same id, and the second replaces the record of the first.
  const id = instanceId || `${instrument}_${timeframe}_${Date.now()}`
  if (state.connections.has(id)) {
    log.warning(`Connection ${id} already registered, updating details`)
  }
  const now = new Date()
  state.connections.set(id, {
    id,
    instrument,
    timeframe,
    startTime: now,
    lastActivity: now,
    initialDataReceived: false,
    tickCount: 0,
    candleUpdates: 0,
    errors: [],
    disconnected: false,
  })
  countActive()
  log.info(`Registered new connection: ${id} for ${instrument}:${timeframe}`)
  return id
}

function updateConnection(id: string, details: Partial<ChartStreamConnection>): void {
  const connection = touch(id, 'update non-existent')
  if (!connection) return
  // Puts a new object in the map, so a record fetched earlier no longer follows the stream. The
  // details may flip disconnected, hence the recount; lastActivity comes last and wins over one in
  // the details.
  state.connections.set(id, { ...connection, ...details, lastActivity: new Date() })
  countActive()
  log.info(`Updated connection: ${id} with new details`)
}

function recordInitialData(id: string): void {
  const connection = touch(id, 'record initial data for unknown')
  if (!connection) return
  connection.initialDataReceived = true
  log.info(`Initial data received for connection: ${id}`)
}

function recordTick(id: string): void {
  const connection = touch(id, 'record tick for unknown')
  if (!connection) return
  const ticks = ++connection.tickCount
  state.totalTicksReceived++
  // Logs ticks 1, 10, 20 and so on, which keeps a busy stream from flooding the log.
  if (ticks === 1 || ticks % 10 === 0) {
    log.info(`Connection ${id} received ${ticks} ticks for ${streamOf(connection)}`)
  }
}

function recordCandleUpdate(id: string): void {
  const connection = touch(id, 'record candle update for unknown')
  if (!connection) return
  const updates = ++connection.candleUpdates
  state.totalCandleUpdates++
  log.info(`Connection ${id} received candle update #${updates} for ${streamOf(connection)}`)
}

function recordError(id: string, message: string): void {
  const connection = touch(id, 'record error for unknown')
  if (!connection) return
  connection.errors.push({ message, timestamp: new Date() })
  log.error(`Connection ${id} error: ${message}`)
}

function disconnectConnection(id: string, reason?: string): void {
  // Looks the record up without touch, so lastActivity keeps the time of the last report before
  // the end. A second call moves disconnectTime but keeps the earlier reason unless it brings its
  // own.
  const connection = state.connections.get(id)
  if (!connection) {
    log.warning(`Tried to disconnect unknown connection: ${id}`)
    return
  }
  connection.disconnected = true
  connection.disconnectTime = new Date()
  if (reason) connection.disconnectReason = reason
  countActive()
  const { tickCount, candleUpdates } = connection
  const cause = reason ? `. Reason: ${reason}` : ''
  log.info(
    `Connection ${id} disconnected after ${tickCount} ticks and ${candleUpdates} candle updates${cause}`,
  )
}

function getMetrics(): ChartStreamMetrics {
  const now = Date.now()
  const all = [...state.connections.values()]
  const active = getActiveConnections()
  // Gives the rate of each active connection equal weight, whatever its age: 15 and 20 a minute
  // make 17.5. With none active the sum 0 is divided by 1, which yields 0 and not NaN.
  const mean = (count: (connection: ChartStreamConnection) => number) =>
    active.reduce((sum, connection) => {
      const minutes = (now - connection.startTime.getTime()) / MINUTE_MS
      return sum + count(connection) / Math.max(minutes, YOUNGEST_MINUTES)
    }, 0) / Math.max(active.length, 1)
  return {
    activeConnections: state.activeConnections,
    totalConnections: all.length,
    totalTicksReceived: state.totalTicksReceived,
    totalCandleUpdates: state.totalCandleUpdates,
    avgTicksPerMinute: mean(({ tickCount }) => tickCount),
    avgCandleUpdatesPerMinute: mean(({ candleUpdates }) => candleUpdates),
    connectionsWithErrors: all.filter(({ errors }) => errors.length > 0).length,
    totalErrors: all.reduce((sum, { errors }) => sum + errors.length, 0),
  }
}

function reset(): void {
  state.connections.clear()
  state.totalTicksReceived = 0
  state.totalCandleUpdates = 0
  state.activeConnections = 0
  log.info('Chart stream monitor reset')
}

/** Whoever holds a chart's price stream reports its life here; the diagnostics pages read it. */
export const chartStreamMonitor = {
  registerConnection,
  updateConnection,
  recordInitialData,
  recordTick,
  recordCandleUpdate,
  recordError,
  disconnectConnection,
  getConnection: (id: string) => state.connections.get(id) ?? null,
  getAllConnections: () => state.connections,
  getActiveConnections,
  getMetrics,
  reset,
}

export function useChartStreamMonitor() {
  // Callers share the same live state; nobody gets a copy.
  return { state, ...chartStreamMonitor }
}
