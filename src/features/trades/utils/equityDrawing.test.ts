/*
 * Pins the drawn path, the scale and the choice of dates to exact numbers, for curves of one
 * amount per day.
 */
import { expect, test } from 'vitest'
import { drawEquity } from './equityDrawing'

const draw = (...amounts: number[]) =>
  drawEquity(amounts.map((equity, day) => ({ time: day * 86_400_000, equity })))

test('draws the curve between the lowest and the highest amount of its scale', () => {
  // The plot is 120 high above y = 160, so 6000 of 10,000 lies at 160 - 0.6 * 120 = 88.
  const { line, area, amounts } = draw(2000, 6000, 10_000)
  expect(line).toBe('M 40 136 L 200 88 L 360 40')
  expect(area).toBe(`${line} L 360 160 L 40 160 Z`)
  expect(amounts.map(({ amount }) => amount)).toEqual([0, 2500, 5000, 7500, 10_000])
  expect(draw(-500, 10_500).amounts.map(({ amount }) => amount)).toEqual([
    -500, 2250, 5000, 7750, 10_500,
  ])
})

// With 32 points the step is 5, but day 30 lies only about 10 before the last, under the 24
// needed.
test.each([
  [0, []],
  [1, [0]],
  [5, [0, 1, 2, 3, 4]],
  [30, [0, 5, 10, 15, 20, 25, 29]],
  // The last but one would run into the last.
  [32, [0, 5, 10, 15, 20, 25, 31]],
])('dates a curve of %i points at %j', (count, expected) => {
  const { dates } = draw(...Array.from({ length: count }, () => 1))
  expect(dates.map(({ time }) => time / 86_400_000)).toEqual(expected)
})
