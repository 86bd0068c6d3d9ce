/** All in CSS pixels from the upper left corner of the pane in which the candles are drawn. */
export interface PixelPoint {
  readonly x: number
  readonly y: number
}

export interface PaneBox {
  readonly width: number
  readonly height: number
}

export interface PixelSegment {
  readonly x1: number
  readonly y1: number
  readonly x2: number
  readonly y2: number
}

/** Closer together than this, two points have no direction. */
const SMALLEST_DISTANCE = 1e-6

/** The part of a line from `a` to `b` that lies in the pane. */
export function clipSegmentToPane(
  a: PixelPoint,
  b: PixelPoint,
  pane: PaneBox,
): PixelSegment | null {
  return clipLine(a, b, pane, 1)
}

/** The part in the pane of a line that begins at `start` and runs through another point without end. */
export function extendRayToPaneEdge(
  start: PixelPoint,
  through: PixelPoint,
  pane: PaneBox,
): PixelSegment | null {
  const reach = Math.max(Math.abs(through.x - start.x), Math.abs(through.y - start.y))
  return reach < SMALLEST_DISTANCE ? null : clipLine(start, through, pane, Infinity)
}

/** Liang and Barsky's way: `a` lies at 0 on the line and `b` at 1; each edge of the pane cuts it. */
function clipLine(
  a: PixelPoint,
  b: PixelPoint,
  { width, height }: PaneBox,
  end: number,
): PixelSegment | null {
  const dx = b.x - a.x
  const dy = b.y - a.y
  let from = 0
  let to = end
  const edges = [
    [-dx, a.x],
    [dx, width - a.x],
    [-dy, a.y],
    [dy, height - a.y],
  ] as const
  for (const [outward, distance] of edges) {
    if (outward === 0 && distance < 0) return null
    if (outward < 0) from = Math.max(from, distance / outward)
    if (outward > 0) to = Math.min(to, distance / outward)
  }
  if (from > to) return null
  return { x1: a.x + from * dx, y1: a.y + from * dy, x2: a.x + to * dx, y2: a.y + to * dy }
}
