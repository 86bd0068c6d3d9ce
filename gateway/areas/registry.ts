/*
 * Serves read-only views of the strategies in REGISTRY, together with the indicator names and a
 * health reply, and asks for no user. The list and the single strategy share `describe`, which
 * gives one runtime slice per timeframe, each with all of the strategy's instruments. Lookups by
 * id go through `find`, so the handlers need no branch for a missing strategy.
 */
import type { Area } from '../context'
import { GatewayError } from '../errors'
import { REGISTRY, type RegistryStrategy } from '../strategies/registry'

/**
 * Filters that are given must all match; an empty one counts as not given, so
 * `?status=&timeframe=H1` narrows by timeframe alone.
 */
interface Filters {
  category?: string
  status?: string
  instrument?: string
  timeframe?: string
}

/** What the engine can compute, by the names that it knows them by. */
const INDICATORS = [
  'SMA',
  'EMA',
  'ADX',
  'RSI',
  'MACD',
  'STOCH',
  'BBANDS',
  'ATR',
  'CCI',
  'OBV',
  'PSAR',
]

/** As the registry describes a strategy, with every combination that it runs. */
const describe = (strategy: RegistryStrategy) => ({
  ...strategy,
  risk_management: strategy.parameters.risk_management,
  runtime_slices: strategy.timeframes.map((timeframe) => ({
    timeframe,
    instruments: strategy.instruments,
  })),
})

/**
 * Throws instead of returning undefined, which lets callers use the result directly. The id must
 * match exactly.
 */
function find(id: string): RegistryStrategy {
  const found = REGISTRY.find(({ strategy_id }) => strategy_id === id)
  if (!found) throw new GatewayError(404, 'Strategy not found')
  return found
}

/** The platform's ready strategies; anybody may read about them. */
export const registry: Area = (app) => {
  app.get<{ Querystring: Filters }>('/api/v1/iss/strategies', ({ query }) => {
    const { category, status, instrument, timeframe } = query
    // Comparisons are exact and mind upper and lower case: `h1` doesn't find a strategy that lists
    // `H1`.
    const strategies = REGISTRY.filter(
      (strategy) =>
        (!category || strategy.category === category) &&
        (!status || strategy.status === status) &&
        (!instrument || strategy.instruments.includes(instrument)) &&
        (!timeframe || strategy.timeframes.includes(timeframe)),
    ).map(describe)
    return { strategies, total: strategies.length }
  })

  app.get<{ Params: { id: string } }>('/api/v1/iss/strategies/:id', ({ params }) =>
    describe(find(params.id)),
  )

  app.get<{ Params: { id: string } }>('/api/v1/iss/strategies/:id/parameters', ({ params }) => ({
    parameters: find(params.id).parameters,
  }))

  app.get('/api/v1/iss/indicators', () => ({ indicators: INDICATORS }))

  app.get('/api/v1/iss/health', () => ({ status: 'healthy', strategies: REGISTRY.length }))
}
