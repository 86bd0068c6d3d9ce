/*
 * Words for a single signal: its confidence, price, pair and age. Both age texts get whole minutes
 * from `minutesSince`, rule out null, and then test limits from the smallest up, so the order of
 * those tests matters. A text does not age by itself: the caller passes `now` and must ask again.
 */
import { toChartTime } from '@/core/utils/chartTime'
import { priceText } from '@/core/utils/pairs'
import type { DisplaySignal } from './displaySignal'

const MINUTE_MS = 60_000

export type ConfidenceLevel = 'high' | 'medium' | 'low'

const levelDescriptions: Record<ConfidenceLevel, string> = {
  high: 'High confidence - Strong signal reliability',
  medium: 'Medium confidence - Moderate signal reliability',
  low: 'Low confidence - Weak signal reliability',
}

/**
 * Both borders belong to the higher level: 80 is high, 60 is medium, 59.9 is low.
 */
export function confidenceLevel(percent: number): ConfidenceLevel {
  if (percent >= 80) return 'high'
  return percent >= 60 ? 'medium' : 'low'
}

export function describeConfidence(percent: number): string {
  // The level comes from the exact value and only the number is rounded, so 79.5 reads '80%' with
  // medium confidence.
  return `Confidence: ${Math.round(percent)}% - ${levelDescriptions[confidenceLevel(percent)]}`
}

export const directionIcons = { BUY: 'trending_up', SELL: 'trending_down', HOLD: 'remove' }

/**
 * A price of 0 means that there is none and shows as 'N/A'.
 */
export const signalPriceText = (price: number, symbol: string) =>
  priceText(price || null, symbol, 'N/A')

export const instrumentOf = ({ symbol, pair }: DisplaySignal) => symbol || pair || '—'

/** A text, or milliseconds. */
type Time = string | number

/** Whole minutes since then; null for what is no time. */
function minutesSince(timestamp: Time, now: Date): number | null {
  const seconds = toChartTime(timestamp)
  // Rounded down: 3599 seconds are 59 minutes. A time ahead of `now` gives a negative number,
  // which both age texts show as now.
  return seconds === null ? null : Math.floor((now.getTime() - seconds * 1000) / MINUTE_MS)
}

/**
 * Both callers have ruled out an unreadable time before, so the 0 only satisfies the type.
 */
const dateText = (timestamp: Time, options: Intl.DateTimeFormatOptions) =>
  new Date((toChartTime(timestamp) ?? 0) * 1000).toLocaleString('en-US', {
    month: 'short',
    day: 'numeric',
    ...options,
  })

/** "5m ago"; after a week the date and time. */
export function ageText(timestamp: Time, now: Date): string {
  const minutes = minutesSince(timestamp, now)
  // An unreadable text is shown as it stands, an empty one as 'N/A'.
  if (minutes === null) return String(timestamp || 'N/A')
  if (minutes < 1) return 'Just now'
  if (minutes < 60) return `${minutes}m ago`
  if (minutes < 24 * 60) return `${Math.floor(minutes / 60)}h ago`
  if (minutes < 7 * 24 * 60) return `${Math.floor(minutes / (24 * 60))}d ago`
  return dateText(timestamp, { hour: '2-digit', minute: '2-digit' })
}

/** "5m"; after a day the date. */
export function shortAgeText(timestamp: string, now: Date): string {
  const minutes = minutesSince(timestamp, now)
  if (minutes === null) return 'N/A'
  if (minutes < 1) return 'now'
  if (minutes < 60) return `${minutes}m`
  // Without further options the date has month and day only, such as 'Mar 5'.
  return minutes < 24 * 60 ? `${Math.floor(minutes / 60)}h` : dateText(timestamp, {})
}
