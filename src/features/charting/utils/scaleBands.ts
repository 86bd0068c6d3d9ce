import type { PriceScaleMargins } from 'lightweight-charts'
import { PRICE_SCALE_CONFIGS } from './priceScales'

/** Where a scale runs, in pixels from the upper edge of the plot. */
export interface ScaleBand {
  top: number
  height: number
}

/** Left to the figures that float over the lower edge of a chart. */
const FLOOR = 30
const GAP = 8
const SHARE = 0.16
const SMALLEST_BAND = 64
/** The candles keep the larger part, however many scales there are. */
const LARGEST_SHARE = 0.5

/**
 * Gives each of the scales below the candles a band to itself, in the order of the catalogue. `right`
 * is that of the candles, and always there.
 */
export function layOutScales(shown: Iterable<string>, height: number): Map<string, ScaleBand> {
  const ids = new Set(shown)
  const stacked = Object.keys(PRICE_SCALE_CONFIGS).filter((id) => id !== 'right' && ids.has(id))
  const { top, bottom } = PRICE_SCALE_CONFIGS.right!.options.scaleMargins
  const count = stacked.length
  if (count === 0)
    return new Map([['right', { top: top * height, height: height * (1 - top - bottom) }]])

  const room = (height * LARGEST_SHARE - FLOOR) / count
  const step = Math.max(Math.min(Math.max(height * SHARE, SMALLEST_BAND) + GAP, room), 0)
  const end = height - FLOOR - count * step
  return new Map([
    ['right', { top: top * height, height: end - top * height }],
    ...stacked.map((id, i): [string, ScaleBand] => [
      id,
      { top: end + i * step + GAP, height: Math.max(step - GAP, 0) },
    ]),
  ])
}

export function toScaleMargins({ top, height }: ScaleBand, plotHeight: number): PriceScaleMargins {
  return { top: top / plotHeight, bottom: 1 - (top + height) / plotHeight }
}
