/** What a strategy id tells about the model behind it. */
export interface AiFamily {
  kind: 'reversion' | 'momentum' | 'other'
  family: string
  shortFamily: string
  /** Such as "H1"; empty when the id names none. */
  timeframe: string
  /** Such as "EUR/USD"; empty when the id names none. */
  pair: string
  displayName: string
}

/** A number is read as its decimal text, a missing value as none. */
type Loose = string | number | null | undefined

const familyWords = { reversion: 'Reversion', momentum: 'Momentum', other: 'AI' } as const
const TIMEFRAME = /(?<![a-z\d])(?:m1|m5|m15|m30|h1|h4|h8|d1)(?![a-z\d])/
/** One of the two has to be a great currency: "ema_rsi" is no pair. */
const PAIR =
  /(?<![a-z\d])(?=(?:[a-z]{3}_)?(?:aud|cad|chf|eur|gbp|jpy|nzd|usd)(?![a-z\d]))([a-z]{3})_([a-z]{3})(?![a-z\d])/

export function isAiRuntimeStrategyId(strategyId: Loose): boolean {
  return String(strategyId ?? '')
    .toLowerCase()
    .startsWith('ml_')
}

export function parseAiFamily(strategyId: Loose): AiFamily {
  const id = String(strategyId ?? '')
    .trim()
    .toLowerCase()
  const kind = kindOf(id)
  const family = familyWords[kind]
  const timeframe = TIMEFRAME.exec(id)?.[0].toUpperCase() ?? ''
  const pair = PAIR.exec(id)?.slice(1).join('/').toUpperCase() ?? ''
  const name = pair ? `${pair} ${family}` : family
  return {
    kind,
    family,
    shortFamily: family,
    timeframe,
    pair,
    displayName: timeframe ? `${name} · ${timeframe}` : name,
  }
}

function kindOf(id: string): AiFamily['kind'] {
  if (/ml_driver_|reversion|^driver_/.test(id)) return 'reversion'
  return id.includes('momentum') ? 'momentum' : 'other'
}

/** An unknown filter lets everything through. */
export function matchesAiFamilyFilter(strategyId: Loose, filter: Loose): boolean {
  if (filter === 'reversion' || filter === 'driver') {
    return parseAiFamily(strategyId).kind === 'reversion'
  }
  return filter !== 'momentum' || parseAiFamily(strategyId).kind === 'momentum'
}

export function isTradableSignalDirection(value: Loose): boolean {
  if (typeof value === 'number') return value === 1 || value === -1
  return ['BUY', 'SELL'].includes((value ?? '').trim().toUpperCase())
}
