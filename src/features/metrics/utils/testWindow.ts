import type { StrategyRecord } from '@/core/types/strategies'
import { toNumber } from '@/core/utils/numbers'
import { isRecord } from '@/core/utils/records'

export interface TestWindow {
  /** YYYY-MM-DD, in the user's calendar. */
  startDate: string
  endDate: string
  daysBack: number
  /** Of the strategy's slowest indicator; 0 when it has none. */
  maxPeriod: number
}

/** How many bars a day has, by timeframe; 24 where it isn't said. */
export type BarsPerDay = Readonly<Record<string, number>>

const PERIODS = [
  'period',
  'slow_period',
  'fast_period',
  'signal_period',
  'long_period',
  'short_period',
  'length',
]
const SHORT_TIMEFRAMES: Readonly<Record<string, number>> = { M5: 7, M15: 7, M30: 14, H1: 14 }
const LONG_PERIOD = 100
const LONG_PERIOD_DAYS = 180
const MOST_DAYS = 730

function getMaxIndicatorPeriod(strategy: StrategyRecord | null | undefined): number {
  const indicators = strategy?.parameters?.indicators ?? strategy?.indicators
  if (!Array.isArray(indicators)) return 0
  const periods = indicators.flatMap((indicator: unknown) => {
    const parameters = isRecord(indicator) ? indicator.parameters : null
    return isRecord(parameters) ? PERIODS.map((name) => toNumber(parameters[name]) ?? 0) : []
  })
  return Math.max(0, ...periods)
}

/** Days enough for the slowest indicator to settle and for trades after that. */
export function calculateDefaultDateRange(
  timeframe: string,
  strategy: StrategyRecord | null | undefined,
  barsPerDay: BarsPerDay,
  today = new Date(),
): TestWindow {
  const maxPeriod = getMaxIndicatorPeriod(strategy)
  const bars = barsPerDay[timeframe] ?? 24
  const base = SHORT_TIMEFRAMES[timeframe] ?? 30
  const warmUp = Math.ceil((maxPeriod * 1.25) / bars)
  const trading = Math.max(30, Math.ceil(maxPeriod / bars))
  const least = maxPeriod >= LONG_PERIOD ? LONG_PERIOD_DAYS : 0
  const needed = maxPeriod > 0 ? Math.max(base, warmUp + trading, least) : base
  const daysBack = Math.min(needed, MOST_DAYS)
  const start = new Date(today.getFullYear(), today.getMonth(), today.getDate() - daysBack)
  return { startDate: dateText(start), endDate: dateText(today), daysBack, maxPeriod }
}

function dateText(date: Date): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  return [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-')
}
