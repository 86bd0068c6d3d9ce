/**
 * Defines the risk settings and the rules for which stop method applies, how to change it and how
 * target and stop compare. The stored `stop_method` and `use_atr_stops` can disagree or hold an
 * older name, so readers go through `stopMethodInForce` instead of testing the fields themselves.
 * Changes go through `switchStopMethod`, which sets both fields together and clears the pips and
 * ATR multiples that the new method doesn't use.
 */
export type StopMethod = 'fixed_pips' | 'atr_multiplier' | 'trailing_atr'

/** What an emptied input leaves behind is null. Stops not in force hold 0. */
export interface RiskSettings {
  use_atr_stops: boolean
  stop_method: string
  stop_loss_pips: number | null
  take_profit_pips: number | null
  stop_loss_atr_multiple: number | null
  take_profit_atr_multiple: number | null
  atr_period: number | null
  trailing_trigger_atr_multiple: number | null
  trailing_distance_atr_multiple: number | null
  max_risk_per_trade: number | null
  max_open_trades: number | null
}

/**
 * What remains are the numeric settings. A new setting that isn't a number has to be excluded here
 * as well, since others read these fields as amounts.
 */
export type RiskAmount = Exclude<keyof RiskSettings, 'use_atr_stops' | 'stop_method'>

export const stopMethodOptions: readonly {
  value: StopMethod
  label: string
  description: string
}[] = [
  {
    value: 'fixed_pips',
    label: 'Fixed pips',
    description: 'Stop and target stand a fixed distance from the entry price.',
  },
  {
    value: 'atr_multiplier',
    label: 'ATR multipliers',
    description:
      'Stop and target widen in a lively market and tighten in a calm one, in multiples of the average true range (ATR).',
  },
  {
    value: 'trailing_atr',
    label: 'ATR trailing stop',
    description:
      'The stop follows the price once the trade is in profit. A hard take profit is optional.',
  },
]

/**
 * Whether a value is still the stored strategy's own. What the gateway runs already is no reason to
 * refuse an edit, even if a new strategy couldn't have it.
 */
export function isStoredAmount(
  risk: RiskSettings,
  stored: RiskSettings | undefined,
  field: RiskAmount,
): boolean {
  // The method must match too, because the same number may have been stored under another one.
  // Without a stored strategy the first comparison fails, so `stored[field]` is never read.
  return stored?.stop_method === risk.stop_method && stored[field] === risk[field]
}

/**
 * Each target is twice its stop, so all three show a ratio of 1:2.00.
 */
export const riskPresets = [
  { name: 'Conservative', stopPips: 30, targetPips: 60, riskPercent: 1, openTrades: 2 },
  { name: 'Moderate', stopPips: 50, targetPips: 100, riskPercent: 2, openTrades: 3 },
  { name: 'Aggressive', stopPips: 100, targetPips: 200, riskPercent: 3, openTrades: 5 },
] as const

export type RiskPreset = (typeof riskPresets)[number]

/** Older strategies call it "preventative". */
export const isTrailingMethod = (method: unknown): boolean =>
  method === 'trailing_atr' || method === 'preventative'

/** The trailing method sets `use_atr_stops` as well, so it is looked for first. */
export function stopMethodInForce(
  risk: Pick<RiskSettings, 'stop_method' | 'use_atr_stops'>,
): StopMethod | '' {
  if (isTrailingMethod(risk.stop_method)) return 'trailing_atr'
  // The flag outweighs the name: with `use_atr_stops` set, even `fixed_pips` counts as ATR
  // multipliers.
  if (risk.use_atr_stops || risk.stop_method === 'atr_multiplier') return 'atr_multiplier'
  return risk.stop_method === 'fixed_pips' ? 'fixed_pips' : ''
}

/**
 * Spread after the old settings and before the new amounts, so it clears the former without
 * touching the latter. The ATR period and the two trailing distances aren't in it and survive a
 * switch.
 */
const NO_STOPS = {
  stop_loss_pips: 0,
  take_profit_pips: 0,
  stop_loss_atr_multiple: 0,
  take_profit_atr_multiple: 0,
}

/** Only one method holds values at a time; what is missing for the chosen one gets its default. */
export function switchStopMethod(risk: RiskSettings, method: string): RiskSettings {
  // Reads the settings as they were before clearing, so amounts shared by two methods carry over.
  // From 30 pips, a switch to ATR multipliers gives a stop of 2; switching back gives 50, since
  // the pips were cleared meanwhile.
  const positive = (field: RiskAmount, fallback: number) =>
    Number(risk[field]) > 0 ? risk[field] : fallback

  if (method === 'fixed_pips') {
    return {
      ...risk,
      ...NO_STOPS,
      use_atr_stops: false,
      stop_method: method,
      stop_loss_pips: positive('stop_loss_pips', 50),
      take_profit_pips: positive('take_profit_pips', 100),
    }
  }
  if (method === 'atr_multiplier') {
    return {
      ...risk,
      ...NO_STOPS,
      use_atr_stops: true,
      stop_method: method,
      stop_loss_atr_multiple: positive('stop_loss_atr_multiple', 2),
      take_profit_atr_multiple: positive('take_profit_atr_multiple', 3),
      atr_period: positive('atr_period', 14),
    }
  }
  // Saves the older name as `trailing_atr` from here on. The take profit falls back to 0, not to a
  // distance, because it is optional; one already set for ATR multipliers stays.
  if (isTrailingMethod(method)) {
    return {
      ...risk,
      ...NO_STOPS,
      use_atr_stops: true,
      stop_method: 'trailing_atr',
      stop_loss_atr_multiple: positive('stop_loss_atr_multiple', 1.5),
      take_profit_atr_multiple: positive('take_profit_atr_multiple', 0),
      atr_period: positive('atr_period', 14),
      trailing_trigger_atr_multiple: positive('trailing_trigger_atr_multiple', 1),
      trailing_distance_atr_multiple: positive('trailing_distance_atr_multiple', 0.5),
    }
  }
  // Any other name, the blank one included, clears the choice.
  return { ...risk, ...NO_STOPS, use_atr_stops: false, stop_method: '' }
}

export function withRiskPreset(risk: RiskSettings, preset: RiskPreset): RiskSettings {
  // The switch must be spread first: it puts in its own pips, which the preset then replaces.
  return {
    ...switchStopMethod(risk, 'fixed_pips'),
    stop_loss_pips: preset.stopPips,
    take_profit_pips: preset.targetPips,
    max_risk_per_trade: preset.riskPercent,
    max_open_trades: preset.openTrades,
  }
}

/**
 * A stop of 0 or null gives 0 instead of a division by zero, and an emptied target counts as 0.
 */
const ratio = (target: number | null, stop: number | null) => (stop ? (target ?? 0) / stop : 0)

/** Target over stop of the method in force; 0 without a stop. */
export function riskRewardRatio(risk: RiskSettings): number {
  return stopMethodInForce(risk) === 'fixed_pips'
    ? ratio(risk.take_profit_pips, risk.stop_loss_pips)
    : ratio(risk.take_profit_atr_multiple, risk.stop_loss_atr_multiple)
}

/**
 * Tells whether the settings mix pips with ATR stops, which `switchStopMethod` never leaves
 * behind.
 */
export function hasBothStopMethods(risk: RiskSettings): boolean {
  const inPips = Number(risk.stop_loss_pips) > 0 || Number(risk.take_profit_pips) > 0
  const inAtr = Number(risk.stop_loss_atr_multiple) > 0 || Number(risk.take_profit_atr_multiple) > 0
  // Once pips are set, the ATR flag alone is enough for a conflict, even with all multiples at 0.
  if (inPips) return inAtr || risk.use_atr_stops
  // Without pips, multiples conflict only with a method that is explicitly `fixed_pips` while the
  // flag is off.
  return inAtr && !risk.use_atr_stops && risk.stop_method === 'fixed_pips'
}
