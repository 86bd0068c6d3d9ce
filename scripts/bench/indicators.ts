/*
 * Times the indicator calculations without a chart: the standard lists over the whole EUR_USD
 * series, and the newest values of the catalogue's indicators as one tick would need them. Each
 * figure is the middle one of 200 runs and goes to the console.
 */
import {
  availableIndicators,
  createIndicatorConfig,
  newestIndicatorLines,
} from '@/features/charting/utils/indicatorCatalogue'
import { calculateStandardIndicators } from '@/features/market-data/utils/standardIndicators'
import { CANDLES } from './market'

const RUNS = 200

const candles = CANDLES.EUR_USD
const everyIndicator = availableIndicators.flatMap(({ items }) =>
  items.map((item) => createIndicatorConfig(item, item.requiresPeriod ? [200] : undefined)),
)

function millisecondsOf(run: () => unknown): string {
  const times = Array.from({ length: RUNS }, () => {
    const start = performance.now()
    run()
    return performance.now() - start
  })
  // Index 100 of the 200 ascending times is the upper middle one, so a few slow runs don't shift
  // the figure.
  return `${times.sort((a, b) => a - b)[RUNS / 2]!.toFixed(2)} ms`
}

/** What indicators cost beside their drawing. */
export function reportIndicators(): void {
  // Logging through `console.info` would be timed along with the calculations.
  const { info } = console
  console.info = () => {}
  const load = millisecondsOf(() => calculateStandardIndicators(candles))
  const tick = millisecondsOf(() =>
    everyIndicator.map((config) => newestIndicatorLines(config, candles, 1)),
  )
  console.info = info
  console.log(`The twelve standard lists over ${candles.length} candles\n  ${load}`)
  console.log(`A tick's new values for all ${everyIndicator.length} indicators\n  ${tick}`)
}
