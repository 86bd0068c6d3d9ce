/*
 * Checks when a pasted comma separates thousands, as in 1,234, and when it is the decimal point,
 * as in 0,500 with its leading zero.
 */
import { expect, it } from 'vitest'
import { withDecimalPoint } from './numbers'

it.each([
  [',', '.'],
  ['0,5', '0.5'],
  ['0,500', '0.500'],
  ['12,3456', '12.3456'],
  ['$1,234', '$1234'],
  ['1,234,567.50', '1234567.50'],
  ['1.234,50', '1234.50'],
])('pastes %s as %s', (text, plain) => {
  expect(withDecimalPoint(text)).toBe(plain)
})
