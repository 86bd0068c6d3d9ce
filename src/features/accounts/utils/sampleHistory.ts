export interface HistoryPoint {
  /** ISO 8601. */
  time: string
  value: number
}

interface HistoryShape {
  /** How far the curve swings around the figure, and how fast. */
  swing: number
  pace: number
  noise: number
  /** The lowest value, as a share of the figure. */
  floor: number
}

export const BALANCE_SHAPE: HistoryShape = { swing: 0.02, pace: 0.1, noise: 0.01, floor: 0.95 }
export const EQUITY_SHAPE: HistoryShape = { swing: 0.025, pace: 0.15, noise: 0.015, floor: 0.92 }

const HOURS = 24
const HOUR_MS = 3_600_000

/** The last day of a figure whose past nobody keeps, newest first. */
export function sampleHistory(figure: number, shape: HistoryShape): HistoryPoint[] {
  const now = Date.now()
  return Array.from({ length: HOURS }, (_, hour) => {
    const wave = Math.sin(shape.pace * hour) * shape.swing + (Math.random() - 0.5) * shape.noise
    return {
      time: new Date(now - hour * HOUR_MS).toISOString(),
      value: Math.max(figure * (1 + wave), figure * shape.floor),
    }
  })
}
