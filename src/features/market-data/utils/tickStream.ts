import { closeOnLeaving } from '@/core/pageVisits'
import { createLogger } from '@/core/utils/logger'
import type { InstrumentCode } from '@/core/utils/pairs'
import { isRecord } from '@/core/utils/records'
import { buildTickSocketUrl } from '@/core/utils/socketUrl'
import type { TickMessage } from './quote'

export interface TickStreamEvents {
  opened: () => void
  /** Closed from outside, or never opened; another attempt follows. */
  lost: () => void
  ticked: (instrument: InstrumentCode, tick: TickMessage) => void
}

const PING_INTERVAL_MS = 25_000
const FIRST_RETRY_DELAY_MS = 1000
const LONGEST_RETRY_DELAY_MS = 30_000

const log = createLogger('marketStore')

/** The gateway's ticks of one instrument at a time, until they are no longer wanted. */
export class TickStream {
  private socket: WebSocket | undefined
  private instrument: InstrumentCode | null = null
  private retries = 0
  private retryTimer: ReturnType<typeof setTimeout> | undefined
  private pingTimer: ReturnType<typeof setInterval> | undefined
  private isSilent = false

  constructor(private readonly events: TickStreamEvents) {}

  open(instrument: InstrumentCode): void {
    if (this.instrument === instrument && this.socket) return
    this.close()
    this.instrument = instrument
    this.connect(instrument)
  }

  close(): void {
    clearTimeout(this.retryTimer)
    this.instrument = null
    this.retries = 0
    this.drop()?.close(1000, 'client stop')
  }

  private connect(instrument: InstrumentCode): void {
    const url = buildTickSocketUrl(instrument)
    // The query holds the access token.
    log.info('Connecting tick WebSocket:', url.split('?')[0])
    let socket: WebSocket
    try {
      socket = closeOnLeaving(new WebSocket(url))
    } catch (error) {
      log.error('Failed to open tick WebSocket', error)
      return
    }
    this.socket = socket
    socket.onopen = () => {
      log.info('Tick WebSocket connected:', instrument)
      this.retries = 0
      this.isSilent = false
      this.pingTimer = setInterval(() => this.ping(socket), PING_INTERVAL_MS)
      this.events.opened()
    }
    socket.onmessage = ({ data }: MessageEvent<unknown>) => {
      this.isSilent = false
      const tick = readTick(data)
      if (tick) this.events.ticked(instrument, tick)
    }
    socket.onerror = () => log.warning('Tick WebSocket error')
    socket.onclose = () => this.retry(instrument)
  }

  /** A network that went away closes nothing: a peer that leaves a ping unanswered is gone. */
  private ping(socket: WebSocket): void {
    if (this.isSilent) {
      this.retry(this.instrument!)
      socket.close()
      return
    }
    this.isSilent = true
    socket.send('{"type":"ping"}')
  }

  private retry(instrument: InstrumentCode): void {
    this.drop()
    this.events.lost()
    const delay = Math.min(FIRST_RETRY_DELAY_MS * 2 ** this.retries, LONGEST_RETRY_DELAY_MS)
    this.retries++
    log.warning(`Tick WS closed — retry in ${delay}ms (${this.retries})`)
    this.retryTimer = setTimeout(() => this.connect(instrument), delay)
  }

  /** Lets go of the socket, whose later events no longer count. */
  private drop(): WebSocket | undefined {
    const { socket } = this
    clearInterval(this.pingTimer)
    this.socket = undefined
    if (socket) socket.onopen = socket.onmessage = socket.onclose = null
    return socket
  }
}

function readTick(data: unknown): TickMessage | null {
  let message: unknown
  try {
    message = JSON.parse(String(data))
  } catch {
    log.warning('Failed to parse tick message')
    return null
  }
  if (!isRecord(message)) return null
  const tick = message as TickMessage
  if (tick.type === 'error') log.warning('Tick stream error:', tick.message)
  return (tick.type ?? 'tick') === 'tick' ? tick : null
}
