import { toChartTime } from '@/core/utils/chartTime'
import { isRecord } from '@/core/utils/records'
import { toWebAddress } from '@/core/utils/webAddress'

/** A figure of a release, in the gateway's own form. */
export type EventFigure = string | number | null

export interface EconomicEvent {
  id: string
  title: string
  /** When it is released. */
  date: string
  country: string
  /** `high`, `medium` or `low`; the gateway knows further ones, such as `holiday`. */
  impact: string
  forecast: EventFigure
  previous: EventFigure
  actual: EventFigure
  currency: string | null
  unit: string | null
  description: string | null
  url: string | null
  source: string
  watched: boolean
}

/** How long before and after its release a watched event is followed closely. */
export const WATCH_WINDOW_MS = 1_800_000

/** The events of a calendar reply; none when it holds no list of them. */
export function readEvents(reply: unknown, watchedIds: readonly string[]): EconomicEvent[] {
  const data = isRecord(reply) ? reply.data : null
  const events = isRecord(data) ? data.events : null
  return Array.isArray(events)
    ? events.filter(isRecord).map((event) => toEvent(event, watchedIds))
    : []
}

function toEvent(event: Record<string, unknown>, watchedIds: readonly string[]): EconomicEvent {
  const first = (...fields: string[]) => {
    const value = fields.map((field) => event[field]).find(Boolean)
    return typeof value === 'string' || typeof value === 'number' ? String(value) : null
  }
  const name = first('event_name', 'title')
  const date = first('event_date', 'date')
  const currency = first('currency')
  const id = first('event_id', 'id') ?? [name ?? 'event', date ?? '', currency ?? ''].join('-')
  return {
    id,
    title: name ?? 'Unknown Event',
    date: date ?? first('event_time', 'collected_at') ?? new Date().toISOString(),
    country: first('country') ?? 'Unknown',
    impact: (first('impact_level', 'impact') ?? 'medium').toLowerCase(),
    forecast: toFigure(event.forecast),
    previous: toFigure(event.previous),
    actual: toFigure(event.actual),
    currency,
    unit: first('units', 'unit'),
    description: first('description'),
    url: toWebAddress(event.source_url),
    source: first('source') ?? 'economic_calendar',
    watched: watchedIds.includes(id),
  }
}

function toFigure(value: unknown): EventFigure {
  return typeof value === 'string' || typeof value === 'number' ? value : null
}

/** Milliseconds since the epoch; NaN, which lies in no period, for an unreadable date. */
export const timeOf = ({ date }: EconomicEvent) => (toChartTime(date) ?? NaN) * 1000

export function isPrinted(figure: EventFigure): boolean {
  return figure !== null && !['', 'N/A', '—'].includes(String(figure).trim().toUpperCase())
}

/** Whether an event's figure is about to come out or overdue. */
export function isWatchTarget(event: EconomicEvent, now: number): boolean {
  return (
    event.watched && !isPrinted(event.actual) && Math.abs(timeOf(event) - now) <= WATCH_WINDOW_MS
  )
}
