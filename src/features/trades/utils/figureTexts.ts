import { toNumber } from '@/core/utils/numbers'

/** Two decimals; no ratio is exactly zero but one that isn't known. */
export function formatRatio(ratio: unknown): string {
  const number = toNumber(ratio)
  return number ? number.toFixed(2) : 'N/A'
}
