/*
 * Describes the inputs for each indicator's parameters, with their limits, defaults and help
 * texts, and fills emptied parameters before they are shown or saved. Both functions normalize the
 * name first, so aliases reach the same configuration. An indicator without a configuration has no
 * inputs, and its parameters pass through unchanged.
 */
import { normalizeIndicatorKey } from './indicatorCatalogue'

export interface IndicatorParameter {
  key: string
  label: string
  min: number
  max: number
  /**
   * Set only for the band width, which moves in tenths; the periods go without it.
   */
  step?: number
  default: number
  recommended: string
  help: string
}

/**
 * Builds the input shared by the indicators with a plain period. Unless a text is passed, the
 * recommendation follows from the default: 14 gives "14 (standard)".
 */
const period = (
  defaultPeriod: number,
  max: number,
  help: string,
  recommended = `${defaultPeriod} (standard)`,
): IndicatorParameter => ({
  key: 'period',
  label: 'Period',
  min: 1,
  max,
  default: defaultPeriod,
  recommended,
  help,
})

const AVERAGES = '20 (short-term) or 50/200 (long-term)'

/**
 * Keys are the normalized catalogue keys, not aliases. The defaults repeat `defaultParams` of the
 * catalogue, so a change to one has to be made in the other too.
 */
const indicatorParamsConfig: Record<string, readonly IndicatorParameter[]> = {
  rsi: [
    period(14, 100, 'Number of periods used for RSI calculation. Lower values = more sensitive.'),
  ],
  macd: [
    {
      key: 'fast',
      label: 'Fast Period',
      min: 1,
      max: 50,
      default: 12,
      recommended: '12 (standard)',
      help: 'Period for fast EMA',
    },
    {
      key: 'slow',
      label: 'Slow Period',
      min: 1,
      max: 100,
      default: 26,
      recommended: '26 (standard)',
      help: 'Period for slow EMA',
    },
    {
      key: 'signal',
      label: 'Signal Period',
      min: 1,
      max: 50,
      default: 9,
      recommended: '9 (standard)',
      help: 'Period for signal line EMA',
    },
  ],
  bbands: [
    period(20, 100, 'Number of periods for moving average'),
    {
      key: 'stddev',
      label: 'Standard Deviation',
      min: 0.1,
      max: 5,
      step: 0.1,
      default: 2,
      recommended: '2.0 (standard)',
      help: 'Width of bands in standard deviations',
    },
  ],
  sma: [period(20, 200, 'Number of periods for moving average calculation', AVERAGES)],
  ema: [period(20, 200, 'Number of periods for exponential moving average', AVERAGES)],
  atr: [period(14, 50, 'Number of periods for ATR calculation')],
  stoch: [
    {
      key: 'k_period',
      label: 'K Period',
      min: 1,
      max: 50,
      default: 14,
      recommended: '14 (standard)',
      help: 'Period for %K line',
    },
    {
      key: 'd_period',
      label: 'D Period',
      min: 1,
      max: 50,
      default: 3,
      recommended: '3 (standard)',
      help: 'Period for %D line (smoothing)',
    },
  ],
  adx: [period(14, 50, 'Number of periods for ADX calculation')],
}

export function getIndicatorParamsConfig(name: string): readonly IndicatorParameter[] {
  const key = normalizeIndicatorKey(name)
  // An inherited property name fails the `hasOwn` check, and the resulting false turns into an
  // empty list, so callers can map over the result without a check.
  return (Object.hasOwn(indicatorParamsConfig, key) && indicatorParamsConfig[key]) || []
}

/** An emptied input stands for the catalogue's default. */
export function filledParameters(
  name: string,
  parameters: Record<string, unknown>,
): Record<string, unknown> {
  // Keyed by parameter, so the order of the inputs doesn't matter.
  const defaults = new Map(
    getIndicatorParamsConfig(name).map((input) => [input.key, input.default]),
  )
  // Only null and the empty string are replaced; a 0 stays. For RSI, `{ period: '' }` becomes `{
  // period: 14 }`. A parameter without a known default keeps its empty value, and one that is
  // absent from the record isn't added.
  return Object.fromEntries(
    Object.entries(parameters).map(([key, value]) => [
      key,
      value === null || value === '' ? (defaults.get(key) ?? value) : value,
    ]),
  )
}
