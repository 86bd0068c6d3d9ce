/*
 * Serves economic events from a generated schedule, with their figures worked out anew for each
 * request instead of being stored. The only state is the time of the last collection, which the
 * collect route moves to the present. The events route filters the schedule, cuts it to the limit
 * and then turns each release into a reply, withholding the actual figure until it counts as
 * known.
 */
import { createSchedule, type ScheduledRelease } from '../calendar/schedule'
import type { Area } from '../context'
import { bell, hash, randomFrom } from '../market/random'

interface Filters {
  limit?: number
  days?: number
  impact?: string
  currency?: string
  country?: string
}

const HOUR_MS = 3_600_000

const filters = {
  type: 'object',
  properties: {
    limit: { type: 'integer', minimum: 1, maximum: 500, default: 100 },
    days: { type: 'integer', minimum: 1, maximum: 31, default: 7 },
    impact: { type: 'string' },
    currency: { type: 'string' },
    country: { type: 'string' },
  },
}

/** Figures are known once the calendar was collected after their release, or an hour later. */
export const calendar: Area = (app, { now, seed }) => {
  const releases = createSchedule({ now, seed })
  let collectedAt = now()

  function toEvent({ release, time }: ScheduledRelease) {
    const { name, figure } = release
    // Seeded by the event itself, so its figures do not depend on which other events are asked for
    // or in what order.
    const random = randomFrom(hash(seed, name, time))
    const text = () => {
      if (!figure) return null
      const value = figure.usual + bell(random) * figure.strays * 0.5
      // Rounding can leave a negative zero: "-0.0" loses its sign here, while "-0.1" keeps it.
      return `${value.toFixed(figure.digits).replace(/^-(0\.?0*)$/, '$1')}${figure.unit}`
    }
    // The order of the calls matters, as all three draw from the same generator. The actual figure
    // is drawn even while it is withheld, and only its display depends on the time.
    const [forecast, previous, actual] = [text(), text(), text()]
    // A release at 12:00 is known from 12:05 if the calendar was collected then, and from 13:00
    // without any collection.
    const isKnown = time <= Math.max(collectedAt, now() - HOUR_MS)
    return {
      event_id: `${release.country}-${hash(name, time).toString(36)}`,
      event_name: name,
      event_date: new Date(time).toISOString(),
      country: release.country,
      currency: release.currency,
      impact_level: release.impact,
      forecast,
      previous,
      actual: isKnown ? actual : null,
      units: figure?.unit || null,
      description: release.description,
      source: 'economic_calendar',
    }
  }

  app.get<{ Querystring: Filters }>(
    '/api/v1/public/economic-events',
    { schema: { querystring: filters } },
    (request) => {
      const { limit, days = 7, impact, currency, country } = request.query
      const matches = (wanted: string | undefined, value: string) =>
        !wanted || wanted.toLowerCase() === value.toLowerCase()
      // The limit comes after the filters, so it counts matching events only. The total below is
      // the number sent, not the number that matched.
      const events = releases(days)
        .filter(({ release }) => matches(impact, release.impact))
        .filter(({ release }) => matches(currency, release.currency))
        .filter(({ release }) => matches(country, release.country))
        .slice(0, limit)
        .map(toEvent)
      return { status: 'success', data: { events, total: events.length } }
    },
  )

  app.post('/api/v1/public/calendar/collect', () => {
    collectedAt = now()
    return { status: 'success', collected_at: new Date(collectedAt).toISOString() }
  })
}
