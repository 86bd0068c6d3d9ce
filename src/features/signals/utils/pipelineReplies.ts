/*
 * Turns loosely shaped replies of the signal pipeline into typed figures, with a default for
 * whatever is absent. A reader first finds the useful record inside its wrappers, then picks
 * fields by name, snake_case before camelCase where both are tried. The dashboard takes two steps:
 * `dashboardIn` unwraps it and `readPerformance` reads the result. `recordsIn` and
 * `explainPipelineFailure` share one failure text.
 */
import { acceptedReply } from '@/core/utils/envelopeData'
import { toNumber } from '@/core/utils/numbers'
import { isRecord } from '@/core/utils/records'
import { failureText, isTimeout, RequestError } from '@/core/utils/requestError'
import type { RawSignal } from './displaySignal'

export interface SignalPerformanceSummary {
  totalSignals: number
  successfulSignals: number
  /** Percent, as is `successRate`. */
  averageConfidence: number
  successRate: number
  topStrategy: string
}

export interface PipelineHealth {
  status: string
  activeStrategies: number
  totalSignalsGenerated: number
  successRate: number
  lastSignalTime: string | null
  performanceMetrics: { accuracy: number; precision: number; recall: number }
}

/**
 * A function, so that each caller gets an object of its own to change.
 */
export const noPerformance = (): SignalPerformanceSummary => ({
  totalSignals: 0,
  successfulSignals: 0,
  averageConfidence: 0,
  successRate: 0,
  topStrategy: '',
})

export const unknownHealth = (status = 'unknown'): PipelineHealth => ({
  status,
  activeStrategies: 0,
  totalSignalsGenerated: 0,
  successRate: 0,
  lastSignalTime: null,
  performanceMetrics: { accuracy: 0, precision: 0, recall: 0 },
})

type Reply = Record<string, unknown>

/**
 * Undefined for anything but a record inside a record, so calls can be nested and chained with
 * `??`.
 */
const inner = (reply: unknown, name: string): Reply | undefined =>
  isRecord(reply) && isRecord(reply[name]) ? reply[name] : undefined

/**
 * The first truthy number wins, so a zero does not end the search: 0 under the first name and 5
 * under the second give 5. Only when no name has one is the answer 0.
 */
const numberIn = (reply: Reply, ...names: string[]) =>
  names.map((name) => toNumber(reply[name])).find(Boolean) ?? 0

/**
 * An empty string counts as absent; undefined leaves the fallback to the caller.
 */
const textIn = (reply: Reply, ...names: string[]) =>
  names.map((name) => reply[name]).find((value) => typeof value === 'string' && value !== '') as
    string | undefined

/** The dashboard itself, out of whatever it came wrapped in. */
export function dashboardIn(reply: unknown): Reply | null {
  // Falls back to the whole reply, so `{ data: {...} }` without a `dashboard_data` comes back with
  // its wrapper.
  const found =
    inner(reply, 'dashboard_data') ?? inner(inner(reply, 'data'), 'dashboard_data') ?? reply
  return isRecord(found) ? found : null
}

/** Null when the dashboard holds no figures. */
export function readPerformance(dashboard: Reply): SignalPerformanceSummary | null {
  const generation = inner(dashboard, 'signal_generation')
  // A dashboard without the nested record is read itself, but only if it reports success. With the
  // nested record the status plays no part.
  if (!generation && dashboard.status !== 'success') return null
  const figures = generation ?? dashboard
  // Confidence is scaled from a fraction, 0.756 becoming 76; the success rate is passed on as it
  // comes.
  return {
    totalSignals: numberIn(figures, 'total_signals_generated', 'totalSignals'),
    successfulSignals: numberIn(figures, 'successful_signals', 'successfulSignals'),
    averageConfidence: Math.round(
      numberIn(figures, 'average_confidence', 'averageConfidence') * 100,
    ),
    successRate: numberIn(figures, 'success_rate', 'successRate'),
    topStrategy: textIn(figures, 'top_performing_strategy', 'topStrategy') ?? '',
  }
}

export function readPipelineHealth(reply: unknown): PipelineHealth {
  // A reply that is no record is read as an empty one and gives the same values as
  // `unknownHealth()`.
  const health = inner(reply, 'data') ?? (isRecord(reply) ? reply : {})
  const metrics = inner(health, 'performance_metrics') ?? inner(health, 'performanceMetrics') ?? {}
  return {
    status: textIn(health, 'status') ?? 'unknown',
    activeStrategies: numberIn(health, 'active_strategies', 'activeStrategies'),
    totalSignalsGenerated: numberIn(health, 'total_signals_generated', 'totalSignalsGenerated'),
    successRate: numberIn(health, 'success_rate', 'successRate'),
    lastSignalTime: textIn(health, 'last_signal_time', 'lastSignalTime') ?? null,
    performanceMetrics: {
      accuracy: numberIn(metrics, 'accuracy'),
      precision: numberIn(metrics, 'precision'),
      recall: numberIn(metrics, 'recall'),
    },
  }
}

const FAILURE = 'Failed to fetch executable signals'

/** The signals of a reply, wherever a feed puts them. */
export function recordsIn(reply: unknown): RawSignal[] {
  const accepted = acceptedReply(reply, FAILURE)
  // `signals` goes before `data`, and an empty array there still wins, so `data` is then not
  // looked at.
  const found = isRecord(accepted)
    ? [accepted.signals, accepted.data].find((list) => Array.isArray(list))
    : accepted
  return Array.isArray(found) ? found.filter(isRecord) : []
}

export function explainPipelineFailure(cause: unknown): string {
  // Tested first, so that this status gets its own hint and not the general text.
  if (cause instanceof RequestError && cause.status === 503) {
    return 'Signal pipeline unavailable. Check that SPS is running.'
  }
  return isTimeout(cause)
    ? 'Request timeout while loading executable signals.'
    : failureText(cause, FAILURE)
}
