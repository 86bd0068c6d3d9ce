import { toNumber } from '@/core/utils/numbers'
import type { OptimizationResult } from './optimizationJob'

export interface MetricRow {
  key: string
  label: string
  before: string
  after: string
  /** Such as "+12.5%", or a dash. */
  delta: string
  trend: 'better' | 'worse' | 'same'
}

const MOST_ROWS = 10
const FRACTIONS = /win_rate|drawdown|return/i
const COUNTS = /trades$/i
const BETTER_WHEN_LOWER = /drawdown/i
const PERCENTS = /_pct$/i
/** Up to here such a figure is a fraction, beyond it a percent number. */
const LARGEST_FRACTION = 1.5

export function metricRows(result: OptimizationResult): MetricRow[] {
  const before = result.original_metrics ?? result.baseline_metrics ?? {}
  const after = result.optimized_metrics ?? result.best_metrics ?? {}
  // Only a win rate tells for certain: 0.85 can be a small drawdown in percent or a ruinous share.
  const hasPercents = [before, after].some(
    ({ win_rate }) => (toNumber(win_rate) ?? 0) > LARGEST_FRACTION,
  )
  const keys = new Set([...Object.keys(before), ...Object.keys(after)])
  return [...keys].slice(0, MOST_ROWS).map((key) => {
    const [old, now] = [toNumber(before[key]), toNumber(after[key])]
    const change = toNumber(result.improvement?.[key]) ?? changeInPercent(old, now)
    const formatted = formatterFor(key, [old, now], hasPercents)
    return {
      key,
      label: formatMetricLabel(key),
      before: formatted(before[key]),
      after: formatted(after[key]),
      delta: change === null ? '—' : `${change > 0 ? '+' : ''}${change.toFixed(1)}%`,
      trend: trendOf(key, old, now, change),
    }
  })
}

function formatMetricLabel(key: string): string {
  return key.replaceAll('_', ' ').replace(/\b[a-z]/g, (letter) => letter.toUpperCase())
}

function changeInPercent(old: number | null, now: number | null): number | null {
  return old && now !== null ? ((now - old) / Math.abs(old)) * 100 : null
}

function trendOf(
  key: string,
  old: number | null,
  now: number | null,
  change: number | null,
): MetricRow['trend'] {
  // More trades are neither good nor bad.
  if (COUNTS.test(key)) return 'same'
  const isLowerBetter = BETTER_WHEN_LOWER.test(key)
  // A drawdown counts by its size: some engines write it as a loss.
  const sizeOf = isLowerBetter ? Math.abs : Number
  const rise = old === null || now === null ? (change ?? 0) : sizeOf(now) - sizeOf(old)
  if (rise === 0) return 'same'
  const isGain = isLowerBetter ? rise < 0 : rise > 0
  return isGain ? 'better' : 'worse'
}

/** Both figures of a row are written in one way. */
function formatterFor(key: string, values: (number | null)[], hasPercents: boolean) {
  const size = Math.max(...values.map((value) => Math.abs(value ?? 0)))
  const isPercent = PERCENTS.test(key)
  const isFraction = !isPercent && !hasPercents && FRACTIONS.test(key) && size <= LARGEST_FRACTION
  const decimals = COUNTS.test(key) ? 0 : decimalsFor(size)
  return (value: unknown): string => {
    if (value === null || value === undefined || value === '') return '—'
    const number = toNumber(value)
    if (number === null) return typeof value === 'string' ? value : JSON.stringify(value)
    if (isFraction) return `${(number * 100).toFixed(1)}%`
    return `${number.toFixed(decimals)}${isPercent ? '%' : ''}`
  }
}

function decimalsFor(size: number): number {
  if (size >= 1000) return 0
  return size >= 10 ? 2 : 3
}
