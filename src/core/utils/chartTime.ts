/** A time on a chart: whole UTC seconds. */
export type ChartTime = number

const LARGEST_TIME_IN_SECONDS = 1e12

/** Reads seconds, milliseconds, dates and ISO texts; null for what is no time. */
export function toChartTime(time: unknown): ChartTime | null {
  if (time instanceof Date) return toChartTime(time.getTime() / 1000)
  if (typeof time === 'string') return toChartTime(Date.parse(withTimeZone(time)) / 1000)
  if (typeof time !== 'number' || !Number.isFinite(time)) return null
  return Math.floor(time > LARGEST_TIME_IN_SECONDS ? time / 1000 : time)
}

/** The gateway's times are UTC, also where a text leaves the zone out. */
function withTimeZone(text: string): string {
  return /[T ]\d\d:[\d:.]+$/.test(text) ? `${text}Z` : text
}
