/**
 * Lists the ready strategies as plain data: each entry joins texts and markets with a set of
 * trading rules. Signal sources are built from active entries whose indicator has a rule function,
 * and the optimizer clones the parameters of the best fitting entry when it creates a strategy.
 * The formulas here are text; the signal feed decides by functions and takes only the two exit
 * multiples from the parameters. A period or level changed here must therefore change in rules.ts
 * too if the feed is to agree with it.
 */
interface Rule {
  action: 'BUY' | 'SELL'
  /** A formula over candles and indicators, numbered by their place in the list. */
  logic: string
}

export interface TradingRules {
  /**
   * Order matters, as formulas refer to positions: in EMA Trend Cross `ema_value_0` is the 12-bar
   * average and `ema_value_1` the 26-bar one. Swapping them would turn its buys into sells.
   */
  indicators: { name: string; parameters: Record<string, number> }[]
  entry_conditions: Rule[]
  /**
   * The action is the order that closes the position: SELL ends a long one and BUY a short one.
   * The list may be empty, as in Stochastic Range.
   */
  exit_conditions: Rule[]
  /**
   * In the entries below `stop_target` goes with an empty list of exit conditions, and `hybrid`
   * with conditions beside the stops.
   */
  exit_strategy: 'hybrid' | 'stop_target'
  /**
   * Loosely typed, so sources.ts converts the multiples with `Number`; a missing one would become
   * NaN and spoil the exit prices without an error.
   */
  risk_management: Record<string, unknown>
}

/** A strategy that the platform brings along and runs for everybody. */
export interface RegistryStrategy {
  /**
   * Goes into signal ids and into the seed of their confidence, so renaming a strategy changes its
   * signals.
   */
  strategy_id: string
  name: string
  description: string
  /**
   * Compared literally with the category a user asks for when a template is chosen.
   */
  category: 'trend' | 'mean_reversion' | 'momentum' | 'breakout'
  /**
   * The key that links an entry to its rule function in sources.ts and to a user's preferred
   * indicators. The spelling must match exactly: `bbands`, not the display name.
   */
  indicator: string
  status: 'active' | 'inactive'
  /**
   * Combined with each of the timeframes, so one more instrument adds as many signal sources as
   * there are timeframes.
   */
  instruments: string[]
  timeframes: string[]
  parameters: TradingRules
  version: string
}

/**
 * Exits as multiples of the average range. With `atrStops(2, 4)`, a BUY at 1.1000 and a range of
 * 0.0010 has its stop at 1.0980 and its target at 1.1040, so it stands to win twice what it risks.
 * Each call returns a new object, so entries share no settings.
 */
const atrStops = (stop: number, target: number) => ({
  use_atr_stops: true,
  stop_method: 'atr_multiplier',
  stop_loss_atr_multiple: stop,
  take_profit_atr_multiple: target,
  atr_period: 14,
  max_risk_per_trade: 1,
  max_open_trades: 3,
})

/**
 * RSI Mean Reversion uses this very array while others spread it into their own, so changing it in
 * place would reach that entry too.
 */
const MAJORS = ['EUR_USD', 'GBP_USD', 'USD_JPY', 'AUD_USD']

/**
 * The first entry is also the optimizer's fallback when no preference fits, so a new strategy put
 * in front of it changes that default. `readonly` guards only the list; the entries themselves can
 * be altered, which is why the optimizer clones the parameters before it varies them.
 */
export const REGISTRY: readonly RegistryStrategy[] = [
  {
    strategy_id: 'ema_trend_cross',
    name: 'EMA Trend Cross',
    description: 'Follows the trend once the fast average crosses the slow one.',
    category: 'trend',
    indicator: 'ema',
    status: 'active',
    instruments: [...MAJORS, 'USD_CAD'],
    timeframes: ['H1', 'H4'],
    parameters: {
      indicators: [
        { name: 'ema', parameters: { period: 12 } },
        { name: 'ema', parameters: { period: 26 } },
      ],
      entry_conditions: [
        { action: 'BUY', logic: 'crosses_above(ema_value_0, ema_value_1)' },
        { action: 'SELL', logic: 'crosses_below(ema_value_0, ema_value_1)' },
      ],
      exit_conditions: [
        { action: 'SELL', logic: 'ema_value_0 < ema_value_1' },
        { action: 'BUY', logic: 'ema_value_0 > ema_value_1' },
      ],
      exit_strategy: 'hybrid',
      risk_management: atrStops(2, 4),
    },
    version: '2.1.0',
  },
  {
    strategy_id: 'rsi_mean_reversion',
    name: 'RSI Mean Reversion',
    description: 'Buys when the market is oversold, sells when it is overbought.',
    category: 'mean_reversion',
    indicator: 'rsi',
    status: 'active',
    instruments: MAJORS,
    timeframes: ['M15', 'H1'],
    parameters: {
      indicators: [{ name: 'rsi', parameters: { period: 14 } }],
      entry_conditions: [
        { action: 'BUY', logic: 'crosses_above(rsi_value_0, 30)' },
        { action: 'SELL', logic: 'crosses_below(rsi_value_0, 70)' },
      ],
      exit_conditions: [
        { action: 'SELL', logic: 'rsi_value_0 > 55' },
        { action: 'BUY', logic: 'rsi_value_0 < 45' },
      ],
      exit_strategy: 'hybrid',
      risk_management: atrStops(1.5, 2),
    },
    version: '1.4.0',
  },
  {
    strategy_id: 'macd_momentum',
    name: 'MACD Momentum',
    description: 'Trades with the momentum when MACD crosses its signal line.',
    category: 'momentum',
    indicator: 'macd',
    status: 'active',
    instruments: [...MAJORS, 'EUR_JPY'],
    timeframes: ['M30', 'H1', 'H4'],
    parameters: {
      indicators: [{ name: 'macd', parameters: { fast: 12, slow: 26, signal: 9 } }],
      entry_conditions: [
        { action: 'BUY', logic: 'crosses_above(macd_line_0, macd_signal_0)' },
        { action: 'SELL', logic: 'crosses_below(macd_line_0, macd_signal_0)' },
      ],
      exit_conditions: [
        { action: 'SELL', logic: 'macd_histogram_0 < 0' },
        { action: 'BUY', logic: 'macd_histogram_0 > 0' },
      ],
      exit_strategy: 'hybrid',
      risk_management: atrStops(2, 3),
    },
    version: '1.2.0',
  },
  {
    strategy_id: 'bollinger_breakout',
    name: 'Bollinger Breakout',
    description: 'Enters when the price leaves its bands and exits when it comes back inside.',
    category: 'breakout',
    indicator: 'bbands',
    status: 'active',
    instruments: ['GBP_USD', 'USD_JPY', 'EUR_JPY', 'GBP_JPY'],
    timeframes: ['M15', 'M30', 'H1'],
    parameters: {
      indicators: [{ name: 'bbands', parameters: { period: 20, stddev: 2 } }],
      entry_conditions: [
        { action: 'BUY', logic: 'crosses_above(close, bb_upper_0)' },
        { action: 'SELL', logic: 'crosses_below(close, bb_lower_0)' },
      ],
      exit_conditions: [
        { action: 'SELL', logic: 'close <= bb_middle_0' },
        { action: 'BUY', logic: 'close >= bb_middle_0' },
      ],
      exit_strategy: 'hybrid',
      risk_management: atrStops(1.5, 3),
    },
    version: '1.0.3',
  },
  {
    strategy_id: 'stochastic_range',
    name: 'Stochastic Range',
    description: 'Trades the turns of a calm market between its highs and lows.',
    category: 'mean_reversion',
    indicator: 'stoch',
    status: 'active',
    instruments: ['EUR_USD', 'EUR_GBP', 'AUD_USD', 'NZD_USD'],
    timeframes: ['M5', 'M15'],
    parameters: {
      indicators: [{ name: 'stoch', parameters: { k_period: 14, d_period: 3 } }],
      entry_conditions: [
        { action: 'BUY', logic: 'crosses_above(stoch_k_0, stoch_d_0) AND stoch_k_0 < 25' },
        { action: 'SELL', logic: 'crosses_below(stoch_k_0, stoch_d_0) AND stoch_k_0 > 75' },
      ],
      exit_conditions: [],
      exit_strategy: 'stop_target',
      risk_management: atrStops(1, 1.5),
    },
    version: '1.1.0',
  },
  {
    strategy_id: 'sma_golden_cross',
    name: 'Golden Cross',
    description: 'Holds long positions through the big trends of the daily chart.',
    category: 'trend',
    indicator: 'sma',
    status: 'inactive',
    instruments: ['EUR_USD', 'USD_JPY'],
    timeframes: ['D1'],
    parameters: {
      indicators: [
        { name: 'sma', parameters: { period: 50 } },
        { name: 'sma', parameters: { period: 200 } },
      ],
      entry_conditions: [{ action: 'BUY', logic: 'crosses_above(sma_value_0, sma_value_1)' }],
      exit_conditions: [{ action: 'SELL', logic: 'crosses_below(sma_value_0, sma_value_1)' }],
      exit_strategy: 'hybrid',
      risk_management: atrStops(3, 6),
    },
    version: '0.9.0',
  },
]
