/*
 * Derives filtered lists and counts from a list of events and a moment, both passed in as refs.
 * The results are computed and follow either ref, so the owner of `now` decides how current they
 * are.
 */
import { computed, type Ref } from 'vue'
import { isWatchTarget, timeOf, type EconomicEvent } from '../utils/economicEvents'

const DAY_MS = 86_400_000

/** What screens ask of the calendar, as of the moment that `now` holds. */
export function createEventQueries(events: Ref<EconomicEvent[]>, now: Ref<number>) {
  // Midnight of the local zone, as setHours works in local time and returns milliseconds.
  const midnight = computed(() => new Date(now.value).setHours(0, 0, 0, 0))
  const isHighImpact = ({ impact }: EconomicEvent) => impact === 'high'

  /** Both ends belong to the range. */
  function getEventsInRange(start: Date | number, end: Date | number): EconomicEvent[] {
    // The plus turns a Date into milliseconds and leaves a number as it is.
    return events.value.filter((event) => timeOf(event) >= +start && timeOf(event) <= +end)
  }

  // The range includes its end, so one millisecond less keeps out an event exactly 24 hours after
  // midnight.
  const todayEvents = computed(() => getEventsInRange(midnight.value, midnight.value + DAY_MS - 1))

  return {
    getEventsInRange,
    // Ignores case and accepts part of a name, so "united" finds each country containing it.
    getEventsByCountry: (name: string) =>
      events.value.filter(({ country }) => country.toLowerCase().includes(name.toLowerCase())),
    eventsByImpact: computed(
      () => (level: string) => events.value.filter(({ impact }) => impact === level),
    ),
    todayEvents,
    /** Of the seven days up to last midnight. */
    weekEvents: computed(() => getEventsInRange(now.value - 7 * DAY_MS, midnight.value)),
    highImpactCount: computed(() => events.value.filter(isHighImpact).length),
    todayHighImpactCount: computed(() => todayEvents.value.filter(isHighImpact).length),
    upcomingCount: computed(() => events.value.filter((event) => timeOf(event) > now.value).length),
    activeWatchTargets: computed(() =>
      events.value.filter((event) => isWatchTarget(event, now.value)),
    ),
  }
}
