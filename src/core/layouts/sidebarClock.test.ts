/*
 * Pins the hours at which one part of the day gives way to the next.
 */
import { expect, it } from 'vitest'
import { timeOfDay } from './sidebarClock'

it.each([
  [4, 'night'],
  [5, 'morning'],
  [12, 'afternoon'],
  [17, 'evening'],
  [20, 'night'],
])('calls %i o’clock %s', (hour, name) => {
  expect(timeOfDay(new Date(2027, 0, 1, hour))).toBe(name)
})
