/*
 * Answers questions about a user's broker account: which one is connected, its whole state at
 * once, or single parts such as open trades and balance. Each route finds the user first, then
 * that user's account through the broker, and leaves the figures to the functions in `reports`.
 * Nothing here changes an account.
 */
import type { Account } from '../broker/account'
import {
  closedTradesOf,
  pendingOrdersOf,
  performanceOf,
  positionOf,
  summaryOf,
} from '../broker/reports'
import { accountIdOf, createUserBroker } from '../broker/userBroker'
import type { Area } from '../context'
import { INSTRUMENTS } from '../market/instruments'

const CLOSED_TRADES_SENT = 50

/**
 * Fastify turns the query's text into an integer, fills in 50 when it is missing and refuses
 * anything below 1, so the handler can slice without checks.
 */
const openTradesQuery = {
  type: 'object',
  properties: { limit: { type: 'integer', minimum: 1, default: 50 } },
}

interface ById {
  Params: { id: string }
}

export const accounts: Area = (app, gateway) => {
  const { now, requireUser } = gateway
  const broker = createUserBroker(gateway)
  // Turns the account's own order of trades around. `map` has made a new array, so `reverse`
  // leaves the account as it is.
  const positionsOf = (account: Account) =>
    account.trades.map((trade) => positionOf(broker, trade, now())).reverse()

  app.get('/api/v1/user/accounts', (request) => {
    const account = broker.connectedAccount(requireUser(request))
    // A user without a connected account is no error here and gets an empty list with a total of
    // 0.
    const accounts = account
      ? [
          {
            id: accountIdOf(account),
            broker_type: 'oanda',
            account_number: account.number,
            environment: account.environment,
            is_demo: account.environment === 'practice',
            display_name: `OANDA ${account.environment === 'live' ? 'Live' : 'Practice'} (${account.number})`,
            created_at: new Date(account.created).toISOString(),
          },
        ]
      : []
    return { success: true, accounts, total: accounts.length, message: '' }
  })

  app.get<ById>('/api/v1/user/accounts/:id/data', (request) => {
    // Takes the id from the path, whereas the open-trades route below hands over an account
    // number.
    const account = broker.requireAccount(requireUser(request), request.params.id)
    const accountId = accountIdOf(account)
    return {
      success: true,
      data: {
        account_id: accountId,
        broker_type: 'oanda',
        summary: { account_id: accountId, ...summaryOf(broker, account, now()) },
        positions: positionsOf(account),
        orders: pendingOrdersOf(account),
        trades: closedTradesOf(account, CLOSED_TRADES_SENT),
        instruments: INSTRUMENTS.map(({ code }) => code),
        performance: performanceOf(account),
      },
    }
  })

  app.get<ById>('/api/v1/user/accounts/:id/summary', (request) => {
    const account = broker.requireAccount(requireUser(request), request.params.id)
    return { success: true, data: summaryOf(broker, account, now()) }
  })

  app.get<{ Params: { number: string }; Querystring: { limit: number } }>(
    '/api/v1/brokers/oanda/accounts/:number/open-trades',
    { schema: { querystring: openTradesQuery } },
    (request) => {
      const account = broker.requireAccount(requireUser(request), request.params.number)
      // Translates a position into the broker's wording, where the side carries the direction and
      // the units have no sign: -2500 units on the short side become a sell of 2500. The limit is
      // applied after the reversal, so it cuts the far end of the list.
      return positionsOf(account)
        .slice(0, request.query.limit)
        .map(({ trade_id, instrument, side, units, average_price, ...trade }) => ({
          trade_id,
          instrument,
          side: side === 'long' ? 'buy' : 'sell',
          current_units: Math.abs(units),
          price: average_price,
          unrealized_pnl: trade.unrealized_pnl,
          realized_pnl: trade.pl,
          margin_used: trade.margin_used,
          open_time: trade.open_time,
          state: 'open',
        }))
    },
  )

  // These mean the one account that is connected.
  const figures = {
    balance: ['balance', 'currency'],
    equity: ['equity', 'unrealized_pnl'],
    margin: ['margin_used', 'margin_available'],
  } as const
  // Makes one route for each entry, which sends just the named fields of the summary: `/balance`
  // answers with `balance` and `currency`. `as const` keeps the names literal, so a field that the
  // summary lacks fails the type check.
  for (const [route, fields] of Object.entries(figures)) {
    app.get(`/api/v1/accounts/${route}`, (request) => {
      const summary = summaryOf(broker, broker.requireAccount(requireUser(request)), now())
      return Object.fromEntries(fields.map((field) => [field, summary[field]]))
    })
  }
}
