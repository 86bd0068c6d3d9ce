/*
 * Describes the gateway's summary and holds the pure functions around it: a check over its cards,
 * the building of an events card from the user's calendar, and the look of a status. A built card
 * has the same shape as the gateway's, so whoever reads a summary need not know where its events
 * came from.
 */
import type { EconomicEvent, EventFigure } from '@/features/market-data/utils/economicEvents'

export type CardStatus = 'healthy' | 'error' | 'loading'

interface Card {
  /** Usually a `CardStatus`. */
  status?: string
}

/** The gateway's six cards about one instrument; any of them and any figure can be missing. */
export interface DashboardSummary {
  signal_quality?: Card & { accuracy?: number | string; trend?: string }
  risk_level?: Card & { level?: string; positions?: number; margin?: string }
  economic_events?: Card & { total?: number; high_impact?: number; events?: EventItem[] }
  market_sentiment?: Card & {
    score?: number
    bullish?: number
    bearish?: number
    trend?: string
    sentiment?: string
    confidence?: number
  }
  active_strategies?: Card & { count?: number; win_rate?: string; pnl?: string }
  signal_strength?: Card & { strength?: string; accuracy?: string; signals?: number }
}

export interface EventItem {
  id: string
  title: string
  country: string
  currency: string
  date: string
  time: string
  /** In upper case. */
  impact: string
  actual: number | null
  forecast: number | null
  previous: number | null
  description: string | null
}

/**
 * The compiler rejects a name that is no card here, but does not notice a missing one; a new card
 * has to be added by hand to count in the health check.
 */
const CARDS = [
  'signal_quality',
  'risk_level',
  'economic_events',
  'market_sentiment',
  'active_strategies',
  'signal_strength',
] as const satisfies (keyof DashboardSummary)[]

const EVENTS_SHOWN = 3

export function areAllCardsHealthy(summary: DashboardSummary | null): boolean {
  // A null summary or a missing card has no status and so counts as not healthy.
  return CARDS.every((card) => summary?.[card]?.status === 'healthy')
}

/** What the economic events card shows of the calendar. */
export function buildEventsCard(calendar: {
  events: EconomicEvent[]
  todayEvents: EconomicEvent[]
  highImpactCount: number
}): DashboardSummary['economic_events'] {
  // The total counts all events of the calendar, the list only the first three of today's: four
  // events today read as total 4 beside three items.
  return {
    total: calendar.events.length,
    high_impact: calendar.highImpactCount,
    events: calendar.todayEvents.slice(0, EVENTS_SHOWN).map(toEventItem),
    status: 'healthy',
  }
}

function toEventItem(event: EconomicEvent): EventItem {
  const { id, title, country, currency, date, impact, forecast, previous, description } = event
  return {
    id,
    title,
    country,
    currency: currency || 'USD',
    date,
    time: date,
    impact: impact.toUpperCase(),
    actual: null,
    forecast: leadingNumber(forecast),
    previous: leadingNumber(previous),
    description,
  }
}

/** The number in "1.5%". */
function leadingNumber(figure: EventFigure): number | null {
  // parseFloat stops at the first character that does not fit, so "1.5%" gives 1.5. null, the
  // number 0 and "n/a" all end as null.
  const number = Number.parseFloat(String(figure || ''))
  return Number.isNaN(number) ? null : number
}

const statusLooks: Partial<Record<string, { color: string; icon: string }>> = {
  healthy: { color: 'text-green-500', icon: '✅' },
  error: { color: 'text-red-500', icon: '❌' },
  loading: { color: 'text-yellow-500', icon: '⏳' },
} satisfies Record<CardStatus, object>

export function getStatusColor(status: string): string {
  // A status outside the three known ones, such as 'degraded', gets the neutral grey.
  return statusLooks[status]?.color ?? 'text-gray-500'
}

export function getStatusIcon(status: string): string {
  return statusLooks[status]?.icon ?? '❓'
}
