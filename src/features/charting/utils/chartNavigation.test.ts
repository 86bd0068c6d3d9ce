/*
 * Checks the arithmetic of zooming and of moving the window, with spacing limits of 1 and 50
 * pixels.
 */
import { expect, it } from 'vitest'
import { clampBarSpacing, nextBarRange, previousBarRange, zoomStep } from './chartNavigation'

const limits = { minBarSpacing: 1, maxBarSpacing: 50 }

// Zooming in, 6 × 1.2^11 is 44.58, and a twelfth step would give 53.5, past 50. Zooming out, nine
// steps end at 1.163, and a tenth would give 0.97, below 1.
it.each([
  ['in', 1.2, 11, 44.58],
  ['out', 1 / 1.2, 9, 1.163],
])('zooming %s ends before the limit', (_, factor, steps, end) => {
  const spacings: number[] = []
  // `zoomStep` returns null at the limit, which ends the loop.
  for (let spacing = zoomStep(6, factor, limits); spacing;) {
    spacings.push(spacing)
    spacing = zoomStep(spacing, factor, limits)
  }
  expect(spacings).toHaveLength(steps)
  expect(spacings.at(-1)).toBeCloseTo(end, 2)
})

it('keeps chosen sizes within their limits', () => {
  expect([0, 20, 100].map((spacing) => clampBarSpacing(spacing, limits))).toEqual([1, 20, 50])
})

it('moves the window by one bar, but never before the first', () => {
  expect(previousBarRange({ from: 10, to: 90 })).toEqual({ from: 9, to: 89 })
  // Moving back would give -0.5 and 0.5; the floors of 0 and 1 keep a window one bar wide.
  expect(previousBarRange({ from: 0.5, to: 1.5 })).toEqual({ from: 0, to: 1 })
  expect(nextBarRange({ from: 10, to: 90 })).toEqual({ from: 11, to: 91 })
})
