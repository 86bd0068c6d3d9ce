import { expect, it } from 'vitest'
import { marketStatus, timeOfDay } from './sidebarClock'

it.each([
  ['Friday', '2027-01-01T16:59:59', 'Open'],
  ['Friday', '2027-01-01T17:00:00', 'Closed'],
  ['Saturday', '2027-01-02T12:00:00', 'Closed'],
  ['Sunday', '2027-01-03T23:59:59', 'Closed'],
  ['Monday', '2027-01-04T00:00:00', 'Open'],
])('takes the market on %s, %s, as %s', (_day, time, status) => {
  expect(marketStatus(new Date(time))).toBe(status)
})

it.each([
  [4, 'night'],
  [5, 'morning'],
  [12, 'afternoon'],
  [17, 'evening'],
  [20, 'night'],
])('calls %i o’clock %s', (hour, name) => {
  expect(timeOfDay(new Date(2027, 0, 1, hour))).toBe(name)
})
