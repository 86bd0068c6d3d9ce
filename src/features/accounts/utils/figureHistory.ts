export interface HistoryPoint {
  /** ISO 8601. */
  time: string
  value: number
}

const SPACING_MS = 60_000
const MOST_POINTS = 24 * 60

/** Notes a figure in its history, newest first: a point a minute, for a day at most. */
export function recordFigure(history: HistoryPoint[], value: number): void {
  const now = Date.now()
  const latest = history[0]
  if (latest && now - Date.parse(latest.time) < SPACING_MS) return
  history.unshift({ time: new Date(now).toISOString(), value })
  history.length = Math.min(history.length, MOST_POINTS)
}

/** How far a figure has moved since its history began, in percent; null while that can't be told. */
export function changePercent(history: readonly HistoryPoint[], value: number): number | null {
  const start = history.at(-1)?.value
  if (history.length < 2 || !start) return null
  return ((value - start) / Math.abs(start)) * 100
}
