/*
 * Checks market hours at their edges, in UTC: 17:00 in New York is 22:00Z in winter but 21:00Z in
 * summer, and Sunday's opening is already Monday morning in Sydney.
 */
import { expect, it } from 'vitest'
import { marketStatus } from './marketHours'

it.each([
  ['Friday afternoon in winter', '2027-01-01T21:59:59Z', 'Open'],
  ['Friday evening in winter', '2027-01-01T22:00:00Z', 'Closed'],
  ['Friday evening in summer', '2027-07-02T21:00:00Z', 'Closed'],
  ['Saturday', '2027-01-02T12:00:00Z', 'Closed'],
  ['Sunday afternoon', '2027-01-03T21:59:59Z', 'Closed'],
  ['Monday morning in Sydney', '2027-01-03T22:00:00Z', 'Open'],
  ['Midweek midnight', '2027-01-06T05:00:00Z', 'Open'],
])('on %s the market is as it is in New York', (_, time, status) => {
  expect(marketStatus(new Date(time))).toBe(status)
})
