/*
 * Turns prices that may be missing into texts and directions for display, with a fallback in place
 * of an error.
 */
import { pipsText } from '@/core/utils/pairs'

type MaybePrice = number | null | undefined

export function formatSpreadToPips(spread: MaybePrice, instrument = ''): string {
  return pipsText(spread, instrument)
}

/**
 * Zero is a price and is written out; missing, NaN and infinite values are not.
 */
export function formatPrice(price: MaybePrice, precision = 5): string {
  return typeof price === 'number' && Number.isFinite(price) ? price.toFixed(precision) : 'N/A'
}

export function getPriceDirection(currentPrice: MaybePrice, previousPrice: MaybePrice): 1 | -1 | 0 {
  if (currentPrice == null || previousPrice == null || currentPrice === previousPrice) return 0
  return currentPrice > previousPrice ? 1 : -1
}

/** `+0.25%`; empty where there is nothing to compare with. */
export function formatPriceChangePercent(
  currentPrice: MaybePrice,
  previousPrice: MaybePrice,
): string {
  // Zero is turned away along with a missing price, as the next line divides by it.
  if (currentPrice == null || !previousPrice) return ''
  const percent = ((currentPrice - previousPrice) / previousPrice) * 100
  // Only a rise needs its sign added; a fall from 1 to 0.9 brings its own minus.
  return `${percent > 0 ? '+' : ''}${percent.toFixed(2)}%`
}
