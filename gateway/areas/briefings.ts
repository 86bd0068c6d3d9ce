/*
 * Serves market briefings per instrument and timeframe, a snapshot of prices with the current
 * trading session, and chat answers about a briefing. The only thing kept per user is the time of
 * the last refresh: a POST records it, and both GET and POST rebuild the texts from it through the
 * same reply function. That function sets the user's own briefing against the common daily one and
 * shows the newer. Writing and answering are preceded by a fixed wait.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { answerOnBriefing } from '../briefings/answerOnBriefing'
import { writeBriefing } from '../briefings/writeBriefing'
import { chatBody, type ChatBody } from '../chatRequest'
import type { Area } from '../context'
import { GatewayError } from '../errors'
import { fieldsIn } from '../fields'
import { DAY_MS } from '../market/currencies'
import { TIMEFRAME_MINUTES, type Timeframe } from '../market/createMarket'
import { findInstrument } from '../market/instruments'
import { userData } from '../users'

const WRITING_MS = 2500
const ANSWERING_MS = 900

/**
 * Fastify fills in the default before the handler runs, so handlers can rely on a timeframe being
 * there, and one outside the table is refused.
 */
const timeframe = { enum: Object.keys(TIMEFRAME_MINUTES), default: 'D1' }
const options = { type: 'object', properties: { timeframe } }
function instrumentOf(code: string) {
  const instrument = findInstrument(code)
  if (!instrument) throw new GatewayError(404, `Unknown instrument ${code}`)
  return instrument
}

/**
 * The first entry whose hour lies above the current UTC hour wins, so the rows must stay in
 * ascending order. Hour 12 is past London's limit and gives "London and New York"; hour 21 gives
 * "Sydney". The closing 24 makes sure that every hour from 0 to 23 finds a row.
 */
const SESSIONS: readonly [untilHour: number, name: string][] = [
  [7, 'Tokyo'],
  [12, 'London'],
  [16, 'London and New York'],
  [21, 'New York'],
  [24, 'Sydney'],
]

export const briefings: Area = (app, { market, now, requireUser }) => {
  /** When each user last had a briefing written, by pair and timeframe; the rest follows from it. */
  const refreshedAt = userData<Record<string, number>>('briefings', () => ({}))

  // ownAt is the user's last refresh for this code and period, or undefined if there was none.
  function replyFor(code: string, period: Timeframe, ownAt: number | undefined) {
    const instrument = instrumentOf(code)
    const occasion = { market, instrument, timeframe: period }
    // The daily one is written each night; for other timeframes only the figures are worked out.
    const canonical = writeBriefing({
      ...occasion,
      at: now() - (now() % DAY_MS),
      isWritten: period === 'D1',
    })
    // A refresh counts only while it is later than the canonical briefing. Once a newer canonical
    // one has been generated, the own snapshot becomes null and the display falls back without
    // anything having to be deleted.
    const isOwnNewer = ownAt !== undefined && ownAt > Date.parse(canonical.generated_at)
    const own = isOwnNewer ? writeBriefing({ ...occasion, at: ownAt, isWritten: true }) : null
    return {
      instrument: code,
      timeframe: period,
      canonical_snapshot: canonical,
      active_user_snapshot: own,
      display_snapshot: own ?? canonical,
      provenance: { active_source: own ? 'user_overlay' : 'canonical' },
    }
  }

  app.get<{ Params: { instrument: string }; Querystring: { timeframe: Timeframe } }>(
    '/api/v1/analysis/briefing/:instrument',
    { schema: { querystring: options } },
    (request) => {
      const user = requireUser(request)
      const { instrument } = request.params
      const { timeframe: period } = request.query
      return replyFor(instrument, period, refreshedAt(user)[`${instrument} ${period}`])
    },
  )

  app.post<{ Params: { instrument: string }; Body: { timeframe: Timeframe } }>(
    '/api/v1/analysis/briefing/:instrument',
    { schema: { body: options } },
    async (request) => {
      const user = requireUser(request)
      const { instrument } = request.params
      const { timeframe: period } = request.body
      // Looked up before the wait, so that an unknown code gets its 404 at once and leaves no
      // refresh time behind.
      instrumentOf(instrument)
      await wait(WRITING_MS)
      // Read after the wait, so the briefing carries the moment it was finished. The key must be
      // built just as in the GET route, or the refresh would not be found again.
      const at = now()
      refreshedAt(user)[`${instrument} ${period}`] = at
      return replyFor(instrument, period, at)
    },
  )

  app.get<{ Params: { symbol: string }; Querystring: { timeframe: Timeframe } }>(
    '/api/v1/market/context/:symbol',
    { schema: { querystring: options } },
    (request) => {
      requireUser(request)
      const { code } = instrumentOf(request.params.symbol)
      const hour = new Date(now()).getUTCHours()
      const { bid, ask, mid } = market.quote(code)
      return {
        instrument: code,
        context_timeframe: request.query.timeframe,
        current_price: mid,
        bid,
        ask,
        session: SESSIONS.find(([until]) => hour < until)?.[1],
        as_of: new Date(now()).toISOString(),
      }
    },
  )

  app.post<{ Body: ChatBody }>(
    '/api/v1/analysis/chat',
    { schema: { body: chatBody } },
    async (request) => {
      requireUser(request)
      await wait(ANSWERING_MS)
      const { message, forex_context: context } = request.body
      return { response: { response: answerOnBriefing(message, fieldsIn(context)) } }
    },
  )
}
