/** Sent with every start that names scalping among its styles. */
export const SCALP_V2_PRESET = {
  name: 'Scalp v2 (M15 Doji + MACD)',
  timeframe: 'M15',
  strategies: [
    'doji_pattern',
    'dragonfly_doji_pattern',
    'gravestone_doji_pattern',
    'ema_simple_v2',
    'macd_simple',
  ],
  default_sl_pips: 12,
  default_tp_pips: 12,
  strategy_min_confidence: { ema_simple_v2: 0.35, macd_simple: 0.4 },
  experimental_strategies: ['ema_simple_v2', 'macd_simple'],
}
