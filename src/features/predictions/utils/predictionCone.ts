import { PREDICTION_HORIZON_HOURS, type PricePrediction } from '@/core/services/api/predictions'

/** The user's what-if: it only bends the drawing. */
export interface PredictionScenario {
  trend: 'current' | 'neutral' | 'reversal'
  /** In percent, from 10 to 100; it sets the width of the cone. */
  volatility: number
}

export const DEFAULT_SCENARIO: Readonly<PredictionScenario> = { trend: 'current', volatility: 30 }

/** The drawing is 800 wide and 200 high; now stands in the middle of its left edge. */
export const CONE_WIDTH = 800
export const CONE_HEIGHT = 200
const LEFT = 10
const SPAN = CONE_WIDTH - 2 * LEFT
const UNITS_PER_PERCENT = 8

const bends = { current: 1, neutral: 0.25, reversal: -1.15 }

export interface ConePoint {
  /** Hours ahead. */
  hours: number
  x: number
  y: number
  /** Expected change in percent, after the scenario. */
  change: number
  /** Half of the cone's height here. */
  spread: number
}

/** From now to a day ahead; a missing horizon follows from the day's by the square root of time. */
export function conePoints(
  predictions: Readonly<Record<string, PricePrediction>>,
  scenario: Readonly<PredictionScenario>,
): ConePoint[] {
  const dayChange = predictions['24h']?.priceChangePercent ?? 0
  const width = 5 + (scenario.volatility / 100) * 45
  const ahead = PREDICTION_HORIZON_HOURS.map((hours, index) => {
    const known = predictions[`${hours}h`]?.priceChangePercent
    const change = (known ?? dayChange * Math.sqrt(hours / 24)) * bends[scenario.trend]
    return {
      hours,
      x: LEFT + ((index + 1) / PREDICTION_HORIZON_HOURS.length) * SPAN,
      y: CONE_HEIGHT / 2 - UNITS_PER_PERCENT * change,
      change,
      spread: width * (1 + index / 3),
    }
  })
  return [{ hours: 0, x: LEFT, y: CONE_HEIGHT / 2, change: 0, spread: 0 }, ...ahead]
}

const toPath = (corners: readonly [number, number][]) =>
  corners.map(([x, y], index) => `${index === 0 ? 'M' : 'L'}${x} ${y.toFixed(2)}`).join(' ')

export const linePath = (points: readonly ConePoint[]) =>
  toPath(points.map(({ x, y }): [number, number] => [x, y]))

export function bandPath(points: readonly ConePoint[]): string {
  const lower = points.map(({ x, y, spread }): [number, number] => [x, y + spread])
  const upper = points.map(({ x, y, spread }): [number, number] => [x, y - spread]).reverse()
  return `${toPath([...lower, ...upper])} Z`
}
