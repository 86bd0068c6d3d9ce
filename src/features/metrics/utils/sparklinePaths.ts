/** The drawing box; it is stretched to whatever room there is. */
export const SPARKLINE_WIDTH = 100
export const SPARKLINE_HEIGHT = 35

/** The line that stands for "nothing to draw". */
const BASELINE = `M0,${SPARKLINE_HEIGHT} L${SPARKLINE_WIDTH},${SPARKLINE_HEIGHT}`
const CURVE_HEIGHT = 25

interface Point {
  x: number
  y: number
}

export interface SparklinePaths {
  smoothPath: string
  areaPath: string
  /** Empty when there is none. */
  forecastPath: string
  /** Where the latest value lies; null for a series that can't be drawn. */
  marker: Point | null
}

const isSeries = (values: readonly unknown[]): values is readonly number[] =>
  values.length > 0 && values.every((value) => typeof value === 'number' && !Number.isNaN(value))

/**
 * A smooth curve through the values, and its continuation through the forecast. Both share one
 * scale, so that the forecast begins where the curve ends.
 */
export function sparklinePaths(
  data: readonly unknown[],
  forecast: readonly unknown[] = [],
): SparklinePaths {
  if (!isSeries(data)) {
    return { smoothPath: BASELINE, areaPath: closed(BASELINE), forecastPath: '', marker: null }
  }
  // One value has no course; it is drawn as one that stayed the same.
  const past = data.length === 1 ? [data[0]!, data[0]!] : data
  const future = isSeries(forecast) ? forecast : []
  const points = layOut([...past, ...future])
  const latest = past.length - 1
  const smoothPath = smoothCurve(points.slice(0, latest + 1))
  return {
    smoothPath,
    areaPath: closed(smoothPath, points[latest]!.x),
    forecastPath: future.length > 0 ? smoothCurve(points.slice(latest)) : '',
    marker: points[latest]!,
  }
}

function layOut(values: readonly number[]): Point[] {
  const lowest = Math.min(...values)
  const range = Math.max(...values) - lowest || 1
  return values.map((value, index) => ({
    x: (SPARKLINE_WIDTH * index) / (values.length - 1),
    y: SPARKLINE_HEIGHT - ((value - lowest) / range) * CURVE_HEIGHT,
  }))
}

/** Every point is left and reached on a flat tangent. */
function smoothCurve(points: readonly Point[]): string {
  const start = points[0]!
  const segments = points.slice(1).map((point, index) => {
    const previous = points[index]!
    const next = points[index + 2] ?? point
    const leaving = { x: previous.x + (point.x - previous.x) / 2, y: previous.y }
    const arriving = { x: point.x - (next.x - point.x) / 2, y: point.y }
    return `C ${pair(leaving)} ${pair(arriving)} ${pair(point)}`
  })
  return [`M ${pair(start)}`, ...segments].join(' ')
}

function closed(path: string, end = SPARKLINE_WIDTH): string {
  return `${path} L${decimal(end)},${SPARKLINE_HEIGHT} L0,${SPARKLINE_HEIGHT} Z`
}

const pair = ({ x, y }: Point) => `${decimal(x)},${decimal(y)}`
const decimal = (value: number) => String(Number(value.toFixed(3)))
