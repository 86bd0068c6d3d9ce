/*
 * Checks a set of risk limits against a table of rules and returns a message for each rule that is
 * broken. Each rule names the field it belongs to and a test that is true when the limits fail.
 * findRiskErrors() runs them all instead of stopping at the first, so a user sees every problem at
 * once.
 */
import type { AccountRiskLimits } from '@/core/utils/riskLimits'

export type RiskField = keyof AccountRiskLimits

interface Check {
  field: RiskField
  message: string
  /**
   * True means broken, the reverse of a usual validity test.
   */
  fails: (limits: AccountRiskLimits) => boolean
}

/** An emptied number field counts as 0. */
function outside(field: RiskField, lowest: number, highest = Infinity): Check['fails'] {
  // Both bounds are allowed values: with 0.1 and 10, exactly 10 passes and 10.1 fails. An emptied
  // field, being 0, falls below every lowest bound used here. Without a highest bound, Infinity
  // lets any size through.
  return (limits) => Number(limits[field]) < lowest || Number(limits[field]) > highest
}

const checks: readonly Check[] = [
  {
    field: 'max_risk_per_trade',
    message: 'Max risk per trade must be between 0.1% and 10%',
    fails: outside('max_risk_per_trade', 0.1, 10),
  },
  {
    field: 'max_daily_loss',
    message: 'Max daily loss must be between 1% and 20%',
    fails: outside('max_daily_loss', 1, 20),
  },
  {
    field: 'max_open_trades',
    message: 'Max open trades must be between 1 and 10',
    fails: outside('max_open_trades', 1, 10),
  },
  {
    field: 'default_stop_loss_pips',
    message: 'Default stop loss must be between 10 and 500 pips',
    fails: outside('default_stop_loss_pips', 10, 500),
  },
  {
    field: 'default_take_profit_pips',
    message: 'Default take profit must be between 10 and 1000 pips',
    fails: outside('default_take_profit_pips', 10, 1000),
  },
  {
    field: 'max_position_size',
    message: 'Max position size must be at least 100',
    fails: outside('max_position_size', 100),
  },
  {
    field: 'min_position_size',
    message: 'Min position size must be at least 100',
    fails: outside('min_position_size', 100),
  },
  {
    field: 'min_position_size',
    message: 'Min position size cannot be greater than max position size',
    // Converted first, since two texts would compare by character: '90' > '100' is true, 90 > 100
    // is not.
    fails: (limits) => Number(limits.min_position_size) > Number(limits.max_position_size),
  },
  {
    field: 'leverage_limit',
    message: 'Leverage limit must be between 1 and 500',
    fails: outside('leverage_limit', 1, 500),
  },
  {
    field: 'enabled_instruments',
    message: 'At least one trading instrument must be enabled',
    // Fails for a missing list as well as for an empty one.
    fails: ({ enabled_instruments: instruments }) => !instruments?.length,
  },
  {
    field: 'trading_hours_start',
    message: 'Trading hours must be specified',
    // One rule covers both times, so a missing end is also reported under the start field.
    fails: (limits) => !limits.trading_hours_start || !limits.trading_hours_end,
  },
  {
    field: 'trailing_distance',
    message: 'Trailing distance must be between 1 and 200 pips',
    // The distance matters only with the trailing stop on; otherwise even 0 passes.
    fails: (limits) => limits.trailing_stop_loss && outside('trailing_distance', 1, 200)(limits),
  },
]

/** What is wrong with the limits, in the order of the form. */
export function findRiskErrors(limits: AccountRiskLimits): { field: RiskField; message: string }[] {
  // Keeps the order of the table. One field can come back twice: a minimum size of 50 with a
  // maximum of 40 breaks two rules of min_position_size.
  return checks
    .filter(({ fails }) => fails(limits))
    .map(({ field, message }) => ({ field, message }))
}
