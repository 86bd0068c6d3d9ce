import { isRecord } from '@/core/utils/records'
import type { Fields } from './fields'

/** What limits a session. The two percents are texts as the screens write them, or numbers. */
export interface RiskSettings {
  maxRiskPerTrade: string | number
  maxDailyLoss: string | number
  positionSize: string
  stopLossPercentage: number
  takeProfitPercentage: number
  maxOpenPositions: number
  /** The gates of scalping on M15, and whatever else a caller adds. */
  [field: string]: unknown
}

export const defaultRiskSettings: Readonly<RiskSettings> = Object.freeze({
  maxRiskPerTrade: '2%',
  maxDailyLoss: '5%',
  positionSize: 'Standard',
  stopLossPercentage: 2,
  takeProfitPercentage: 4,
  maxOpenPositions: 3,
})

/** Under which names the gateway may send each setting. */
const names: Record<string, readonly string[]> = {
  maxRiskPerTrade: ['maxRiskPerTrade', 'max_risk_per_trade'],
  maxDailyLoss: ['maxDailyLoss', 'max_daily_loss'],
  positionSize: ['positionSize', 'position_size'],
  stopLossPercentage: ['stopLossPercentage', 'stop_loss_percentage'],
  takeProfitPercentage: ['takeProfitPercentage', 'take_profit_percentage'],
  maxOpenPositions: ['maxOpenPositions', 'max_open_positions', 'max_open_trades'],
}

/** The settings that the gateway's record really has; a missing one is not a default. */
export function readRiskSettings(record: Fields): Partial<RiskSettings> {
  return Object.fromEntries(
    Object.entries(names).flatMap(([field, spellings]) => {
      const value = spellings.map((name) => record[name]).find(Boolean)
      return value === undefined ? [] : [[field, value]]
    }),
  )
}

export const SCALPING_GATES = [
  'tradeCooldownMinutesM15',
  'maxTradesPerDayM15',
  'maxPositionsPerSymbolM15',
] as const

/** What a start sends: the gates belong to scalping alone. All styles include it. */
export function riskSettingsFor(
  settings: Readonly<RiskSettings>,
  tradeTypes: readonly string[] | null,
): RiskSettings {
  const sent = { ...settings }
  if (tradeTypes && !tradeTypes.includes('scalping')) {
    for (const gate of SCALPING_GATES) delete sent[gate]
  }
  return sent
}

export interface SavedSettings {
  riskSettings?: Partial<RiskSettings>
  selectedStrategyId?: string
}

export function isSavedSettings(value: unknown): value is SavedSettings {
  if (!isRecord(value)) return false
  const { riskSettings, selectedStrategyId } = value
  return (
    (riskSettings === undefined || isRecord(riskSettings)) &&
    (selectedStrategyId === undefined || typeof selectedStrategyId === 'string')
  )
}
