import { DEFAULT_INSTRUMENT, type InstrumentCode } from '@/core/utils/pairs'

/** An emptied box holds no number; such a setting isn't sent. */
type Amount = number | null

/** What the user sets up for a run. Distances are multiples of the ATR or percents. */
export interface BacktestConfig {
  instrument: InstrumentCode
  timeframe: string
  /** YYYY-MM-DD, as is the end. */
  startDate: string
  endDate: string
  initialCapital: Amount
  riskModel: 'fixed' | 'percent_of_equity' | 'risk_per_trade'
  positionSize: Amount
  riskPerTradePct: Amount
  stopType: 'atr' | 'percent'
  stopValue: Amount
  targetType: 'atr' | 'percent'
  /** 0 with a trailing stop: no target. */
  targetValue: Amount
  atrPeriod: Amount
  useAtrStops: boolean
  useTrailingStop: boolean
  trailingTriggerAtr: Amount
  trailingDistanceAtr: Amount
  minStopPips: Amount
  minTargetPips: Amount
  useSpreadFloor: boolean
  spreadOverride: Amount
  exitStrategy: string
  /** Fractions: 0.001 is 0.1 %. */
  commission: Amount
  margin: Amount
}

export type BacktestField = keyof BacktestConfig

export const createBacktestConfig = (): BacktestConfig => ({
  instrument: DEFAULT_INSTRUMENT,
  timeframe: 'H1',
  startDate: '',
  endDate: '',
  initialCapital: 10_000,
  riskModel: 'fixed',
  positionSize: 1,
  riskPerTradePct: 1,
  stopType: 'atr',
  stopValue: 2,
  targetType: 'atr',
  targetValue: 3,
  atrPeriod: 14,
  useAtrStops: true,
  useTrailingStop: false,
  trailingTriggerAtr: 1,
  trailingDistanceAtr: 0.5,
  minStopPips: 0,
  minTargetPips: 0,
  useSpreadFloor: false,
  spreadOverride: 0,
  exitStrategy: 'hybrid',
  commission: 0.001,
  margin: 0.1,
})

/** Engines take a value of their own in place of such a number, unseen. */
export const isNegative = (value: unknown) => typeof value === 'number' && value < 0

/** The usual length of a test follows from it. */
export const BARS_PER_DAY = { M5: 288, M15: 96, M30: 48, H1: 24, H4: 6, D1: 1, W: 0.2, W1: 0.2 }
