/*
 * Gathers what the dashboard shows: cards on one pair, on the user's account and on coming events,
 * along with risk settings and a risk summary. Account figures come from the user broker, events
 * from the release schedule, and both are set up once when the area is registered. The limits
 * saved through the settings route feed back into the summary, which measures the open trades
 * against them.
 */
import { money, performanceOf } from '../broker/reports'
import { createUserBroker } from '../broker/userBroker'
import { createSchedule } from '../calendar/schedule'
import type { Area } from '../context'
import { accountCards, eventsCard, marketCards, profitOfDay } from '../dashboard/cards'
import { GatewayError } from '../errors'
import { findInstrument } from '../market/instruments'
import { riskSettings } from '../riskSettings'

const CALENDAR_DAYS = 7

/**
 * Without a maximum the spread adds nothing, so the schema has no upper bound, as for the position
 * sizes.
 */
const number = (minimum: number, maximum?: number) => ({
  type: 'number',
  minimum,
  ...(maximum && { maximum }),
})

const riskLimits = {
  type: 'object',
  required: ['max_risk_per_trade', 'max_daily_loss', 'max_open_trades'],
  properties: {
    max_risk_per_trade: number(0.1, 10),
    max_daily_loss: number(1, 20),
    max_open_trades: number(1, 10),
    default_stop_loss_pips: number(10, 500),
    default_take_profit_pips: number(10, 1000),
    max_position_size: number(100),
    min_position_size: number(100),
    leverage_limit: number(1, 500),
    enabled_instruments: { type: 'array', minItems: 1, items: { type: 'string' } },
  },
}

export const dashboard: Area = (app, gateway) => {
  const { now, requireUser } = gateway
  const broker = createUserBroker(gateway)
  const releases = createSchedule(gateway)

  app.get<{ Querystring: { symbol?: string } }>('/api/v1/dashboard/summary', (request) => {
    const user = requireUser(request)
    const { symbol = 'EUR_USD' } = request.query
    // Refused before any card is built, so the market cards get only known instruments.
    if (!findInstrument(symbol)) throw new GatewayError(404, `Unknown instrument ${symbol}`)
    return {
      ...marketCards(gateway, symbol),
      ...accountCards(broker, broker.connectedAccount(user), now()),
      economic_events: eventsCard(releases(CALENDAR_DAYS), now()),
    }
  })

  app.get('/api/v1/dashboard/health', () => ({
    status: 'healthy',
    services: { market_data: { status: 'healthy' }, broker: { status: 'healthy' } },
  }))

  app.get('/api/v1/dashboard/risk/settings', (request) => ({
    status: 'success',
    data: riskSettings(requireUser(request)),
  }))

  // The body is merged into the user's settings object: optional limits that were not sent keep
  // their values, while the three required ones are replaced each time.
  app.put<{ Body: Record<string, unknown> }>(
    '/api/v1/dashboard/risk/settings',
    { schema: { body: riskLimits } },
    (request) => ({
      status: 'success',
      data: Object.assign(riskSettings(requireUser(request)), request.body),
    }),
  )

  app.get('/api/v1/dashboard/risk/summary', (request) => {
    const user = requireUser(request)
    const account = broker.requireAccount(user)
    const { equity, margin, unrealized } = broker.figures(account, now())
    // Share of the equity tied up as margin: 500 of 10,000 gives 5. With no equity left, or less
    // than none, the division would mislead, so the risk counts as full.
    const risk = equity > 0 ? (margin / equity) * 100 : 100
    const mostTrades = Number(riskSettings(user).max_open_trades)
    // Utilization compares the open trades with the user's own limit: 3 of 4 gives 75. It is
    // capped at 100, since a limit lowered later can fall below the number already open.
    return {
      status: 'success',
      data: {
        current_risk: money(risk),
        daily_pnl: money(profitOfDay(account, unrealized, now())),
        open_positions: account.trades.length,
        max_drawdown: money(performanceOf(account).max_drawdown * 100),
        risk_utilization: money(Math.min(1, account.trades.length / mostTrades) * 100),
      },
    }
  })
}
