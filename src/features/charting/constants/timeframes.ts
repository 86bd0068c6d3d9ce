import type { TimeframeCode } from '@/core/utils/timeframes'

export interface TimeframeChoice {
  label: string
  value: TimeframeCode | 'D'
}

/** What the chart's picker offers. It writes a day as `D`; `normalizeTimeframe` knows it. */
export const TIMEFRAMES: readonly TimeframeChoice[] = [
  { label: '1m', value: 'M1' },
  { label: '5m', value: 'M5' },
  { label: '15m', value: 'M15' },
  { label: '30m', value: 'M30' },
  { label: '1h', value: 'H1' },
  { label: '4h', value: 'H4' },
  { label: '1d', value: 'D' },
]

export const DEFAULT_TIMEFRAME: TimeframeChoice['value'] = 'M5'
