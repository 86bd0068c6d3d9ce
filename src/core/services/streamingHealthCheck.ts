/*
 * Opens a tick socket and requests candles at the same time, then reports what arrived within a
 * time limit. checkStreamHealth starts both steps, the socket's handlers fill the metrics as
 * events come in, and failuresWithin turns rejections into messages. The current metrics and
 * socket are fields of the one exported instance, which the session can also tell to disconnect.
 */
import { closeOnLeaving } from '@/core/pageVisits'
import { bindToSession } from '@/core/session'
import { createLogger } from '@/core/utils/logger'
import { DEFAULT_INSTRUMENT, toInstrumentCode } from '@/core/utils/pairs'
import { isRecord } from '@/core/utils/records'
import { buildTickSocketUrl } from '@/core/utils/socketUrl'
import { api } from './api'

export interface StreamHealthMetrics {
  connected: boolean
  initialDataReceived: boolean
  ticksReceived: number
  /** The check is passed: the candles and enough ticks came. */
  requiredTicksReceived: boolean
  historyReceived: boolean
  /** Milliseconds from the opening of the stream to the end of the check. */
  responseTime: number
  errors: string[]
}

/**
 * A shorter timeout is raised to this: 1000 becomes 5000, while the default of 30,000 stays.
 */
const SHORTEST_LIMIT_MS = 5000

const createMetrics = (): StreamHealthMetrics => ({
  connected: false,
  initialDataReceived: false,
  ticksReceived: 0,
  requiredTicksReceived: false,
  historyReceived: false,
  responseTime: 0,
  errors: [],
})

/** Finds out whether the data that charts live on arrives: candles, and then ticks. */
export class StreamingHealthCheck {
  metrics = createMetrics()
  private readonly logger = createLogger('streamingHealth')
  private socket: WebSocket | undefined

  constructor(public instrument = DEFAULT_INSTRUMENT) {}

  /** Never rejects: what went wrong stands in the result. One check at a time. */
  async checkStreamHealth(
    timeout = 30_000,
    timeframe = 'M1',
    requiredTicks = 10,
    instrument = this.instrument,
  ): Promise<StreamHealthMetrics> {
    this.instrument = instrument
    // Has to come before the steps, which pick up this.metrics as they start. An earlier result
    // keeps its own object and counts.
    const metrics = (this.metrics = createMetrics())
    const code = toInstrumentCode(instrument)
    this.logger.info(`Starting streaming health check for ${code} with timeframe ${timeframe}`)

    const started = Date.now()
    const steps = [this.receiveTicks(code, requiredTicks), this.receiveHistory(code, timeframe)]
    const failures = await failuresWithin(Math.max(SHORTEST_LIMIT_MS, timeout), steps)
    // After a timeout this close still makes the tick step reject. The race is over by then, and
    // allSettled handles the rejection, so it surfaces nowhere.
    this.disconnect()
    for (const message of failures) this.logger.error(`Health check failed: ${message}`)
    return Object.assign(metrics, {
      requiredTicksReceived: failures.length === 0,
      responseTime: Date.now() - started,
      errors: failures,
    })
  }

  handleTickMessage(message: string): void {
    this.metrics.ticksReceived++
    this.logger.debug(`Tick received: ${message}`)
  }

  disconnect(): void {
    this.socket?.close()
    this.socket = undefined
  }

  private async receiveHistory(code: string, timeframe: string): Promise<void> {
    const { metrics } = this
    const candles = await api.getCandles(code, timeframe, 2)
    if (candles.length === 0) throw new Error('The gateway sent no candles')
    metrics.historyReceived = true
  }

  private receiveTicks(code: string, required: number): Promise<void> {
    const { metrics } = this
    // A throw in here, such as the constructor's for a malformed URL, becomes a rejection and so a
    // message in the result.
    return new Promise((resolve, reject) => {
      const socket = (this.socket = closeOnLeaving(new WebSocket(buildTickSocketUrl(code))))
      socket.onopen = () => (metrics.connected = true)
      // A failed connection fires error and then close. A promise settles once, so this text wins
      // over the one from onclose.
      socket.onerror = () => reject(new Error('Failed to create WebSocket connection'))
      socket.onclose = ({ reason }) => reject(new Error(reason || 'The tick stream was closed'))
      socket.onmessage = ({ data }: MessageEvent<string>) => {
        metrics.initialDataReceived = true
        if (isTick(data)) this.handleTickMessage(data)
        // With 3 required, the third tick resolves. Ticks still count while the candles are
        // pending, so ticksReceived can end above the requirement.
        if (metrics.ticksReceived >= required) resolve()
      }
    })
  }
}

function isTick(text: string): boolean {
  try {
    const message: unknown = JSON.parse(text)
    // A record without a type counts as a tick; one with another type only marks that data came.
    return isRecord(message) && (message.type ?? 'tick') === 'tick'
  } catch {
    return false
  }
}

/** Waits for all steps, so that a failure of one does not hide how the others did. */
async function failuresWithin(limitMs: number, steps: Promise<void>[]): Promise<string[]> {
  let timer: ReturnType<typeof setTimeout> | undefined
  // Resolves instead of rejecting, so a timeout is a list of messages like any other outcome. It
  // is then the only message, and the metrics show how far each step got.
  const limit = new Promise<string[]>((resolve) => {
    timer = setTimeout(() => resolve(['Health check timeout']), limitMs)
  })
  // Messages keep the order of the steps, whichever failed first.
  const outcomes = Promise.allSettled(steps).then((settled) =>
    settled.flatMap((step) => (step.status === 'rejected' ? [(step.reason as Error).message] : [])),
  )
  const failures = await Promise.race([outcomes, limit])
  clearTimeout(timer)
  return failures
}

export const streamingHealthCheck = new StreamingHealthCheck()

bindToSession('streamingHealthCheck', {
  stop: () => streamingHealthCheck.disconnect(),
  clear: () => undefined,
})
