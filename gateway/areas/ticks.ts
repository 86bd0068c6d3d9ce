/*
 * Streams an instrument's quotes over a WebSocket and returns controls that disturb the streams. A
 * connection passes `preValidation`, then `problemWith`, gets a status message, and only then does
 * `stream` start its timer. The `streams` map ties the parts together: `stream` adds a socket, its
 * close event removes it, and the controls read it.
 */
import type { WebSocket } from '@fastify/websocket'
import type { Area } from '../context'
import { GatewayError } from '../errors'
import { findInstrument } from '../market/instruments'
import { TICK_MS } from '../market/minutes'
import { POLICY_VIOLATION } from '../userSockets'

/** After a stall a stream goes on from here, instead of sending all that it missed. */
const MOST_TICKS_AT_ONCE = 8

export interface TickControls {
  /** Breaks off every stream, as a failing network does. */
  cut: () => void
  /** While refusing, no new stream opens. */
  refuse: (refusing: boolean) => void
  /** While silent, streams stay open and bring no ticks. */
  silence: (silent: boolean) => void
  /** Sends a message of the test's own to all streams of an instrument. */
  send: (instrument: string, message: unknown) => void
  /** The instrument of each open stream. */
  readonly open: string[]
}

export const ticks: Area<TickControls> = (app, { market, now, userOfToken }) => {
  const streams = new Map<WebSocket, string>()
  let refusing = false
  let silent = false

  // Returns the problem as text because the socket is already open by then and the caller must
  // send it as a message. The instrument is checked before the token.
  function problemWith(instrument: string, token = ''): string | undefined {
    if (!findInstrument(instrument)) return `Unknown instrument ${instrument}`
    try {
      userOfToken(token)
      return undefined
    } catch (failure) {
      return (failure as Error).message
    }
  }

  function stream(socket: WebSocket, instrument: string) {
    // The moment up to which ticks have gone out, not the time of the last timer run. Starting at
    // now means that a new stream gets no past ticks.
    let sent = now()
    const timer = setInterval(() => {
      const time = now()
      // Moving the mark along during silence drops those ticks, so they don't arrive in a burst
      // afterwards.
      if (silent) sent = time
      // After a stall of 20 ticks the mark jumps ahead by 12, and the last 8 are sent.
      sent = Math.max(sent, time - MOST_TICKS_AT_ONCE * TICK_MS)
      // Timers drift, so the mark moves in whole ticks: a run that comes 2.5 ticks after it sends
      // two and leaves the half for the next run.
      for (; sent + TICK_MS <= time; sent += TICK_MS) {
        const { bid, ask, mid } = market.quote(instrument, sent + TICK_MS)
        const at = new Date(sent + TICK_MS).toISOString()
        socket.send(JSON.stringify({ type: 'tick', instrument, bid, ask, mid, time: at }))
      }
    }, TICK_MS)
    streams.set(socket, instrument)
    // Without this the timer would outlive its socket and go on sending to it.
    socket.on('close', () => {
      clearInterval(timer)
      streams.delete(socket)
    })
  }

  app.get<{ Params: { instrument: string }; Querystring: { token?: string } }>(
    '/ws/ticks/:instrument',
    {
      websocket: true,
      // Runs before the upgrade, so a refused client sees a plain HTTP 503 and no socket opens.
      preValidation: (_request, _reply, done) =>
        done(refusing ? new GatewayError(503, 'No streams at the moment') : undefined),
    },
    (socket, request) => {
      const { instrument } = request.params
      const problem = problemWith(instrument, request.query.token)
      // Too late for an HTTP status, so the reason goes out both as a message and with the close
      // code.
      if (problem) {
        socket.send(JSON.stringify({ type: 'error', message: problem }))
        socket.close(POLICY_VIOLATION, problem)
        return
      }
      // A pattern instead of JSON.parse, so a malformed message is ignored and can't throw.
      socket.on('message', (data: Buffer) => {
        if (/"type"\s*:\s*"ping"/.test(data.toString())) socket.send('{"type":"pong"}')
      })
      socket.send(JSON.stringify({ type: 'status', instrument, status: 'connected' }))
      stream(socket, instrument)
    },
  )

  return {
    // Drops the connections without a closing handshake; each socket's close handler then clears
    // its timer and entry.
    cut: () => streams.forEach((_, socket) => socket.terminate()),
    refuse: (value) => (refusing = value),
    silence: (value) => (silent = value),
    // Goes out even while the streams are silent.
    send(instrument, message) {
      for (const [socket, streamed] of streams) {
        if (streamed === instrument) socket.send(JSON.stringify(message))
      }
    },
    get open() {
      return [...streams.values()]
    },
  }
}
