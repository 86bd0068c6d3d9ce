import { timeOf, type EconomicEvent } from './economicEvents'

const WEEK_MS = 7 * 86_400_000

const isoText = (time: number) => (Number.isNaN(time) ? null : new Date(time).toISOString())

/** How the date of each event was read, and whether it lies in the week from `start` on. */
export function describeWeek(events: readonly EconomicEvent[], start: number) {
  const end = start + WEEK_MS
  return events.map((event) => {
    const time = timeOf(event)
    return {
      id: event.id,
      title: event.title,
      date: event.date,
      parsedDate: isoText(time),
      weekStart: isoText(start),
      weekEnd: isoText(end),
      isInWeek: time >= start && time < end,
    }
  })
}
