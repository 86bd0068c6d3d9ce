import type { Candles } from '@/core/types/candles'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import type { IndicatorPoint } from '@/features/market-data/utils/indicatorCalculations'
import { ema, sma } from './indicators/averages'
import { bollingerBands } from './indicators/bollingerBands'
import type { IndicatorDefinition, IndicatorPart, PriceScaleConfig } from './indicators/definition'
import { macd } from './indicators/macd'
import { rsi } from './indicators/rsi'
import { stochastic } from './indicators/stochastic'
import { volume } from './indicators/volume'

export type { IndicatorDefinition } from './indicators/definition'

export interface IndicatorCategory {
  category: string
  items: readonly IndicatorDefinition[]
}

/** Everything that can be put on a chart, in the order of the toolbar. */
export const availableIndicators: readonly IndicatorCategory[] = [
  { category: 'Trend', items: [sma, ema, bollingerBands] },
  { category: 'Oscillators', items: [rsi, macd, stochastic] },
  { category: 'Volume', items: [volume] },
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
  params = defaultParams,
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
  part: IndicatorPart
  /** Where the values are no prices. */
  scale: PriceScaleConfig | undefined
  points: IndicatorPoint[]
}

/** What a configuration draws over these candles: exactly its own lists, by its own parameters. */
export function indicatorLines(config: IndicatorConfig, candles: Candles): IndicatorLine[] {
  const definition = findIndicator(config)
  if (!definition) return []
  const params = paramsOf(config, definition)
  const lists = params.every((param) => param > 0) ? definition.calculate(candles, ...params) : {}
  const parts = Object.entries(definition.lines)
  return parts.map(([name, part]) => ({
    key: parts.length > 1 ? `${config.id}_${name}` : config.id,
    part,
    scale: definition.scale,
    points: lists[name] ?? [],
  }))
}

/** The newest values of the same lines, at `count` candles, from just the candles that they need. */
export function newestIndicatorLines(
  config: IndicatorConfig,
  candles: Candles,
  count: number,
): IndicatorLine[] {
  const definition = findIndicator(config)
  if (!definition) return []
  const reach = Math.ceil(definition.reach(...paramsOf(config, definition)))
  const lines = indicatorLines(config, candles.slice(1 - reach - count))
  return lines.map((line) => ({ ...line, points: line.points.slice(-count) }))
}

function paramsOf({ params }: IndicatorConfig, { defaultParams }: IndicatorDefinition) {
  return params?.length ? params.map(Number) : defaultParams
}
