/*
 * Builds the configuration of a MACD indicator from default drawing settings and whatever the
 * caller overrides.
 */
import type { IndicatorConfig } from '@/core/types/chartLayout'

/** How MACD is drawn. The periods are kept with it, but the configuration's `params` count. */
export interface MacdOptions {
  lineColor: string
  signalColor: string
  histogramColor: string
  barWidth: number
  fastPeriod: number
  slowPeriod: number
  signalPeriod: number
  color: string
  width: number
  visible: boolean
}

export const DEFAULT_MACD_SETTINGS: Readonly<MacdOptions> = {
  lineColor: '#2962FF',
  signalColor: '#FF6D00',
  histogramColor: '#26A69A',
  barWidth: 0.8,
  fastPeriod: 12,
  slowPeriod: 26,
  signalPeriod: 9,
  color: '#2962FF',
  width: 1,
  visible: true,
}

/**
 * Later spreads win: `{ fastPeriod: 8 }` gives 8 and leaves 26 and 9 for the others. A key passed
 * as undefined also replaces its default. Each call makes a new settings object.
 */
export function createMacdConfig(id: string, settings: Partial<MacdOptions> = {}): IndicatorConfig {
  return {
    id,
    name: 'MACD',
    type: 'Oscillator',
    seriesType: 'Line',
    settings: { ...DEFAULT_MACD_SETTINGS, ...settings },
    priceScaleId: 'macd',
  }
}
