import type { GatewayContext } from '../context'
import { hash } from '../market/random'
import { RELEASES, type Release } from './releases'

export interface ScheduledRelease {
  release: Release
  time: number
}

const MINUTE_MS = 60_000
const DAY_MS = 1440 * MINUTE_MS
/** On how many days out of this number a release takes place. */
const DAYS_PER_RELEASE = 3
const FIRST_RELEASE_AFTER_MS = 4 * MINUTE_MS

/** Gives the releases from a day ago to so many days ahead, in their order. */
export function createSchedule({ now, seed }: Pick<GatewayContext, 'now' | 'seed'>) {
  // There is always a release to wait for soon after a start.
  const soon: ScheduledRelease = {
    release: RELEASES[0]!,
    time: Math.ceil((now() + FIRST_RELEASE_AFTER_MS) / MINUTE_MS) * MINUTE_MS,
  }

  function releasesOf(day: number): ScheduledRelease[] {
    return RELEASES.filter(({ name }) => hash(seed, name, day) % DAYS_PER_RELEASE === 0).map(
      (release) => ({ release, time: day * DAY_MS + Math.round(release.hour * 60) * MINUTE_MS }),
    )
  }

  return (daysAhead: number): ScheduledRelease[] => {
    const [from, to] = [now() - DAY_MS, now() + daysAhead * DAY_MS]
    const scheduled = [soon]
    for (let day = Math.floor(from / DAY_MS); day * DAY_MS <= to; day++) {
      scheduled.push(...releasesOf(day))
    }
    return scheduled
      .filter(({ time }) => time >= from && time <= to)
      .sort((a, b) => a.time - b.time)
  }
}
