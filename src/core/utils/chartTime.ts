/** A time on a chart: whole UTC seconds. */
export type ChartTime = number

const LARGEST_TIME_IN_SECONDS = 1e12

/** Reads seconds, milliseconds, dates and ISO texts; null for what is no time. */
export function toChartTime(time: unknown): ChartTime | null {
  const milliseconds = toMilliseconds(time)
  return milliseconds === null ? null : Math.floor(milliseconds / 1000)
}

/** The same to the millisecond, for times that stand on no chart. */
export function toMilliseconds(time: unknown): number | null {
  let milliseconds = NaN
  if (time instanceof Date) milliseconds = time.getTime()
  if (typeof time === 'string') milliseconds = Date.parse(withTimeZone(time))
  if (typeof time === 'number') milliseconds = time > LARGEST_TIME_IN_SECONDS ? time : time * 1000
  return Number.isFinite(milliseconds) ? milliseconds : null
}

/**
 * The gateway's times are UTC, also where a text leaves the zone out. Some web views read no time
 * that stands behind a blank.
 */
function withTimeZone(text: string): string {
  const isoText = text.replace(/^(\d{4}-\d\d-\d\d) /, '$1T')
  return /T\d\d:[\d:.]+$/.test(isoText) ? `${isoText}Z` : isoText
}
