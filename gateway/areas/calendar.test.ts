// @vitest-environment node
import { expect, it } from 'vitest'
import { createGateway } from '../createGateway'

interface CalendarReply {
  data: { events: { event_name: string; event_date: string; actual: string | null }[] }
}

it('releases a figure soon after the start and tells it once the calendar was collected', async () => {
  const start = Date.parse('2026-03-02T12:00:30Z')
  // The gateway reads this variable through its clock, so assigning to it moves time without
  // waiting.
  let time = start
  const gateway = await createGateway({ now: () => time })
  const soonest = async () => {
    const reply = await fetch(`${gateway.url}/api/v1/public/economic-events?limit=200&days=7`)
    const { data } = (await reply.json()) as CalendarReply
    // Compares with the fixed start and not with the moving time, so that every call finds the
    // same event, also after its release.
    return data.events.find(({ event_date }) => Date.parse(event_date) > start)!
  }

  const event = await soonest()
  expect(event.actual).toBeNull()
  time = Date.parse(event.event_date) + 1000
  expect(time - start).toBeLessThan(10 * 60_000)
  // One second after the release the figure is still withheld: the last collection was at the
  // start, and an hour has not passed.
  expect((await soonest()).actual).toBeNull()
  await fetch(`${gateway.url}/api/v1/public/calendar/collect`, { method: 'POST' })
  expect((await soonest()).actual).toMatch(/%$/)
  await gateway.close()
})
