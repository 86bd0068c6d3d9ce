export interface Point {
  x: number
  y: number
}

/** Evenly spread around the middle of an area, clockwise from the top. */
export function circlePoints(count: number, width: number, height: number): Point[] {
  const radius = Math.min(width, height) / 2.8
  return Array.from({ length: count }, (_, index) => {
    const angle = (index / count) * 2 * Math.PI - Math.PI / 2
    return {
      x: width / 2 + radius * Math.cos(angle),
      y: height / 2 + radius * Math.sin(angle),
    }
  })
}
