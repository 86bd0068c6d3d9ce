/*
 * Checks that a broker and a number make a lower-case prefixed id, that an existing underscore
 * prevents a second prefix, and that only the first underscore ends the prefix.
 */
import { expect, it } from 'vitest'
import { extractAccountNumber, toBrokerAccountId } from './brokerAccountId'

it.each([
  ['OANDA', ' 101-001 ', 'oanda_101-001'],
  ['other', 'oanda_101-001', 'oanda_101-001'],
  ['', '101-001', '101-001'],
  ['oanda', ' ', ''],
])('makes the id of "%s" and "%s"', (broker, number, id) => {
  expect(toBrokerAccountId(broker, number)).toBe(id)
})

it.each([
  [' oanda_101_2 ', '101_2'],
  ['101-001', '101-001'],
  [undefined, ''],
])('finds the number in "%s"', (id, number) => {
  expect(extractAccountNumber(id)).toBe(number)
})
