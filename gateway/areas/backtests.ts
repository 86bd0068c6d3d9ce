import { planFromRequest, type BacktestBody } from '../backtest/planFromRequest'
import { runBacktest } from '../backtest/runBacktest'
import type { Area } from '../context'
import { GatewayError } from '../errors'
import { REGISTRY } from '../strategies/registry'
import { strategiesOf } from '../strategies/userStrategies'
import { fieldsIn } from '../strategyChat/fields'
import type { User } from '../users'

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

/** Tests of strategies over the past; the answer comes once the test is through. */
export const backtests: Area = (app, { market, now, requireUser }) => {
  let runs = 0

  app.post<{ Body: BacktestBody }>(
    '/api/v1/backtest',
    { schema: { body: backtestBody } },
    (request) => {
      const user = requireUser(request)
      const { strategy_id, instrument, timeframe, start_date, end_date } = request.body
      const plan = planFromRequest(request.body, rulesOf(user, strategy_id), now())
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
        if (cause instanceof RangeError) throw new GatewayError(422, cause.message)
        throw cause
      }
    },
  )
}

/** Requests bring the strategy's rules along; these stand in for what they leave out. */
function rulesOf(user: User, id: string) {
  const own = strategiesOf(user).find((strategy) => strategy.id === id)
  const ready = REGISTRY.find(({ strategy_id }) => strategy_id === id)
  return fieldsIn(own?.parameters ?? ready?.parameters)
}
