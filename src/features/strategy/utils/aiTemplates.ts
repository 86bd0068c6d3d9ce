/*
 * Lists the choices for creating a strategy with AI: templates by strategy type, ready presets,
 * symbols and timeframes. A preset refers to a template through its `strategyType`, and its symbol
 * and timeframe also appear in the two lists at the end. These are plain constants, so changing a
 * key or value means changing it everywhere it is repeated.
 */
import type { InstrumentCode } from '@/core/utils/pairs'

/** What the AI can start a strategy from, with the indicators that suit it. */
export const AI_TEMPLATES: Record<string, { label: string; indicators: readonly string[] }> = {
  auto: {
    label: 'Auto (ML-guided)',
    indicators: ['RSI', 'MACD', 'EMA', 'Bollinger Bands', 'ADX', 'Stochastics'],
  },
  trend_following: {
    label: 'Trend Following',
    indicators: ['EMA', 'SMA', 'MACD', 'ADX', 'Parabolic SAR', 'Ichimoku'],
  },
  mean_reversion: {
    label: 'Mean Reversion',
    indicators: ['RSI', 'Stochastics', 'Bollinger Bands', 'CCI', 'Williams R', 'MFI'],
  },
  breakout: {
    label: 'Breakout',
    indicators: ['Bollinger Bands', 'ATR', 'Donchian', 'Keltner Channel', 'ADX', 'Volume'],
  },
}

/**
 * `strategyType` is a plain string, so the compiler won't notice one that has no entry in
 * AI_TEMPLATES.
 */
export interface AiPreset {
  label: string
  strategyType: string
  indicators: readonly string[]
  symbol: InstrumentCode
  timeframe: string
}

/**
 * Shared by the presets that start on this pair and timeframe; the Bollinger Breakout sets its
 * own, GBP_USD on M15.
 */
const onEuro = { symbol: 'EUR_USD', timeframe: 'H1' }

/**
 * The auto preset names no indicators, while the others pick two from their template's list.
 */
export const AI_PRESETS: readonly AiPreset[] = [
  { label: '✨ Auto ML-guided', strategyType: 'auto', indicators: [], ...onEuro },
  {
    label: '📊 Dual EMA Trend',
    strategyType: 'trend_following',
    indicators: ['EMA', 'MACD'],
    ...onEuro,
  },
  {
    label: '📈 RSI Reversion',
    strategyType: 'mean_reversion',
    indicators: ['RSI', 'Bollinger Bands'],
    ...onEuro,
  },
  {
    label: '⚡ Bollinger Breakout',
    strategyType: 'breakout',
    indicators: ['Bollinger Bands', 'ATR'],
    symbol: 'GBP_USD',
    timeframe: 'M15',
  },
  {
    label: '🛡️ ADX Trend Filter',
    strategyType: 'trend_following',
    indicators: ['ADX', 'EMA'],
    ...onEuro,
  },
]

export const AI_SYMBOLS: readonly InstrumentCode[] = ['EUR_USD', 'GBP_USD', 'USD_JPY', 'AUD_USD']

export const AI_TIMEFRAMES = [
  { value: 'M5', label: 'M5 (5 min)' },
  { value: 'M15', label: 'M15 (15 min)' },
  { value: 'M30', label: 'M30 (30 min)' },
  { value: 'H1', label: 'H1 (1 hr)' },
  { value: 'H4', label: 'H4 (4 hr)' },
  { value: 'D1', label: 'D1 (1 day)' },
]
