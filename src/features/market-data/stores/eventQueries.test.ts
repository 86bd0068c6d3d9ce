/*
 * Checks the calendar queries at the edges of a day, in a zone far from UTC. Hour offsets from
 * local midnight place the events, and readEvents turns them into the list that the queries
 * filter.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { shallowRef } from 'vue'
import { readEvents } from '../utils/economicEvents'
import { createEventQueries } from './eventQueries'

const HOUR_MS = 3_600_000

afterEach(() => vi.unstubAllEnvs())

it('counts days by the clock on the wall and reads times without a zone as UTC', () => {
  vi.stubEnv('TZ', 'Asia/Tokyo')
  // Tokyo is nine hours ahead, so this is noon there and the day began at 15:00 UTC on the day
  // before.
  const now = Date.parse('2026-03-02T03:00:00Z')
  const midnight = new Date(now).setHours(0, 0, 0, 0)
  expect(midnight).toBe(Date.parse('2026-03-01T15:00:00Z'))
  const event = (name: string, hours: number, impact_level: string) => ({
    event_name: name,
    event_date: new Date(midnight + hours * HOUR_MS).toISOString().replace('.000Z', ''),
    impact_level,
  })
  const events = readEvents(
    {
      data: {
        events: [
          event('last week', -8 * 24, 'High'),
          event('yesterday', -1, 'High'),
          event('first today', 0, 'High'),
          event('last today', 23.9, 'Low'),
          event('tomorrow', 24, 'High'),
          { event_name: 'some day', event_date: 'soon' },
        ],
      },
    },
    [],
  )
  const queries = createEventQueries(shallowRef(events), shallowRef(now))
  const titles = (list: typeof events) => list.map(({ title }) => title)
  expect(titles(queries.todayEvents.value)).toEqual(['first today', 'last today'])
  // The week starts at noon seven days back, 156 hours before midnight, so the event 192 hours
  // before it is out. The one exactly at midnight is in.
  expect(titles(queries.weekEvents.value)).toEqual(['yesterday', 'first today'])
  expect(queries.todayHighImpactCount.value).toBe(1)
  // At noon the events at 23.9 and 24 hours are still ahead, and the one dated "soon" does not
  // count.
  expect(queries.upcomingCount.value).toBe(2)
})
