import type { CandleSeries } from '@/features/market-data/stores/marketStore'

type ChartName = Pick<CandleSeries, 'instrument' | 'timeframe'>

/**
 * Whether both are of one pair and timeframe. The layout belongs to the selected ones, which a chart
 * can follow a moment later.
 */
export function isSameChart(one: ChartName, other: ChartName): boolean {
  return one.instrument === other.instrument && one.timeframe === other.timeframe
}
