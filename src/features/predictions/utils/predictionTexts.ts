/*
 * Turns forecast values into the texts, icons and class names that a view shows. Each function
 * copes with a missing value: texts fall back to a dash, a tone to undefined, a regime to a
 * neutral view and a confidence to the lowest class.
 */
import { priceText } from '@/core/utils/pairs'
import type { PricePrediction } from '@/core/services/api/predictions'

/**
 * Takes a share from 0 to 1, so 0.734 reads 73%. A real 0 gives 0%, not the dash.
 */
export const percentText = (share: number | null | undefined) =>
  share === null || share === undefined ? '—' : `${Math.round(share * 100)}%`

/** +0.12%, -0.03%, 0.00% */
export function changeText(change: number | null | undefined): string {
  if (change === null || change === undefined) return '—'
  // A minus comes from toFixed() itself; only the plus has to be added.
  return `${change > 0 ? '+' : ''}${change.toFixed(2)}%`
}

export const forecastPrice = (price: number | null | undefined, symbol: string) =>
  priceText(price, symbol, '—')

export function toneOf(prediction: PricePrediction | null | undefined): 'good' | 'bad' | undefined {
  if (prediction?.isBullish) return 'good'
  return prediction?.isBearish ? 'bad' : undefined
}

const regimes: Record<string, { icon: string; tone: string; description: string }> = {
  BULL: {
    icon: 'arrow_upward',
    tone: 'bull',
    description: 'Strong upward momentum with high confidence predictions',
  },
  BEAR: {
    icon: 'arrow_downward',
    tone: 'bear',
    description: 'Downward pressure with moderate confidence levels',
  },
  SIDEWAYS: {
    icon: 'remove',
    tone: 'sideways',
    description: 'Consolidation phase with mixed signals',
  },
}

/**
 * Keys must match exactly, capitals included: 'bull' ends up as unclassified, just like no regime
 * at all.
 */
export const regimeView = (regime = '') =>
  regimes[regime] ?? {
    icon: 'remove',
    tone: 'unclassified',
    description: 'Market conditions being analyzed',
  }

/**
 * Both thresholds belong to the higher class: 0.85 is high, 0.75 is medium, 0.74 is low.
 */
export function confidenceClass(confidence: number | null | undefined): string {
  if ((confidence ?? 0) >= 0.85) return 'high-confidence'
  return (confidence ?? 0) >= 0.75 ? 'medium-confidence' : 'low-confidence'
}
