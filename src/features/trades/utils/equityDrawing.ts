import type { EquityPoint } from './portfolio'

export const WIDTH = 400
export const HEIGHT = 200
const MARGIN = 40
const PLOT_WIDTH = WIDTH - 2 * MARGIN
const PLOT_HEIGHT = HEIGHT - 2 * MARGIN
const BASE = HEIGHT - MARGIN
const DATE_LABELS = 6
/** Closer to the last date another one would run into it. */
const DATE_WIDTH = 24

/** Where an equity curve and its labels lie. The scale always shows zero, so no dip looks deep. */
export function drawEquity(curve: readonly EquityPoint[]) {
  const amounts = curve.map(({ equity }) => equity)
  const lowest = Math.min(0, ...amounts)
  const range = Math.max(10_000, ...amounts) - lowest
  const getY = (amount: number) => BASE - ((amount - lowest) / range) * PLOT_HEIGHT
  const points = curve.map(({ equity, time }, index) => ({
    x: MARGIN + (index / Math.max(1, curve.length - 1)) * PLOT_WIDTH,
    y: getY(equity),
    time,
  }))
  const line = points.map(({ x, y }, index) => `${index ? 'L' : 'M'} ${x} ${y}`).join(' ')
  const step = Math.max(1, Math.floor(curve.length / DATE_LABELS))
  const last = points.at(-1)
  return {
    points,
    line,
    area: last ? `${line} L ${last.x} ${BASE} L ${MARGIN} ${BASE} Z` : '',
    dates: points.filter(
      (point, index) => point === last || (index % step === 0 && last!.x - point.x >= DATE_WIDTH),
    ),
    amounts: [0, 1, 2, 3, 4].map((part) => {
      const amount = lowest + (range * part) / 4
      return { amount, y: getY(amount) }
    }),
  }
}
