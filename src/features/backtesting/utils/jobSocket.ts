import { WS_URL } from '@/core/config'
import { closeOnLeaving } from '@/core/pageVisits'
import { createLogger } from '@/core/utils/logger'
import { signedSocketUrl } from '@/core/utils/socketUrl'

export interface JobSocketEvents {
  received: (frame: unknown) => void
  /** Whatever comes next, nothing more will be heard of what was sent before. */
  closed: (reason: string) => void
}

/** After the first attempt. They last for as long as the socket is wanted, also while it is open. */
const MAX_RETRIES = 5
const RETRY_DELAY = 3000
const PING_INTERVAL_MS = 30_000
const NORMAL_CLOSURE = 1000

const log = createLogger('useBacktestDataAndLogic_Singleton')

/** The way to the engine's jobs, which stays open for the next one and comes back when it is lost. */
export class JobSocket {
  private socket: WebSocket | undefined
  private retries = 0
  private retryTimer: ReturnType<typeof setTimeout> | undefined
  private pingTimer: ReturnType<typeof setInterval> | undefined
  private waiting: ((problem: string | null) => void)[] = []

  constructor(private readonly events: JobSocketEvents) {}

  /** Resolves once messages can be sent, with the reason when they can't. */
  open(): Promise<string | null> {
    return new Promise((resolve) => {
      if (this.isOpen) return resolve(null)
      this.waiting.push(resolve)
      if (this.socket || this.retryTimer) return
      this.retries = 0
      this.connect()
    })
  }

  /** Whether the message has left. */
  send(message: object): boolean {
    if (this.isOpen) this.socket!.send(JSON.stringify(message))
    return this.isOpen
  }

  close(): void {
    clearTimeout(this.retryTimer)
    this.retryTimer = undefined
    this.drop()?.close(NORMAL_CLOSURE, 'Client closed connection')
    this.answer('WebSocket connection closed.')
  }

  private get isOpen(): boolean {
    return this.socket?.readyState === WebSocket.OPEN
  }

  private connect(): void {
    this.retryTimer = undefined
    let socket: WebSocket
    try {
      socket = closeOnLeaving(new WebSocket(signedSocketUrl(WS_URL)))
    } catch {
      log.error('The address of the job socket was refused')
      return this.answer('Failed to initialize WebSocket connection.')
    }
    this.socket = socket
    socket.onopen = () => {
      this.pingTimer = setInterval(() => this.send({ type: 'ping' }), PING_INTERVAL_MS)
      this.answer(null)
    }
    socket.onmessage = ({ data }: MessageEvent<unknown>) => this.events.received(data)
    socket.onclose = ({ code }) => this.retry(code)
  }

  private retry(code: number): void {
    const reason =
      code === NORMAL_CLOSURE
        ? 'WebSocket connection closed.'
        : `Connection lost during backtest. Code: ${code}`
    this.drop()
    if (code !== NORMAL_CLOSURE && this.retries < MAX_RETRIES) {
      this.retries++
      log.warning(`Job socket closed with code ${code}, retry ${this.retries} of ${MAX_RETRIES}`)
      this.retryTimer = setTimeout(() => this.connect(), RETRY_DELAY)
    } else {
      log.error(`Job socket closed for good with code ${code}`)
      this.answer(reason)
    }
    this.events.closed(reason)
  }

  private answer(problem: string | null): void {
    this.waiting.splice(0).forEach((resolve) => resolve(problem))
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
