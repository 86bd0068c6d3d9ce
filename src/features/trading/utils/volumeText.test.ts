/*
 * Checks one volume from each range, with 1,000 as the exact edge.
 */
import { expect, it } from 'vitest'
import { volumeText } from './volumeText'

it.each([
  [999, '999'],
  [1000, '1.0K'],
  [1_250_000, '1.3M'],
])('shortens %i to %s', (volume, text) => {
  expect(volumeText(volume)).toBe(text)
})
