/*
 * Follows each requested backtest from message to outcome: the job is reported as SUBMITTED, after
 * 100 ms as RUNNING, and 400 ms later the test is called and its outcome sent. The pending timer
 * of a job sits in a map under the client's job id, which lets a cancel message or the closing of
 * the socket stop it. The test is called without waiting for a promise, so a job can be cancelled
 * only until the second timer fires.
 */
import type { WebSocket } from '@fastify/websocket'
import { GatewayError } from '../errors'
import { fieldsIn, textIn, type Fields } from '../fields'
import type { BacktestBody } from './planFromRequest'

/** Long enough for a job to be followed and cancelled. */
const QUEUE_MS = 100
const RUN_MS = 400

/** Runs the tests that a client asks for over its socket, and tells it how they go. */
export function serveJobs(socket: WebSocket, test: (body: BacktestBody) => object): void {
  const timers = new Map<string, NodeJS.Timeout>()
  const send = (message: object) => socket.send(JSON.stringify(message))

  function start(payload: Fields): void {
    const id = textIn(payload.clientJobId)
    const report = (news: object) => send({ client_job_id: id, ...news })
    // Overwrites the id's entry at each step, so that `cancel` finds the timer that has yet to
    // fire.
    const next = (delay: number, step: () => void) => timers.set(id, setTimeout(step, delay))
    report({ status: 'SUBMITTED' })
    next(QUEUE_MS, () => {
      report({ status: 'RUNNING' })
      next(RUN_MS, () => {
        timers.delete(id)
        report(outcomeOf(payload))
      })
    })
  }

  function outcomeOf(payload: Fields): object {
    try {
      return { status: 'COMPLETED', results: test(bodyOf(payload)) }
    } catch (cause) {
      // Only the text of a GatewayError reaches the client; other causes go to the log.
      if (cause instanceof GatewayError) return { status: 'FAILED', error: cause.message }
      console.error('A backtest job failed:', cause)
      return { status: 'FAILED', error: 'Internal server error' }
    }
  }

  function cancel(id: string): void {
    // An id without a timer gives undefined, which clearTimeout ignores.
    clearTimeout(timers.get(id))
    timers.delete(id)
  }

  socket.on('message', (data: Buffer) => {
    const { type, payload, client_job_id } = readMessage(data)
    if (type === 'ping') send({ type: 'pong' })
    if (type === 'run_backtest') start(fieldsIn(payload))
    if (type === 'cancel_backtest') cancel(textIn(client_job_id))
  })
  socket.on('close', () => timers.forEach(clearTimeout))
}

/**
 * Text that isn't JSON becomes an empty object, whose missing type matches no branch, so the
 * message goes unanswered.
 */
function readMessage(data: Buffer): Fields {
  try {
    return fieldsIn(JSON.parse(data.toString()))
  } catch {
    return {}
  }
}

const bodyOf = (payload: Fields): BacktestBody => ({
  strategy_id: textIn(payload.strategyId),
  instrument: textIn(payload.symbol),
  timeframe: textIn(payload.timeframe),
  start_date: textIn(payload.startDate),
  end_date: textIn(payload.endDate),
  initial_capital: Number(payload.initialCash),
  parameters: fieldsIn(payload.parameters),
})
