import type { CandleData } from '@/core/types/candles'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import type { PriceScaleId } from '../constants/priceScaleConfigs'
import {
  calculateBollinger,
  calculateEMA,
  calculateMACD,
  calculateRSI,
  calculateSMA,
  calculateStochastic,
  type IndicatorPoint,
} from './indicatorCalculations'
import { getPriceScaleId } from './priceScales'

type Candles = readonly CandleData[]
type Params = readonly number[]

export interface IndicatorDefinition {
  name: string
  /** The id of a configuration is this and its parameters, joined by underscores. */
  idPrefix: string
  defaultParams: Params
  type: 'Moving Average' | 'Band' | 'Oscillator' | 'Volume'
  /** The user chooses the period. */
  requiresPeriod: boolean
  configurable: boolean
  /** The lists that the indicator draws, each as a series of its own. */
  lines: Readonly<Record<string, 'line' | 'histogram'>>
  calculate: (candles: Candles, ...params: number[]) => Record<string, IndicatorPoint[]>
}

export interface IndicatorCategory {
  category: string
  items: readonly IndicatorDefinition[]
}

/** Everything that can be put on a chart, in the order of the toolbar. */
export const availableIndicators: readonly IndicatorCategory[] = [
  {
    category: 'Trend',
    items: [
      {
        name: 'SMA',
        idPrefix: 'sma',
        defaultParams: [],
        type: 'Moving Average',
        requiresPeriod: true,
        configurable: false,
        lines: { average: 'line' },
        // There is no half candle to average.
        calculate: (candles, period) => ({
          average: calculateSMA(candles, Math.round(period)),
        }),
      },
      {
        name: 'EMA',
        idPrefix: 'ema',
        defaultParams: [],
        type: 'Moving Average',
        requiresPeriod: true,
        configurable: false,
        lines: { average: 'line' },
        calculate: (candles, period) => ({ average: calculateEMA(candles, period) }),
      },
      {
        name: 'Bollinger Bands',
        idPrefix: 'bbands',
        defaultParams: [20, 2],
        type: 'Band',
        requiresPeriod: false,
        configurable: true,
        lines: { upper: 'line', middle: 'line', lower: 'line' },
        calculate: (candles, period, stdDev) => ({
          ...calculateBollinger(candles, period, stdDev),
        }),
      },
    ],
  },
  {
    category: 'Oscillators',
    items: [
      {
        name: 'RSI',
        idPrefix: 'rsi',
        defaultParams: [14],
        type: 'Oscillator',
        requiresPeriod: false,
        configurable: true,
        lines: { strength: 'line' },
        calculate: (candles, period) => ({ strength: calculateRSI(candles, period) }),
      },
      {
        name: 'MACD',
        idPrefix: 'macd',
        defaultParams: [12, 26, 9],
        type: 'Oscillator',
        requiresPeriod: false,
        configurable: true,
        lines: { macd: 'line', signal: 'line', histogram: 'histogram', zero: 'line' },
        calculate(candles, fast, slow, signal) {
          const lists = calculateMACD(candles, fast, slow, signal)
          return { ...lists, zero: lists.macd.map(({ time }) => ({ time, value: 0 })) }
        },
      },
      {
        name: 'Stochastic',
        idPrefix: 'stoch',
        defaultParams: [14, 3, 3],
        type: 'Oscillator',
        requiresPeriod: false,
        configurable: true,
        lines: { k: 'line', d: 'line' },
        calculate: (candles, period, signal, smooth) => ({
          ...calculateStochastic(candles, period, signal, smooth),
        }),
      },
    ],
  },
  {
    category: 'Volume',
    items: [
      {
        name: 'Volume',
        idPrefix: 'volume',
        defaultParams: [],
        type: 'Volume',
        requiresPeriod: false,
        configurable: false,
        lines: { volume: 'histogram' },
        calculate: (candles) => ({
          volume: candles.map(({ time, volume }) => ({ time, value: volume })),
        }),
      },
    ],
  },
]

/** The entry that a configuration was made from, whatever its parameters. */
export function findIndicator({
  id,
}: Pick<IndicatorConfig, 'id'>): IndicatorDefinition | undefined {
  const prefix = id.toLowerCase().split('_')[0]
  return availableIndicators
    .flatMap(({ items }) => items)
    .find(({ idPrefix }) => idPrefix === prefix)
}

export function createIndicatorConfig(
  { name, idPrefix, type, requiresPeriod, defaultParams }: IndicatorDefinition,
  params: Params = defaultParams,
): IndicatorConfig {
  return {
    id: `${idPrefix}_${params.join('_')}`,
    name: requiresPeriod ? `${name} (${params.join(', ')})` : name,
    params: [...params],
    type,
  }
}

/** One series of an indicator. */
export interface IndicatorLine {
  /** Unique on a chart: the configuration's id, followed by the part where there are several. */
  key: string
  part: string
  kind: 'line' | 'histogram'
  priceScaleId: PriceScaleId
  points: IndicatorPoint[]
}

/** What a configuration draws over these candles: exactly its own lists, by its own parameters. */
export function indicatorLines(config: IndicatorConfig, candles: Candles): IndicatorLine[] {
  const definition = findIndicator(config)
  if (!definition) return []
  const params = config.params?.length ? config.params.map(Number) : definition.defaultParams
  const lists = params.every((param) => param > 0) ? definition.calculate(candles, ...params) : {}
  const parts = Object.entries(definition.lines)
  return parts.map(([part, kind]) => ({
    key: parts.length > 1 ? `${config.id}_${part}` : config.id,
    part,
    kind,
    priceScaleId: getPriceScaleId(definition.name),
    points: lists[part] ?? [],
  }))
}
