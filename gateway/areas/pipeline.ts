/*
 * Two read-only routes report on trade signals. One lists the executable ones of recent hours,
 * each with a verdict worked out from its confidence; the other sums up the last hour beside a
 * list of polls derived from the clock. Both draw on one desk built from the gateway and sort by
 * the same isExecutable flag, and this code keeps nothing of its own between requests.
 */
import type { Area } from '../context'
import { INSTRUMENTS } from '../market/instruments'
import { createSignalDesk, type TradeSignal } from '../signals/createSignalDesk'
import { SIGNAL_SOURCES } from '../signals/sources'

const POLL_MS = 5000
const POLLS_TOLD = 20

/**
 * The defaults are filled in before the handler runs, which is why it can read limit and hours_ago
 * as plain numbers.
 */
const query = {
  type: 'object',
  properties: {
    limit: { type: 'integer', minimum: 1, default: 12 },
    hours_ago: { type: 'number', minimum: 0, default: 24 },
    include_forex_agent_response: { type: 'boolean' },
  },
}

/** What the pipeline that turns signals into trades is doing, and how it judged the latest ones. */
export const pipeline: Area = (app, gateway) => {
  const { now, requireUser } = gateway
  const signalsSince = createSignalDesk(gateway)

  // Two thresholds act on one number, both inclusive: 0.75 gives EXECUTED, 0.72 gives APPROVED in
  // both fields, and 0.65 gives APPROVED beside CONDITIONALLY_APPROVED. The approval and gate
  // decisions are constants.
  const judged = (signal: TradeSignal, withResponse: boolean) => ({
    signal_id: signal.id,
    created_at: new Date(signal.time).toISOString(),
    symbol: signal.source.instrument,
    timeframe: signal.source.timeframe,
    strategy_id: signal.source.strategyId,
    strategy_name: signal.source.strategyName,
    signal_type: signal.side,
    status: signal.confidence >= 0.75 ? 'EXECUTED' : 'APPROVED',
    llm_decision_status: signal.confidence >= 0.7 ? 'APPROVED' : 'CONDITIONALLY_APPROVED',
    llm_action: signal.side,
    llm_confidence: signal.confidence,
    deterministic_approval: { decision: 'APPROVE' },
    ta_gate: { decision: 'PASS' },
    quality_contract: {
      entry: signal.entry,
      take_profit: signal.takeProfit,
      stop_loss: signal.stopLoss,
    },
    ...(withResponse && { forex_agent_response: { verdict: 'approved', reason: signal.reason } }),
  })

  app.get<{
    Querystring: { limit: number; hours_ago: number; include_forex_agent_response?: boolean }
  }>('/api/v1/signals/recent', { schema: { querystring: query } }, (request) => {
    requireUser(request)
    const { limit, hours_ago: hours, include_forex_agent_response: withResponse } = request.query
    // Filtering comes before the slice, so the limit counts executable signals only.
    const signals = signalsSince(hours).filter(({ isExecutable }) => isExecutable)
    return { signals: signals.slice(0, limit).map((signal) => judged(signal, !!withResponse)) }
  })

  app.get('/api/v1/signals/realtime/activity', (request) => {
    requireUser(request)
    const generated = signalsSince(1)
    const approved = generated.filter(({ isExecutable }) => isExecutable).length
    // Rounded down to a multiple of five seconds: at 12:00:07.3 the newest poll is 12:00:05, and
    // repeated requests within those five seconds get the same times.
    const newest = now() - (now() % POLL_MS)
    // Oldest first: index 0 lies 95 seconds before the newest poll, index 19 is the newest itself.
    const polls = Array.from({ length: POLLS_TOLD }, (_, index) => ({
      ts: new Date(newest - (POLLS_TOLD - 1 - index) * POLL_MS).toISOString(),
      type: index % 4 === 0 ? 'poll_registry' : 'poll_start',
      instruments: INSTRUMENTS.length,
    }))
    // Whatever is not executable counts as rejected, so approved and rejected add up to the
    // generated signals.
    return {
      events: polls,
      last_iss_generation: {
        signals_generated: generated.length,
        symbols: new Set(generated.map(({ source }) => source.instrument)).size,
        strategies: new Set(SIGNAL_SOURCES.map(({ strategyId }) => strategyId)).size,
        timeframe: 'H1',
      },
      last_pipeline_result: { approved, pending: 0, rejected: generated.length - approved },
    }
  })
}
