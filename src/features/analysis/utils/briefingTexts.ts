/*
 * Words the parts of a chart briefing for display: regimes, key levels, bias tones, pip distances,
 * age and zones. The functions keep no state and depend on the instrument for decimals and pip
 * size. Missing values end as a dash, an empty text or null, depending on the function.
 */
import { pipSize, priceDecimals, priceText } from '@/core/utils/pairs'
import type { ChartZones, KeyLevel } from './chartBriefing'

/**
 * Raises a letter that follows neither a letter nor a digit and leaves the rest alone, so "1h"
 * stays "1h".
 */
const capitalized = (text: string) =>
  text.replaceAll('_', ' ').replace(/(?<![a-z0-9])[a-z]/gi, (letter) => letter.toUpperCase())

/** trending_up reads as Trending Up, BULL stays as it is. */
export const regimeLabel = (regime: string) => capitalized(regime) || '—'

/**
 * Lowered first, since capitalized would leave SUPPORT in capitals; this way it reads Support.
 */
export const levelType = ({ type }: KeyLevel) => capitalized(type.toLowerCase())

/**
 * A source that is neither a swing nor fibonacci is labelled Pivot.
 */
export function levelSource({ source }: KeyLevel): string {
  if (/^swing_(high|low)$/i.test(source)) return 'Swing'
  return source.toLowerCase() === 'fibonacci' ? 'Fib' : 'Pivot'
}

/** In whole pips: a level is no sharper than that. */
export const levelPrice = ({ price }: KeyLevel, instrument: string) =>
  price?.toFixed(priceDecimals(instrument) - 1) ?? '—'

export type Tone = 'good' | 'bad' | 'warning'

const tones: Record<string, Tone> = {
  buy: 'good',
  sell: 'bad',
  neutral: 'warning',
  wait: 'warning',
}

export const biasTone = (bias: string): Tone | undefined => tones[bias.toLowerCase()]

/** +12.3 pips */
export function signedPips(difference: number | null, instrument: string): string {
  if (difference === null) return '—'
  // A minus comes with the number itself; zero gets no sign. With a pip of 0.01, a difference of
  // 0.123 reads +12.3 pips.
  return `${difference > 0 ? '+' : ''}${(difference / pipSize(instrument)).toFixed(1)} pips`
}

/** How long ago a briefing was written: 5m, 1.5h, 72h. Empty without a valid time. */
export function briefingAge(generatedAt: string, now: number): string {
  // Clock differences can put the time ahead of now, hence the floor of 0. An invalid time stays
  // NaN through Math.max, so the next line catches it.
  const minutes = Math.max(0, Math.round((now - Date.parse(generatedAt)) / 60_000))
  if (Number.isNaN(minutes)) return ''
  if (minutes < 60) return `${minutes}m`
  // 90 minutes give 1.5h and 120 give 2h, but 61 give 1.0h.
  return `${(minutes / 60).toFixed(minutes % 60 === 0 ? 0 : 1)}h`
}

export function zoneTexts({ entry, invalidation, target, patternFocus }: ChartZones, pair: string) {
  const price = (value: number | null) => priceText(value, pair)
  // One bound is enough; the other then shows as a dash.
  const hasBand = entry.low !== null || entry.high !== null
  // Compared with null so that a price of 0 would still show. A missing price leaves false, which
  // the filter below removes along with an empty label.
  const targetTexts = [target.price !== null && price(target.price), target.label]
  return [
    {
      label: 'Entry zone',
      value: hasBand ? `${price(entry.low)} to ${price(entry.high)}` : entry.hint || null,
    },
    {
      label: 'Invalidation',
      value: priceText(invalidation.price, pair, invalidation.hint) || null,
    },
    { label: 'Target zone', value: targetTexts.filter(Boolean).join(' · ') || null },
    { label: 'Pattern focus', value: patternFocus || 'None' },
  ]
}
