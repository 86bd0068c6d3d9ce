/*
 * Checks the texts and directions made from prices, above all where a price is missing, zero or
 * not a number.
 */
import { expect, it } from 'vitest'
import {
  formatPrice,
  formatPriceChangePercent,
  formatSpreadToPips,
  getPriceDirection,
} from './priceFormatters'

it('writes prices and spreads', () => {
  expect(formatPrice(1.1)).toBe('1.10000')
  expect(formatPrice(1.1, 2)).toBe('1.10')
  expect(formatPrice(0)).toBe('0.00000')
  expect(formatPrice(null)).toBe('N/A')
  expect(formatPrice(NaN)).toBe('N/A')
  // A pip is 0.0001 here but 0.01 for yen pairs, so both spreads come to 2.3; the pair may be in
  // lower case.
  expect(formatSpreadToPips(0.00023, 'EUR_USD')).toBe('2.3')
  expect(formatSpreadToPips(0.023, 'usd_jpy')).toBe('2.3')
  expect(formatSpreadToPips(undefined)).toBe('0.0')
})

// A former price of 0 still gives a direction, but no percentage, which would divide by it.
it.each([
  [1.1, 1, 1, '+10.00%'],
  [0.9, 1, -1, '-10.00%'],
  [1, 1, 0, '0.00%'],
  [1, null, 0, ''],
  [undefined, 1, 0, ''],
  [1, 0, 1, ''],
])('%j after %j moves by %i: %j', (current, previous, direction, change) => {
  expect(getPriceDirection(current, previous)).toBe(direction)
  expect(formatPriceChangePercent(current, previous)).toBe(change)
})
