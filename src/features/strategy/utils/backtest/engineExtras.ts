/*
 * Chooses the hidden engine parameters for a run from its timeframe, pair and strategy id. A
 * preset is looked up by timeframe and pair, then adapted: AI strategies keep all of it and gain
 * use_confirmations, others lose the entries in AI_ONLY.
 */
import type { InstrumentCode } from '@/core/utils/pairs'

/** Parameters of the engine that no form shows. */
export type EngineExtras = Readonly<Record<string, number | boolean>>

/**
 * Bounds ADX by a minimum and a maximum, where the other two sets give a single adx_threshold.
 */
const DYNAMIC: EngineExtras = {
  atr_min_threshold: 0.00015,
  adx_min: 15,
  adx_max: 30,
  min_bars_between_signals: 3,
  cooldown_bars_after_loss: 3,
  rsi_trend_gate: true,
  di_alignment: true,
  momentum_candle_body_ratio: 0.6,
}
const CURRENT: EngineExtras = {
  atr_min_threshold: 0.0002,
  adx_threshold: 25,
  min_bars_between_signals: 5,
  cooldown_bars_after_loss: 5,
  rsi_trend_gate: true,
  di_alignment: true,
  momentum_candle_body_ratio: 0.6,
}
const STRICT: EngineExtras = {
  atr_min_threshold: 0.0003,
  adx_threshold: 30,
  min_bars_between_signals: 8,
  cooldown_bars_after_loss: 8,
  rsi_trend_gate: true,
  di_alignment: true,
  momentum_candle_body_ratio: 0.7,
}

/** By timeframe and then by pair; `other` stands for all other pairs. */
const PRESETS: Record<string, Record<string, EngineExtras>> = {
  H1: { other: DYNAMIC },
  M15: { EUR_USD: CURRENT, GBP_AUD: {}, other: STRICT },
  H4: { USD_JPY: {}, AUD_JPY: {}, other: DYNAMIC },
}

const AI_ONLY = ['rsi_trend_gate', 'di_alignment', 'momentum_candle_body_ratio']

/** By how an AI strategy's id begins: the timeframes on which it waits for confirmations. */
const CONFIRMED_ON: readonly (readonly [beginning: string, timeframes: readonly string[]])[] = [
  ['ema', ['H1', 'H4']],
  ['ma_crossover_12_26', ['M15']],
  ['macd', ['H1']],
]

export function engineExtrasFor(
  timeframe: string,
  instrument: InstrumentCode,
  strategyId: string,
): EngineExtras {
  const presets = PRESETS[timeframe] ?? {}
  // An empty preset is still a match, so GBP_AUD on M15 gets no extras instead of the STRICT ones.
  const preset = presets[instrument] ?? presets.other ?? {}
  const id = strategyId.toLowerCase()
  if (id.endsWith('_ai')) {
    // An id with no listed beginning gets an empty list and thus false. For example, ema_ai is
    // true on H4 and false on M15.
    const [, timeframes = []] = CONFIRMED_ON.find(([beginning]) => id.startsWith(beginning)) ?? []
    return { ...preset, use_confirmations: timeframes.includes(timeframe) }
  }
  return Object.fromEntries(Object.entries(preset).filter(([name]) => !AI_ONLY.includes(name)))
}
