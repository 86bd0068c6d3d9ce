/*
 * Gathers a job's result into the texts, facts and rows that a summary shows. Metric rows are
 * built first, because their trends decide whether the headline speaks of an improvement. The
 * remaining helpers each read one loosely typed part of the result and give an empty text or list
 * where it is missing. Parameter changes are found by flattening both strategies into paths and
 * comparing the values as text.
 */
import { isRecord } from '@/core/utils/records'
import { metricRows, type MetricRow } from './metricRows'
import type { OptimizationJob, OptimizationResult } from './optimizationJob'

export interface OptimizationSummary {
  headline: string
  improved: boolean
  facts: { label: string; value: string | number | undefined }[]
  metricRows: MetricRow[]
  recommendations: string[]
  plateauText: string
  paramChanges: ParameterChange[]
  llmSummary: string
  llmNotes: string[]
  llmFailureModes: string[]
}

interface ParameterChange {
  path: string
  before: string
  after: string
}

const MOST_CHANGES = 12
const MOST_NOTES = 8
/**
 * Counts the keys in a path: a value under four keys is kept, an object or list there is dropped.
 */
const DEEPEST_LEVEL = 4

/** What a run found, in the user's words. */
export function buildOptSummary(job: OptimizationJob): OptimizationSummary | null {
  // A failed job with only an error still gets a summary, built from an empty result.
  if (!job.result && !job.error) return null
  const result = job.result ?? {}
  const rows = metricRows(result)
  // One better row is enough, even if others got worse.
  const improved = rows.some(({ trend }) => trend === 'better')
  const reason = result.convergence_reason
  const facts: { label: string; value: string | number | undefined }[] = [
    { label: 'Strategy', value: job.strategy_name || result.optimized_strategy?.name },
    { label: 'Iterations', value: result.iterations ?? result.tests_run },
    { label: 'Stopped', value: reason },
    { label: 'Saved as', value: result.saved_strategy_id },
  ]
  // The filter on facts tests for undefined and empty text, not for falsy values, so 0 iterations
  // would still be shown.
  return {
    headline: headline(job, improved) + (reason ? ` (${reason})` : ''),
    improved,
    facts: facts.filter(({ value }) => value !== undefined && value !== ''),
    metricRows: rows,
    recommendations: textsIn(result.recommendations),
    plateauText: plateauText(result.plateau_summary),
    paramChanges: parameterChanges(result),
    ...debrief(result),
  }
}

function headline({ status }: OptimizationJob, improved: boolean): string {
  if (status === 'failed') return 'Optimization did not complete successfully.'
  return improved
    ? 'Optimization finished — some metrics improved vs baseline.'
    : 'Optimization finished — no clear metric improvement vs baseline.'
}

function plateauText(summary: unknown): string {
  if (typeof summary === 'string') return summary
  return isRecord(summary) ? JSON.stringify(summary, null, 2) : ''
}

function debrief(result: OptimizationResult) {
  const told = result.strategy_llm_review ?? result.llm_review
  // The review may be wrapped in another one, and one such layer is removed. A skipped review
  // gives no notes.
  const review = told && !told.skipped ? (told.review ?? told) : {}
  const summary = typeof review.summary === 'string' ? review.summary.trim() : ''
  return {
    llmSummary: result.llm_summary?.trim() || summary,
    llmNotes: textsIn(review.notes).slice(0, MOST_NOTES),
    llmFailureModes: textsIn(review.primary_failure_modes).slice(0, MOST_NOTES),
  }
}

/**
 * Empty entries are dropped, and anything that isn't text is shown as JSON.
 */
function textsIn(list: unknown): string[] {
  if (!Array.isArray(list)) return []
  return list
    .filter(Boolean)
    .map((entry) => (typeof entry === 'string' ? entry : JSON.stringify(entry)))
}

function parameterChanges(result: OptimizationResult): ParameterChange[] {
  const before = result.original_strategy?.parameters ?? result.original_parameters
  const after = new Map(
    flattenParams(result.optimized_strategy?.parameters ?? result.optimized_parameters),
  )
  // Only paths of the original are walked, so an added parameter isn't listed. A removed one falls
  // back to its old value and drops out too. The limit comes last, so unchanged values don't use
  // it up.
  return flattenParams(before)
    .map(([path, value]) => ({ path, before: value, after: after.get(path) ?? value }))
    .filter((change) => change.after !== change.before)
    .slice(0, MOST_CHANGES)
}

/** Each number, text and flag with its path, such as "indicators.ema[0].parameters.period". */
function flattenParams(value: unknown, path: string[] = []): [string, string][] {
  if (typeof value === 'object' && value !== null) {
    if (path.length >= DEEPEST_LEVEL) return []
    const entries = Array.isArray(value) ? namedEntries(value) : Object.entries(value)
    return entries.flatMap(([key, inner]) => flattenParams(inner, [...path, key]))
  }
  // The type is tested, so 0 and false are kept, while null and empty text are left out.
  const isLeaf = ['number', 'string', 'boolean'].includes(typeof value) && value !== ''
  return isLeaf ? [[path.join('.'), String(value)]] : []
}

function namedEntries(list: unknown[]): [string, unknown][] {
  return list.map((entry, index) => {
    // The index is the place in the whole list. It keeps two indicators of one name apart, as in
    // "ema[0]" and "ema[1]"; an entry without a name becomes "[1]".
    const name = isRecord(entry) && typeof entry.name === 'string' ? entry.name : ''
    return [`${name}[${index}]`, entry]
  })
}
