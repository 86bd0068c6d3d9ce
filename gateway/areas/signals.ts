/*
 * Hands out the signals of one desk as an executable list, today's registry signals, a live feed
 * and win statistics. Each route starts from `signalsSince`, directly or through `executableSince`
 * and `registrySince`; the lists then narrow with `isOf` and take their shape from `describe`,
 * while the statistics come from `performanceOf`. The desk's order is taken to be newest first: a
 * slice keeps the latest signals, and the live feed has to reverse them.
 */
import type { Area } from '../context'
import { INSTRUMENTS } from '../market/instruments'
import { createSignalDesk, type TradeSignal } from '../signals/createSignalDesk'
import { SIGNAL_SOURCES } from '../signals/sources'

const DAY_HOURS = 24
const HOUR_MS = 3_600_000
/** How long the registry holds its live signals for those who ask. */
const LIVE_HOURS = 2
const HOURS_OF_WINDOW: Record<string, number> = { '1h': 1, '24h': 24, '7d': 168, '30d': 720 }

interface Narrowing {
  symbol?: string
  timeframe?: string
}

/**
 * Brings spellings of a pair together: `EUR_USD`, `eur/usd` and `EURUSD` all become `EURUSD`.
 */
const letters = (pair: string) => pair.replace(/[_/]/g, '').toUpperCase()

/**
 * Builds a filter from a query or body. A field left out means ALL; symbols are compared by their
 * letters alone, but a timeframe must match exactly.
 */
const isOf =
  ({ symbol = 'ALL', timeframe = 'ALL' }: Narrowing) =>
  ({ source }: TradeSignal) =>
    (symbol === 'ALL' || letters(source.instrument) === letters(symbol)) &&
    (timeframe === 'ALL' || source.timeframe === timeframe)

/**
 * The lists and the live feed share this shape, so one signal looks the same in each of them.
 */
const describe = ({ source, ...signal }: TradeSignal) => ({
  signal_id: signal.id,
  strategy_id: source.strategyId,
  strategy_name: source.strategyName,
  symbol: source.instrument,
  timeframe: source.timeframe,
  signal_type: signal.side,
  confidence: signal.confidence,
  entry_price: signal.entry,
  take_profit: signal.takeProfit,
  stop_loss: signal.stopLoss,
  created_at: new Date(signal.time).toISOString(),
  source: source.kind === 'model' ? 'ai_runtime' : 'registry',
  metadata: { commentary: signal.reason },
})

/**
 * An empty whole gives 0 instead of NaN, so statistics over no signals stay plain numbers.
 */
const share = (part: number, whole: number) => (whole > 0 ? part / whole : 0)
/**
 * Keeps one decimal: 2 of 3 becomes 667 / 10 = 66.7.
 */
const percent = (part: number, whole: number) => Math.round(share(part, whole) * 1000) / 10

/**
 * A signal may be neither won nor lost, hence the strict comparisons. Such signals count in the
 * total and the average confidence but not in the success rate: 6 won, 2 lost and 4 undecided give
 * a total of 12 and a rate of 75.
 */
function performanceOf(signals: TradeSignal[]) {
  const won = signals.filter(({ isWon }) => isWon === true)
  const lost = signals.filter(({ isWon }) => isWon === false)
  const wins = new Map<string, number>()
  for (const { source } of won) {
    wins.set(source.strategyId, (wins.get(source.strategyId) ?? 0) + 1)
  }
  // Most wins first. On a tie the strategy whose win came first in the list stays ahead, as the
  // sort is stable and the map keeps its order of insertion; with no wins, `best` is undefined.
  const [best] = [...wins].sort(([, one], [, other]) => other - one)
  const confidence = signals.reduce((sum, signal) => sum + signal.confidence, 0)
  return {
    total_signals_generated: signals.length,
    successful_signals: won.length,
    average_confidence: share(confidence, signals.length),
    success_rate: percent(won.length, won.length + lost.length),
    top_performing_strategy: best?.[0] ?? null,
  }
}

export const signals: Area = (app, gateway) => {
  const { now, requireUser } = gateway
  const signalsSince = createSignalDesk(gateway)
  const executableSince = (hours: number) =>
    signalsSince(hours).filter(({ isExecutable }) => isExecutable)
  const registrySince = (hours: number) => signalsSince(hours, ({ kind }) => kind === 'registry')

  app.get<{ Querystring: Narrowing & { limit: number; hours_ago: number } }>(
    '/api/v1/signals/executable',
    {
      schema: {
        querystring: {
          type: 'object',
          properties: {
            limit: { type: 'integer', minimum: 1, maximum: 500, default: 50 },
            hours_ago: { type: 'number', minimum: 1, maximum: 168, default: DAY_HOURS },
          },
        },
      },
    },
    (request) => {
      requireUser(request)
      const { limit, hours_ago: hours } = request.query
      // The total counts the matches before the limit cuts them, so a client can tell that there
      // are more.
      const found = executableSince(hours).filter(isOf(request.query))
      return { signals: found.slice(0, limit).map(describe), total: found.length }
    },
  )

  app.post<{ Body: (Narrowing & { strategies?: string[] }) | undefined }>(
    '/api/v1/iss/signals/generate_strategy_based',
    (request) => {
      requireUser(request)
      // The body may be absent altogether, and an empty list of strategies means all of them.
      const { strategies = [], ...narrowing } = request.body ?? {}
      // Hours since midnight UTC, as the epoch began at one: about 18.03 at 18:02. A day is the
      // most this can reach, so asking the desk for 24 hours covers it.
      const hoursOfToday = (now() % (DAY_HOURS * HOUR_MS)) / HOUR_MS
      const found = registrySince(DAY_HOURS)
        .filter(isOf(narrowing))
        .filter(({ time }) => time > now() - hoursOfToday * HOUR_MS)
        .filter(({ source }) => strategies.length === 0 || strategies.includes(source.strategyId))
      return { status: 'success', signals: found.map(describe) }
    },
  )

  app.get<{ Querystring: Narrowing & { since?: string } }>(
    '/api/v1/iss/realtime/latest',
    (request) => {
      requireUser(request)
      // Kept apart from the narrowed list because `total_cached` reports everything held, whatever
      // symbol was asked for.
      const held = registrySince(DAY_HOURS).filter(
        ({ time }) => time > now() - LIVE_HOURS * HOUR_MS,
      )
      // A missing or unreadable time parses to NaN and becomes 0, the start of the epoch, so
      // nothing is held back.
      const since = Date.parse(request.query.since ?? '') || 0
      // Strictly later, so a client can send the time of its newest signal and not receive that
      // one again.
      const found = held.filter(isOf(request.query)).filter(({ time }) => time > since)
      // The reversal works in place, on the array that the filters have just made and not on the
      // desk's.
      return {
        success: true,
        signals: found.reverse().map(describe),
        count: found.length,
        total_cached: held.length,
        last_update: new Date(now()).toISOString(),
      }
    },
  )

  app.get<{ Querystring: { timeframe?: string } }>(
    '/api/v1/signals/performance/dashboard',
    (request) => {
      requireUser(request)
      // A missing or unlisted window falls back to one day; `7d` looks up 168 hours.
      const hours = HOURS_OF_WINDOW[request.query.timeframe ?? ''] ?? DAY_HOURS
      return {
        dashboard_data: {
          status: 'success',
          signal_generation: performanceOf(executableSince(hours)),
        },
      }
    },
  )

  // Needs no user, and measures all generated signals where the dashboard measures only the
  // executable ones.
  app.get('/api/v1/signals/pipeline/health', () => {
    const generated = signalsSince(DAY_HOURS)
    const { success_rate: successRate } = performanceOf(generated)
    // Back from percent to a fraction: 62.5 becomes 0.625.
    const accuracy = successRate / 100
    return {
      status: 'healthy',
      instruments: INSTRUMENTS.length,
      active_strategies: new Set(SIGNAL_SOURCES.map(({ strategyId }) => strategyId)).size,
      total_signals_generated: generated.length,
      success_rate: successRate,
      last_signal_time: generated[0] ? new Date(generated[0].time).toISOString() : null,
      performance_metrics: { accuracy, precision: accuracy, recall: accuracy },
    }
  })
}
