/**
 * Holds the indicators the editor knows and turns the different spellings of an indicator's name
 * into one key. Lookups by name go through `normalizeIndicatorKey` first, so "Bollinger Bands" and
 * `bb` reach the same entry. From that entry come the variables that formulas read and the short
 * name shown to the user. A name outside the catalogue is no error: its outputs and its label are
 * then built from the normalized name itself.
 */
export interface IndicatorInfo {
  key: string
  name: string
  category: string
  description: string
  defaultParams: Record<string, number>
}

/**
 * `variables` is ordered: presets take the first, second and third output by position, so for
 * `bbands` upper, middle and lower must stay in that sequence.
 */
interface KnownIndicator extends IndicatorInfo {
  shortName: string
  /** What formulas read of it, each with the indicator's position behind it: `rsi_value_0`. */
  variables: readonly string[]
}

/** In the order of the picker. */
export const indicatorMetadata: readonly KnownIndicator[] = [
  {
    key: 'sma',
    name: 'Simple Moving Average (SMA)',
    shortName: 'SMA',
    category: 'trend',
    description: 'Average price over a period. Smooths price action to identify trends.',
    defaultParams: { period: 20 },
    variables: ['sma_value'],
  },
  {
    key: 'ema',
    name: 'Exponential Moving Average (EMA)',
    shortName: 'EMA',
    category: 'trend',
    description: 'Weighted moving average that reacts faster to price changes than SMA.',
    defaultParams: { period: 20 },
    variables: ['ema_value'],
  },
  {
    key: 'adx',
    name: 'Average Directional Index (ADX)',
    shortName: 'ADX',
    category: 'trend',
    description: 'Measures trend strength (not direction). Values above 25 indicate strong trend.',
    defaultParams: { period: 14 },
    variables: ['adx_value'],
  },
  {
    key: 'rsi',
    name: 'Relative Strength Index (RSI)',
    shortName: 'RSI',
    category: 'momentum',
    description:
      'Measures overbought (>70) and oversold (<30) conditions. Used for mean reversion strategies.',
    defaultParams: { period: 14 },
    variables: ['rsi_value'],
  },
  {
    key: 'macd',
    name: 'MACD (Moving Average Convergence Divergence)',
    shortName: 'MACD',
    category: 'momentum',
    description:
      'Shows relationship between two moving averages. Bullish when MACD line crosses above signal line.',
    defaultParams: { fast: 12, slow: 26, signal: 9 },
    variables: ['macd_line', 'macd_signal', 'macd_histogram'],
  },
  {
    key: 'stoch',
    name: 'Stochastic Oscillator',
    shortName: 'Stochastic',
    category: 'momentum',
    description:
      'Compares closing price to price range. Used to identify overbought/oversold conditions.',
    defaultParams: { k_period: 14, d_period: 3 },
    variables: ['stoch_k', 'stoch_d'],
  },
  {
    key: 'bbands',
    name: 'Bollinger Bands',
    shortName: 'Bollinger Bands',
    category: 'volatility',
    description:
      'Price volatility bands. Prices touching lower band may indicate oversold, upper band overbought.',
    defaultParams: { period: 20, stddev: 2 },
    variables: ['bb_upper', 'bb_middle', 'bb_lower'],
  },
  {
    key: 'atr',
    name: 'ATR (Average True Range)',
    shortName: 'ATR',
    category: 'volatility',
    description: 'Measures market volatility. Higher values indicate more volatility.',
    defaultParams: { period: 14 },
    variables: ['atr_value'],
  },
]

/**
 * `all` is no category of any entry above, so a filter has to treat it apart instead of comparing
 * it with `category`.
 */
export const indicatorCategories = [
  { value: 'all', label: 'All', icon: 'apps' },
  { value: 'trend', label: 'Trend', icon: 'trending_up' },
  { value: 'momentum', label: 'Momentum', icon: 'show_chart' },
  { value: 'volatility', label: 'Volatility', icon: 'signal_cellular_alt' },
  { value: 'volume', label: 'Volume', icon: 'bar_chart' },
] as const

/**
 * `name` holds a catalogue key, while `label` may be shorter than the catalogue's own short name,
 * as "BB" is for `bbands`.
 */
export const quickAddIndicators = [
  { name: 'rsi', label: 'RSI', icon: 'show_chart' },
  { name: 'macd', label: 'MACD', icon: 'trending_up' },
  { name: 'sma', label: 'SMA', icon: 'timeline' },
  { name: 'ema', label: 'EMA', icon: 'trending_up' },
  { name: 'bbands', label: 'BB', icon: 'candlestick_chart' },
] as const

/**
 * Keys must be written as the normalization below leaves them, in lower case with underscores, or
 * they are never matched. Values must be catalogue keys, because the result isn't looked up a
 * second time.
 */
const ALIASES: Record<string, string> = {
  relative_strength_index: 'rsi',
  rsi_indicator: 'rsi',
  exponential_moving_average: 'ema',
  simple_moving_average: 'sma',
  moving_average_convergence_divergence: 'macd',
  bb: 'bbands',
  bollinger: 'bbands',
  bollinger_band: 'bbands',
  bollinger_bands: 'bbands',
  stochastic: 'stoch',
  stochastics: 'stoch',
  average_directional_index: 'adx',
  average_true_range: 'atr',
}

/** The catalogue's key for an indicator, however the assistant or an older record names it. */
export function normalizeIndicatorKey(name: string): string {
  // Trimming comes before the replacement, or outer spaces would turn into underscores. "
  // Bollinger  Bands " becomes `bollinger_bands`, and the alias then makes it `bbands`.
  const key = name.toLowerCase().trim().replace(/\s+/g, '_')
  // `hasOwn` keeps a name like `constructor` from finding what every object inherits. A name
  // without an alias is returned in its normalized form, known or not.
  return Object.hasOwn(ALIASES, key) ? (ALIASES[key] as string) : key
}

/**
 * Gives undefined for an unknown indicator; both callers have a fallback for that.
 */
const findIndicator = (name: string) => {
  const key = normalizeIndicatorKey(name)
  return indicatorMetadata.find((indicator) => indicator.key === key)
}

export function indicatorOutputs(name: string): readonly string[] {
  // An unknown `supertrend` is taken to have the single output `supertrend_value`. A blank name
  // normalizes to an empty string, which `||` replaces, giving `indicator_value`.
  return findIndicator(name)?.variables ?? [`${normalizeIndicatorKey(name) || 'indicator'}_value`]
}

/** "RSI", "Bollinger Bands", "Super Trend". */
export function formatIndicatorName(name: string): string {
  // Doubled or outer underscores leave empty pieces; dropping them ensures that each word has a
  // first letter to capitalize.
  const words = normalizeIndicatorKey(name).split('_').filter(Boolean)
  // Up to four letters count as an abbreviation: `vwap` becomes "VWAP", while `super_trend`
  // becomes "Super Trend".
  const spelled = words.map((word) =>
    word.length > 4 ? `${word[0]?.toUpperCase()}${word.slice(1)}` : word.toUpperCase(),
  )
  return findIndicator(name)?.shortName ?? (spelled.join(' ') || 'Indicator')
}

/**
 * The MACD defaults read "fast=12, slow=26, signal=9". Only a missing record gives "None"; an
 * empty one gives an empty string.
 */
export function formatDefaultParams(params: Record<string, unknown> | undefined): string {
  if (!params) return 'None'
  return Object.entries(params)
    .map(([key, value]) => `${key}=${String(value)}`)
    .join(', ')
}
