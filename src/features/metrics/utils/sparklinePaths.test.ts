import { expect, it } from 'vitest'
import { sparklinePaths } from './sparklinePaths'

it('draws a smooth curve from the first value to the latest', () => {
  expect(sparklinePaths([1, 2, 3])).toEqual({
    smoothPath: 'M 0,35 C 25,35 25,22.5 50,22.5 C 75,22.5 100,10 100,10',
    areaPath: 'M 0,35 C 25,35 25,22.5 50,22.5 C 75,22.5 100,10 100,10 L100,35 L0,35 Z',
    forecastPath: '',
    marker: { x: 100, y: 10 },
  })
})

it('continues the curve where it ends', () => {
  const { smoothPath, forecastPath, marker } = sparklinePaths([1, 2, 3], [4])
  expect(smoothPath).toMatch(/66\.667,18\.333$/)
  expect(forecastPath).toBe('M 66.667,18.333 C 83.333,18.333 100,10 100,10')
  expect(marker!.x).toBeCloseTo(200 / 3)
})

it.each([
  ['a constant series', [5, 5, 5]],
  ['a single value', [5]],
])('lays %s on the bottom edge', (_case, data) => {
  const { smoothPath, marker } = sparklinePaths(data)
  expect(marker).toEqual({ x: 100, y: 35 })
  expect(smoothPath).toMatch(/ 100,35$/)
})

it.each([[[]], [[1, NaN]], [[1, { value: 2 }]]])('draws no curve through %j', (data) => {
  expect(sparklinePaths(data)).toMatchObject({ smoothPath: 'M0,35 L100,35', marker: null })
})
