import { toNumber } from './numbers'
import type { InstrumentCode } from './pairs'

/** The limits that the gateway keeps for an account and holds automated trading to. */
export interface AccountRiskLimits {
  /** In percent of the account, as is the daily loss. */
  max_risk_per_trade: number
  max_daily_loss: number
  max_open_trades: number
  default_stop_loss_pips: number
  default_take_profit_pips: number
  max_position_size: number
  min_position_size: number
  leverage_limit: number
  /** HH:MM */
  trading_hours_start: string
  trading_hours_end: string
  trading_timezone: string
  enabled_instruments: InstrumentCode[]
  auto_close_trades: boolean
  trailing_stop_loss: boolean
  trailing_distance: number
}

export const DEFAULT_RISK_SETTINGS: Readonly<AccountRiskLimits> = Object.freeze({
  max_risk_per_trade: 2.0,
  max_daily_loss: 5.0,
  max_open_trades: 3,
  default_stop_loss_pips: 50,
  default_take_profit_pips: 100,
  max_position_size: 1000,
  min_position_size: 100,
  leverage_limit: 100,
  trading_hours_start: '00:00',
  trading_hours_end: '23:59',
  trading_timezone: 'UTC',
  enabled_instruments: ['EUR_USD', 'GBP_USD', 'USD_JPY'],
  auto_close_trades: true,
  trailing_stop_loss: false,
  trailing_distance: 20,
})

/**
 * The limits in a record of the gateway, which names them in snake or in camel case and writes
 * percents as 2 or "2%". Fields of other names are kept as they are; what is missing stays missing.
 */
export function readRiskLimits(
  record: Readonly<Record<string, unknown>>,
): Partial<AccountRiskLimits> {
  const limits: Record<string, unknown> = { ...record }
  for (const [name, example] of Object.entries(DEFAULT_RISK_SETTINGS)) {
    const camelName = name.replace(/_(.)/g, (_, letter: string) => letter.toUpperCase())
    const value = typeof example === 'number' ? readAmount : keepSameKind(example)
    const known = value(record[name]) ?? value(record[camelName])
    delete limits[camelName]
    delete limits[name]
    if (known !== null) limits[name] = known
  }
  return limits
}

function readAmount(value: unknown): number | null {
  return toNumber(typeof value === 'string' ? value.replace(/%\s*$/, '') : value)
}

function keepSameKind(example: unknown): (value: unknown) => unknown {
  const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value)
  return (value) => (kindOf(value) === kindOf(example) ? value : null)
}
