import type { CandleData } from '@/core/types/candles'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import type { PriceScaleId } from '../constants/priceScaleConfigs'
import {
  calculateBollinger,
  calculateEMA,
  calculateRSI,
  calculateSMA,
  calculateStochastic,
  deriveMACD,
  type IndicatorPoint,
} from '@/features/market-data/utils/indicatorCalculations'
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
  /** Has a settings dialog. */
  configurable: boolean
  /** The lists that the indicator draws, each as a series of its own. */
  lines: Readonly<Record<string, 'line' | 'histogram'>>
  calculate: (candles: Candles, ...params: number[]) => Record<string, IndicatorPoint[]>
  /** How many candles the newest value shows anything of. */
  reach: (...params: number[]) => number
}

export interface IndicatorCategory {
  category: string
  items: readonly IndicatorDefinition[]
}

/** After so many periods an average has forgotten where it began, to nine digits. */
const FADED = 10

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
        reach: (period) => Math.round(period),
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
        reach: (period) => FADED * period,
      },
      {
        name: 'Bollinger Bands',
        idPrefix: 'bbands',
        defaultParams: [20, 2],
        type: 'Band',
        requiresPeriod: false,
        configurable: false,
        lines: { upper: 'line', middle: 'line', lower: 'line' },
        calculate: (candles, period, stdDev) => ({
          ...calculateBollinger(candles, period, stdDev),
        }),
        reach: (period) => period,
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
        configurable: false,
        lines: { strength: 'line' },
        calculate: (candles, period) => ({ strength: calculateRSI(candles, period) }),
        reach: (period) => 2 * FADED * period,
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
          const lists = deriveMACD(candles, fast, slow, signal)
          const zero = lists.macd.map(({ time }) => ({ time, value: 0 }))
          return { macd: lists.macd, signal: lists.signal, histogram: lists.histogram, zero }
        },
        reach: (_fast, slow, signal) => FADED * (slow + signal),
      },
      {
        name: 'Stochastic',
        idPrefix: 'stoch',
        defaultParams: [14, 3, 3],
        type: 'Oscillator',
        requiresPeriod: false,
        configurable: false,
        lines: { k: 'line', d: 'line' },
        calculate: (candles, period, signal, smooth) => ({
          ...calculateStochastic(candles, period, signal, smooth),
        }),
        reach: (period, _signal, smooth) => period + smooth,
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
        reach: () => 1,
      },
    ],
  },
]

const indicatorsByPrefix = new Map(
  availableIndicators.flatMap(({ items }) => items.map((item) => [item.idPrefix, item])),
)

/** The entry that a configuration was made from, whatever its parameters. */
export function findIndicator({
  id,
}: Pick<IndicatorConfig, 'id'>): IndicatorDefinition | undefined {
  return indicatorsByPrefix.get(id.toLowerCase().split('_', 1)[0]!)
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
  const params = paramsOf(config, definition)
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

/** The same lines over just the candles that their newest values need. */
export function newestIndicatorLines(config: IndicatorConfig, candles: Candles): IndicatorLine[] {
  const definition = findIndicator(config)
  if (!definition) return []
  const reach = Math.ceil(definition.reach(...paramsOf(config, definition)))
  return indicatorLines(config, candles.slice(-reach))
}

function paramsOf({ params }: IndicatorConfig, { defaultParams }: IndicatorDefinition): Params {
  return params?.length ? params.map(Number) : defaultParams
}
