/*
 * Checks where a price is cut: 157.203 in yen gives 157., 20 and 3.
 */
import { expect, it } from 'vitest'
import { splitPrice } from './splitPrice'

it.each([
  ['1.08563', 'EUR_USD', ['1.08', '56', '3']],
  ['157.203', 'USD_JPY', ['157.', '20', '3']],
  ['N/A', 'EUR_USD', ['N/A', '', '']],
])('reads %s of %s', (price, instrument, parts) => {
  expect(splitPrice(price, instrument)).toEqual(parts)
})
