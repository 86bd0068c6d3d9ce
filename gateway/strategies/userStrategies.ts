/*
 * Keeps a user's strategies in that user's own record and fills the list with a few starters when
 * it is first asked for. A starter borrows its trading rules from a registry entry, adds its own
 * market and engine settings, and is stored through the same function that serves for adding other
 * strategies. What a client sends can be cut down to a fixed set of fields, which holds no id,
 * owner or date; those are set here. The list handed out is the stored one, so a strategy pushed
 * to it becomes part of the user's data.
 */
import { randomUUID } from 'node:crypto'
import { userData, type User } from '../users'
import { REGISTRY, type TradingRules } from './registry'

/** What a client may set. */
export interface StrategyFields {
  name: string
  description: string
  strategy_type: string
  parameters: Record<string, unknown>
  is_active: boolean
  instrument: string
  timeframe: string
  instruments: string[]
  timeframes: string[]
  rules?: unknown[]
  risk_management?: Record<string, unknown>
  strategy_source?: string
  ai_metadata?: unknown
}

export interface UserStrategy extends StrategyFields {
  id: string
  user_id: string
  created_at: string
  updated_at: string
}

/**
 * The type catches a misspelt name here but not a missing one: a field added to StrategyFields and
 * forgotten in this list is silently dropped from what clients send.
 */
const FIELDS: readonly (keyof StrategyFields)[] = [
  'name',
  'description',
  'strategy_type',
  'parameters',
  'is_active',
  'instrument',
  'timeframe',
  'instruments',
  'timeframes',
  'rules',
  'risk_management',
  'strategy_source',
  'ai_metadata',
]

/** The fields among whatever a client sends; a strategy's type has two names. */
export function strategyFieldsIn(body: Record<string, unknown>): Partial<StrategyFields> {
  // The longer name wins when both are present. With neither, the value is undefined and the
  // filter drops it, so a partial update leaves the stored type alone. { type: 'BREAKOUT', id: 'x'
  // } becomes { strategy_type: 'BREAKOUT' }.
  const named = { ...body, strategy_type: body.strategy_type ?? body.type }
  const known = Object.entries(named).filter(
    ([key, value]) => value !== undefined && FIELDS.includes(key as keyof StrategyFields),
  )
  return Object.fromEntries(known)
}

export function addStrategy(
  strategies: UserStrategy[],
  user: User,
  fields: StrategyFields,
  now: number,
): UserStrategy {
  const time = new Date(now).toISOString()
  const id = `strategy_${randomUUID().slice(0, 8)}`
  // The dates follow the spread, so they win over fields of the same name.
  const strategy = { id, user_id: user.id, ...fields, created_at: time, updated_at: time }
  strategies.push(strategy)
  return strategy
}

interface Starter {
  name: string
  description: string
  strategy_type: string
  like: string
  instrument: string
  timeframe: string
  is_active: boolean
  /** Settings that only the trading engine knows. */
  engine: Record<string, unknown>
}

const STARTERS: Starter[] = [
  {
    name: 'London Breakout',
    description: 'Joins the first strong move of the London session.',
    strategy_type: 'BREAKOUT',
    like: 'bollinger_breakout',
    instrument: 'GBP_USD',
    timeframe: 'M15',
    is_active: true,
    engine: { session: { from: '07:00', to: '16:00', timezone: 'Europe/London' } },
  },
  {
    name: 'Patient Trend Rider',
    description: 'Stays with a trend of the euro for as long as the averages agree.',
    strategy_type: 'TREND_FOLLOWING',
    like: 'ema_trend_cross',
    instrument: 'EUR_USD',
    timeframe: 'H4',
    is_active: false,
    engine: { news_filter: { minutes_before: 30, minutes_after: 15 } },
  },
  {
    name: 'Quiet Hours Reversal',
    description: 'Trades back to the middle when the yen has gone too far.',
    strategy_type: 'MEAN_REVERSION',
    like: 'rsi_mean_reversion',
    instrument: 'USD_JPY',
    timeframe: 'H1',
    is_active: false,
    engine: { session: { from: '21:00', to: '06:00', timezone: 'UTC' } },
  },
]

/**
 * The copy is deep because the caller's spread is shallow: without it, a change to nested rules in
 * one user's strategy would reach the registry and every other user. The id must exist in the
 * registry, or reading its parameters throws.
 */
const rulesOf = (id: string): TradingRules =>
  structuredClone(REGISTRY.find(({ strategy_id }) => strategy_id === id)!.parameters)

/** A user's strategies; a new user finds a few to open and learn from. */
export const strategiesOf = userData('strategies', (user) => {
  const strategies: UserStrategy[] = []
  for (const { like, engine, instrument, timeframe, ...starter } of STARTERS) {
    const market = { instrument, timeframe, instruments: [instrument], timeframes: [timeframe] }
    // Later spreads win: the starter's market replaces the one in the borrowed rules, and engine
    // settings come last. The market is also stored beside the parameters, so both places agree.
    const parameters = { ...rulesOf(like), ...market, ...engine }
    addStrategy(
      strategies,
      user,
      { ...starter, ...market, parameters },
      Date.parse(user.created_at),
    )
  }
  return strategies
})

/** One of the user's own strategies or of the platform's ready ones. */
export const findStrategy = (user: User, id: string) =>
  strategiesOf(user).find((own) => own.id === id) ??
  REGISTRY.find(({ strategy_id }) => strategy_id === id)
