/** Bounds of the distance between two bars, in pixels. */
export interface BarSpacingLimits {
  minBarSpacing: number
  maxBarSpacing: number
}

/** Bar indices, with fractions. */
export interface BarRange {
  from: number
  to: number
}

export function clampBarSpacing(
  spacing: number,
  { minBarSpacing, maxBarSpacing }: BarSpacingLimits,
): number {
  return Math.min(Math.max(spacing, minBarSpacing), maxBarSpacing)
}

/** The spacing after one step; null when the step would reach a limit, where zooming ends. */
export function zoomStep(
  spacing: number,
  factor: number,
  { minBarSpacing, maxBarSpacing }: BarSpacingLimits,
): number | null {
  const next = spacing * factor
  const isWithin = factor > 1 ? next < maxBarSpacing : next > minBarSpacing
  return isWithin ? next : null
}

/** One bar back. At the first bar the window narrows instead of leaving the data. */
export function previousBarRange({ from, to }: BarRange): BarRange {
  return { from: Math.max(0, from - 1), to: Math.max(1, to - 1) }
}

export function nextBarRange({ from, to }: BarRange): BarRange {
  return { from: from + 1, to: to + 1 }
}
