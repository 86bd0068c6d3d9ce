/*
 * Turns a backtest request into a plan, runs it on the market and hands back the result, either as
 * the reply to a POST or over a websocket driven by serveJobs. Both ways end in the same inner
 * function, which combines the request with the stored parameters of the user's strategy. A single
 * run counter is shared by both routes and all users, so job ids stay distinct whichever way a
 * test came in.
 */
import { serveJobs } from '../backtest/jobs'
import { planFromRequest, type BacktestBody } from '../backtest/planFromRequest'
import { runBacktest } from '../backtest/runBacktest'
import type { Area } from '../context'
import { GatewayError } from '../errors'
import { fieldsIn } from '../fields'
import { findStrategy } from '../strategies/userStrategies'
import type { User } from '../users'
import { POLICY_VIOLATION } from '../userSockets'

const text = { type: 'string', minLength: 1 }
const backtestBody = {
  type: 'object',
  required: ['strategy_id', 'instrument', 'timeframe', 'start_date', 'end_date', 'initial_capital'],
  properties: {
    strategy_id: text,
    instrument: text,
    timeframe: text,
    start_date: { type: 'string', format: 'date' },
    end_date: { type: 'string', format: 'date' },
    initial_capital: { type: 'number' },
    parameters: { type: 'object' },
    risk_management: { type: 'object' },
  },
}

/** Tests of strategies over the past: answered once they are through, or followed as jobs. */
export const backtests: Area = (app, context) => {
  const { market, now, requireUser, userOfToken, userSockets } = context
  // Raised only once a run has succeeded. Two tests finishing in the same millisecond 1000 still
  // get backtest_1000_1 and backtest_1000_2.
  let runs = 0

  function test(user: User, body: BacktestBody): object {
    const { strategy_id, instrument, timeframe, start_date, end_date } = body
    // Requests bring the strategy's rules along; the stored ones stand in for what they leave out.
    const stored = fieldsIn(findStrategy(user, strategy_id)?.parameters)
    const plan = planFromRequest(body, stored, now())
    try {
      const outcome = runBacktest(market, plan)
      return {
        job_id: `backtest_${now()}_${++runs}`,
        status: 'completed',
        ...{ strategy_id, instrument, timeframe, start_date, end_date },
        initial_capital: plan.capital,
        ...outcome,
      }
    } catch (cause) {
      // Only a RangeError thrown by the run becomes a 422 with its message. The plan is made
      // before the try, so errors from planFromRequest pass through unchanged.
      if (cause instanceof RangeError) throw new GatewayError(422, cause.message)
      throw cause
    }
  }

  app.post<{ Body: BacktestBody }>(
    '/api/v1/backtest',
    { schema: { body: backtestBody } },
    (request) => test(requireUser(request), request.body),
  )

  app.get<{ Querystring: { token?: string } }>(
    '/ws/backtests',
    { websocket: true },
    (socket, { query }) => {
      try {
        // Browsers cannot set an Authorization header on a websocket, hence the token in the
        // query. A refusal here skips the registration and goes straight to the close below.
        const user = userOfToken(query.token ?? '')
        userSockets.add(user, socket)
        serveJobs(socket, (body) => test(user, body))
      } catch (refusal) {
        socket.close(POLICY_VIOLATION, (refusal as Error).message)
      }
    },
  )
}
