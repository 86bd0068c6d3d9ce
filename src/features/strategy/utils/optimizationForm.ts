/*
 * Prepares the form for an optimisation run: the markets to choose from, the starting values and
 * the check before the start. runOf takes the first market that marketChoices offers and adds a
 * date window, a balance and a risk, with fixed values where the strategy gives none. Number
 * fields may hold text while they are edited, so formProblem converts them before it judges them.
 */
import type { StrategyRecord } from '@/core/types/strategies'
import { toNumber } from '@/core/utils/numbers'
import { toInstrumentCode, type InstrumentCode } from '@/core/utils/pairs'
import { calculateDefaultDateRange } from '@/features/metrics/utils/testWindow'
import { DEFAULT_MAX_ITERATIONS } from '@/features/optimizer/utils/optimizerDirective'
import { marketOf, riskOf } from './strategyRecord'

/** What a run is made with; emptied number fields hold a text. */
export interface OptimizationForm {
  instrument: InstrumentCode
  timeframe: string
  startDate: string
  endDate: string
  balance: number | string
  risk: number | string
  maxIterations: number | string
  indicatorPolicy: string
}

const DEFAULT_INSTRUMENTS = [
  'EUR_USD',
  'GBP_USD',
  'USD_JPY',
  'AUD_USD',
  'USD_CAD',
  'USD_CHF',
  'NZD_USD',
]
const DEFAULT_TIMEFRAMES = ['M5', 'M15', 'M30', 'H1', 'H4', 'D1']
/**
 * The day is counted as 24 hours: 1440 minutes in bars of 5 give 288.
 */
const BARS_PER_DAY = { M5: 288, M15: 96, M30: 48, H1: 24, H4: 6, D1: 1 }

/**
 * A function, so that each form gets an object of its own to change.
 */
export const emptyForm = (): OptimizationForm => ({
  instrument: '',
  timeframe: '',
  startDate: '',
  endDate: '',
  balance: 10_000,
  risk: 1,
  maxIterations: DEFAULT_MAX_ITERATIONS,
  indicatorPolicy: 'allow_iss_additions',
})

/** Where a strategy can run; one that names no market can run anywhere. */
export function marketChoices(strategy: StrategyRecord) {
  const { instrument, instruments, timeframe, timeframes } = marketOf(strategy)
  // A filled list wins over the single value. An empty list with no single value gives null, which
  // lets the defaults below step in.
  const own = <T>(list: T[] | undefined, single: T | undefined) =>
    list?.length ? list : single ? [single] : null
  return {
    instruments: own(instruments, instrument)?.map(toInstrumentCode) ?? DEFAULT_INSTRUMENTS,
    timeframes: own(timeframes, timeframe) ?? DEFAULT_TIMEFRAMES,
  }
}

/** The run that a strategy's own settings ask for. */
export function runOf(strategy: StrategyRecord) {
  const { instruments, timeframes } = marketChoices(strategy)
  const { parameters = {} } = strategy
  // The first entry exists because marketChoices replaces empty lists with its defaults.
  const timeframe = timeframes[0]!
  // || passes over 0 as well as missing values. With a balance of 0 in the parameters and 5000 on
  // the strategy, the run gets 5000.
  return {
    instrument: instruments[0]!,
    timeframe,
    ...windowFor(timeframe, strategy),
    balance: toNumber(parameters.initial_balance) || toNumber(strategy.initial_balance) || 10_000,
    risk: toNumber(riskOf(strategy).max_risk_per_trade) || toNumber(parameters.risk_per_trade) || 1,
  }
}

export function windowFor(timeframe: string, strategy: StrategyRecord) {
  const { startDate, endDate } = calculateDefaultDateRange(timeframe, strategy, BARS_PER_DAY)
  return { startDate, endDate }
}

/** Why the run can't start as it is; null when it can. */
export function formProblem(form: OptimizationForm): string | null {
  if (!form.startDate || !form.endDate) return 'Say from when to when the past is tested.'
  // The dates are compared as texts, which follows the calendar as long as they are written year
  // first with padded months and days. Equal dates are refused too.
  if (form.startDate >= form.endDate) return 'The end date has to be after the start date.'
  // What can't be read as a number counts as 0 and fails, so an emptied field is reported like a
  // 0.
  const isPositive = (value: unknown) => (toNumber(value) ?? 0) > 0
  if (!isPositive(form.balance) || !isPositive(form.risk) || !isPositive(form.maxIterations)) {
    return 'Balance, risk and iterations have to be above 0.'
  }
  return null
}
