/*
 * Turns risk settings into the numbers of a form and back, and judges whether the form sets usable
 * limits. Reading accepts several spellings of the M15 gates, while writing uses one. Since
 * emptied gates are left out on the way back, the result has to be laid over the settings in force
 * and is no full record by itself.
 */
import { toNumber } from '@/core/utils/numbers'
import type { RiskSettings } from './riskSettings'

/** The risk settings as a user edits them. */
export interface RiskForm {
  /** In percent, as is the daily loss. An emptied field holds an empty text. */
  maxRiskPerTrade: number | ''
  maxDailyLoss: number | ''
  positionSize: string
  maxOpenPositions: number | ''
  m15TradeCooldownMinutes: number | ''
  m15MaxTradesPerDay: number | ''
  m15MaxPositionsPerSymbol: number | ''
}

export const POSITION_SIZES = ['Small', 'Standard', 'Large'] as const

/**
 * The text "2%" gives 2; a plain number goes through as it is.
 */
const percentOf = (value: unknown) =>
  toNumber(typeof value === 'string' ? value.replace('%', '') : value)

export function toRiskForm(settings: Readonly<RiskSettings>): RiskForm {
  // Takes the first spelling that holds a value. A zero counts as one, so it hides the spellings
  // after it.
  const amount = (...names: string[]) =>
    toNumber(
      names.map((name) => settings[name]).find((value) => value !== undefined && value !== null),
    )
  // With || a zero gives way to the default as well; with ?? the daily number of trades keeps its
  // 0. Positions per symbol never fall below 1.
  return {
    maxRiskPerTrade: percentOf(settings.maxRiskPerTrade) || 2,
    maxDailyLoss: percentOf(settings.maxDailyLoss) || 5,
    positionSize: POSITION_SIZES.find((size) => size === settings.positionSize) ?? 'Standard',
    maxOpenPositions: toNumber(settings.maxOpenPositions) || 3,
    m15TradeCooldownMinutes:
      amount('tradeCooldownMinutesM15', 'trade_cooldown_minutes_m15', 'm15TradeCooldownMinutes') ||
      60,
    m15MaxTradesPerDay:
      amount('maxTradesPerDayM15', 'max_trades_per_day_m15', 'm15MaxTradesPerDay') ?? 0,
    m15MaxPositionsPerSymbol: Math.max(
      amount(
        'maxPositionsPerSymbolM15',
        'max_positions_per_symbol_m15',
        'm15MaxPositionsPerSymbol',
      ) ?? 1,
      1,
    ),
  }
}

/** Without the gates that were emptied: those in force stay, since 0 would lift them. */
export function fromRiskForm(form: Readonly<RiskForm>): Partial<RiskSettings> {
  // Spreading an empty object adds no key, so a merge leaves the held gate alone.
  const gate = (name: string, value: number | '') => (value === '' ? {} : { [name]: value })
  return {
    maxRiskPerTrade: `${form.maxRiskPerTrade}%`,
    maxDailyLoss: `${form.maxDailyLoss}%`,
    positionSize: form.positionSize,
    maxOpenPositions: Number(form.maxOpenPositions),
    ...gate('tradeCooldownMinutesM15', form.m15TradeCooldownMinutes),
    ...gate('maxTradesPerDayM15', form.m15MaxTradesPerDay),
    maxPositionsPerSymbolM15: Math.max(Number(form.m15MaxPositionsPerSymbol), 1),
  }
}

export const HIGHEST_LIMITS = { maxRiskPerTrade: 10, maxDailyLoss: 20, maxOpenPositions: 10 }

/** Without a limit nobody's money is traded, nor with one that a slip has made ten times as high. */
export function isRiskConfigured(form: Readonly<RiskForm>): boolean {
  // An emptied field counts as 0 and fails. The highest value itself passes: 10 percent per trade
  // is accepted, 20 is not.
  const isWithin = (limit: number | '', highest: number) =>
    Number(limit) > 0 && Number(limit) <= highest
  return (
    isWithin(form.maxRiskPerTrade, HIGHEST_LIMITS.maxRiskPerTrade) &&
    isWithin(form.maxDailyLoss, HIGHEST_LIMITS.maxDailyLoss) &&
    isWithin(form.maxOpenPositions, HIGHEST_LIMITS.maxOpenPositions) &&
    Number.isInteger(form.maxOpenPositions)
  )
}

export type RiskLevel = 'Low' | 'Medium' | 'High'

/**
 * Each bound belongs to the lower level: 1 is Low, 2.5 is Medium, 2.6 is High.
 */
export function getRiskLevel(riskPerTrade: number): RiskLevel {
  if (riskPerTrade <= 1) return 'Low'
  return riskPerTrade <= 2.5 ? 'Medium' : 'High'
}
