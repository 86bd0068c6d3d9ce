/*
 * Starts and steers automated trading sessions and reports what they have earned. Sessions,
 * settings and the time of the last report belong to the user and are changed in place through
 * `autoTradingOf`, while the trades themselves stay with the broker account. A trader acts on the
 * sessions by itself and also whenever pairings are read. The routes mostly find user and account,
 * then pass both to the portfolio, history or report functions.
 */
import { randomUUID } from 'node:crypto'
import { createTrader, SESSION_LOOK_BACK_MS } from '../autoTrading/createTrader'
import { portfolioOf, startOfPeriod } from '../autoTrading/portfolio'
import { gateAndExitOf, tradeReportOf } from '../autoTrading/reports'
import { autoTradingOf, type Session } from '../autoTrading/sessions'
import { historyOf, pairingsOf } from '../autoTrading/trades'
import { money } from '../broker/reports'
import { createUserBroker } from '../broker/userBroker'
import type { Area } from '../context'
import { GatewayError } from '../errors'
import type { User } from '../users'

const BASE = '/api/v1/auto-trading'
const UNITS: Record<string, number> = { Small: 5000, Standard: 10_000, Large: 25_000 }

interface StartBody {
  account_id: string
  strategy_id?: string
  trade_types?: string[] | null
  symbols?: string[] | null
  session_name?: string
  risk_settings?: { maxOpenPositions?: unknown; positionSize?: string }
  signal_configs?: Record<string, { min_confidence?: number }>
}

/**
 * Only the account is required and checked. The other fields may be missing, which is why the
 * start route gives each a fallback.
 */
const startBody = {
  type: 'object',
  required: ['account_id'],
  properties: { account_id: { type: 'string' } },
}
const limitQuery = {
  type: 'object',
  properties: { limit: { type: 'integer', minimum: 1, default: 100 } },
}

const success = (data: unknown) => ({ status: 'success', data })

export const autoTrading: Area = (app, gateway) => {
  const { now, requireUser } = gateway
  const broker = createUserBroker(gateway)
  const trader = createTrader(gateway)
  // Starting returns the function that ends it, which the hook calls so that trading does not
  // outlive the server.
  const stop = trader.tradeByItself()
  app.addHook('onClose', (_app, done) => {
    stop()
    done()
  })

  function describe(user: User, session: Session) {
    const trades = historyOf(broker.requireAccount(user), autoTradingOf(user))
    // Trades are not stored with the session but picked by its id from the user's whole history.
    const own = trades.filter(({ session_id }) => session_id === session.id)
    // An open trade has no profit yet and drops out here, while a profit of exactly 0 stays.
    const closed = own.flatMap(({ profit_loss: profit }) => profit ?? [])
    // A trade that breaks even is closed but not won. With two wins among three closed trades the
    // rate is 67; without closed trades it is 0, which avoids dividing by zero.
    const wins = closed.filter((profit) => profit > 0).length
    return {
      session_id: session.id,
      session_name: session.name,
      status: session.status,
      start_time: new Date(session.started).toISOString(),
      end_time: session.ended ? new Date(session.ended).toISOString() : null,
      total_trades: own.length,
      total_pnl: money(closed.reduce((sum, profit) => sum + profit, 0)),
      win_rate: closed.length > 0 ? Math.round((wins / closed.length) * 100) : 0,
      account_id: `oanda_${session.accountNumber}`,
      strategy_id: session.strategyId,
    }
  }

  app.post<{ Body: StartBody }>(`${BASE}/start`, { schema: { body: startBody } }, (request) => {
    const user = requireUser(request)
    const { body } = request
    // Refused before the account is looked up, so the user reads this reason and not one about a
    // missing account.
    if (body.account_id === 'demo') {
      throw new GatewayError(400, 'Automated trading needs a broker account')
    }
    const account = broker.requireAccount(user, body.account_id)
    const { sessions } = autoTradingOf(user)
    const { INDICATOR_SIGNAL: indicator } = body.signal_configs ?? {}
    // `??` keeps a confidence of 0 as given, but `||` lets 0 or unreadable text for the positions
    // fall back to 3. An unknown position size counts as Standard, 10,000 units. A nameless third
    // session is called "Session 3".
    const session: Session = {
      id: randomUUID(),
      name: body.session_name?.trim() || `Session ${sessions.length + 1}`,
      status: 'running',
      accountNumber: account.number,
      strategyId: body.strategy_id || 'default',
      instruments: body.symbols ?? null,
      tradeTypes: body.trade_types ?? null,
      leastConfidence: indicator?.min_confidence ?? 0.6,
      unitsPerTrade: UNITS[body.risk_settings?.positionSize ?? 'Standard'] ?? UNITS.Standard!,
      mostPositions: Number(body.risk_settings?.maxOpenPositions) || 3,
      started: now(),
      seen: now() - SESSION_LOOK_BACK_MS,
    }
    // This is the user's own list, so adding the session here is what makes it known to the other
    // routes. New sessions go to the front.
    sessions.unshift(session)
    return success({ session_id: session.id, status: 'running' })
  })

  // Each entry becomes a route of its own, with the status that it sets.
  const changes: Record<string, Session['status']> = {
    stop: 'stopped',
    pause: 'paused',
    resume: 'running',
  }
  for (const [action, status] of Object.entries(changes)) {
    app.post<{ Body: { session_id?: string } | undefined }>(`${BASE}/${action}`, (request) => {
      // Stopping is final: a stopped session is filtered out, so `resume` cannot bring it back.
      const live = autoTradingOf(requireUser(request)).sessions.filter(
        (session) => session.status !== 'stopped',
      )
      const id = request.body?.session_id
      // Without an id the action applies to all sessions of the user that are not stopped.
      const chosen = id ? live.filter((session) => session.id === id) : live
      if (chosen.length === 0) throw new GatewayError(404, 'This session is not running')
      for (const session of chosen) {
        session.status = status
        if (status === 'stopped') session.ended = now()
        // A resumed session goes on from now, so the time of the pause counts as seen. A new one
        // instead begins with `seen` some way before its start.
        if (status === 'running') session.seen = now()
      }
      return success({ session_id: id ?? null, status })
    })
  }

  app.get(`${BASE}/sessions`, (request) => {
    const user = requireUser(request)
    const { sessions } = autoTradingOf(user)
    // Sessions of an account that is no longer connected have nothing to trade on.
    const account = broker.connectedAccount(user)
    // Without a connected account nothing matches, so `describe`, which requires one, is not
    // called.
    const own = sessions.filter(({ accountNumber }) => accountNumber === account?.number)
    return success({ sessions: own.map((session) => describe(user, session)) })
  })

  app.get(`${BASE}/status`, (request) => {
    requireUser(request)
    return success({ engine: 'running' })
  })

  app.get(`${BASE}/config`, (request) => autoTradingOf(requireUser(request)).config)
  app.put<{ Body: Record<string, unknown> }>(`${BASE}/config`, (request) => {
    const { config } = autoTradingOf(requireUser(request))
    // Changes the stored settings themselves. Keys that are not sent keep their values, but a
    // nested object is replaced as a whole.
    return success(Object.assign(config, request.body))
  })

  app.get(`${BASE}/stats`, (request) => {
    const user = requireUser(request)
    // A start of 0 is the beginning of Unix time, so the figures cover the account's entire
    // history.
    const figures = portfolioOf(broker.requireAccount(user), 0, now())
    const live = autoTradingOf(user).sessions.filter(({ status }) => status !== 'stopped')
    // JSON leaves out a field that is undefined, which removes the curve from the answer. The win
    // rate turns from number to text, 66.7 into "67%".
    return success({
      ...figures,
      equity_curve: undefined,
      active_sessions: live.length,
      win_rate: `${Math.round(figures.win_rate)}%`,
    })
  })

  app.get<{ Querystring: { period?: string } }>(
    '/api/v1/dashboard/portfolio/performance',
    (request) => {
      const account = broker.requireAccount(requireUser(request))
      return success(portfolioOf(account, startOfPeriod(request.query.period, now()), now()))
    },
  )

  app.get<{ Querystring: { limit: number; session_id?: string } }>(
    `${BASE}/history`,
    { schema: { querystring: limitQuery } },
    (request) => {
      const user = requireUser(request)
      const { query } = request
      // The session is picked before the limit is applied, so the limit counts that session's
      // trades only.
      const trades = historyOf(broker.requireAccount(user), autoTradingOf(user)).filter(
        ({ session_id }) => !query.session_id || session_id === query.session_id,
      )
      return success({ trades: trades.slice(0, query.limit) })
    },
  )

  app.get<{ Querystring: { period?: string } }>(`${BASE}/performance`, (request) => {
    const { closed } = broker.requireAccount(requireUser(request))
    const start = startOfPeriod(request.query.period, now())
    // One entry per trade and not per day: two trades closed on the same UTC day give two entries
    // with the same date. The reversal below works on the new array and leaves the account's list
    // alone.
    const performance = closed
      .filter((trade) => trade.closed >= start)
      .map((trade) => ({
        date: new Date(trade.closed).toISOString().slice(0, 10),
        pnl: money(trade.profit),
      }))
    return success({ performance: performance.reverse() })
  })

  app.get<{ Querystring: { account_id: string; days?: string } }>(
    `${BASE}/trade-report`,
    (request) => {
      const user = requireUser(request)
      const account = broker.requireAccount(user, request.query.account_id)
      return tradeReportOf(account, autoTradingOf(user), Number(request.query.days ?? 7), now())
    },
  )

  /** Live accounts have no report service behind them yet. */
  function reportedAccount(user: User, id: string) {
    const account = broker.requireAccount(user, id)
    if (account.environment === 'live') throw new GatewayError(404, 'Not Found')
    return account
  }

  app.get<{ Params: { id: string }; Querystring: { n?: string } }>(
    '/api/v1/user/accounts/:id/reports/trades-gate-and-exit',
    (request) => {
      const user = requireUser(request)
      const account = reportedAccount(user, request.params.id)
      const trading = autoTradingOf(user)
      // The first reading fixes the time of the report and later ones repeat it, until
      // `regenerate` sets a new one.
      trading.reported ??= now()
      return gateAndExitOf(account, trading, Number(request.query.n ?? 10), trading.reported)
    },
  )

  app.post<{ Params: { id: string } }>(
    '/api/v1/user/accounts/:id/reports/regenerate',
    (request) => {
      const user = requireUser(request)
      // Called only for its refusal: an account without reports must fail before the time is
      // changed.
      reportedAccount(user, request.params.id)
      autoTradingOf(user).reported = now()
      return { success: true }
    },
  )

  app.get<{ Params: { id: string }; Querystring: { limit: number } }>(
    '/api/v1/user/accounts/:id/pairings',
    { schema: { querystring: limitQuery } },
    (request) => {
      const user = requireUser(request)
      // Lets the trader catch up first, so that trades made by this call are already among the
      // pairings. The account is fetched afterwards.
      trader.trade(user)
      const account = broker.requireAccount(user, request.params.id)
      return pairingsOf(broker, account, autoTradingOf(user), request.query.limit, now())
    },
  )
}
