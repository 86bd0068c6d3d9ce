/*
 * Checks a backtest request, rewrites it as the payload of a job, and sorts the loosely typed
 * replies into progress, completion or failure. Nothing is kept between calls, so each reply is
 * judged on its own fields. A caller gets null from the check when the request may go out, and
 * null from the reading when a reply calls for no change.
 */
import type { BacktestRequest } from '@/core/types/strategies'
import { isRecord } from '@/core/utils/records'

type Fields = Record<string, unknown>

const PROGRESS = ['SUBMITTED', 'QUEUED', 'RUNNING'] as const
export type JobProgress = (typeof PROGRESS)[number]

/** What a reply says about its job. */
export type JobReport =
  | { status: JobProgress }
  | { status: 'COMPLETED'; results: unknown }
  | { status: 'FAILED'; error: string }

/** Why a job can't be submitted. */
export function problemIn(request: BacktestRequest): string | null {
  const { start_date: start, end_date: end } = request
  if (!request.strategy_id) return 'Strategy ID is required.'
  if (!request.instrument) return 'Symbol is required.'
  if (!request.timeframe) return 'Timeframe is required.'
  if (!start || !end) return 'Start and End dates are required.'
  // Unreadable text parses to NaN, and a comparison with NaN is false. The check for NaN therefore
  // has to come before the comparison of the two days, which would let such dates through.
  const days = [Date.parse(start), Date.parse(end)] as const
  if (days.some(Number.isNaN)) return 'Invalid date format.'
  if (days[0] >= days[1]) return 'Start date must be before end date.'
  // A null amount becomes 0 and a missing one NaN; neither is above 0, so both are refused.
  return Number(request.initial_capital) > 0 ? null : 'Invalid Initial Cash amount.'
}

/** The same test that the request would ask for, in the words of the jobs. */
export const toJobPayload = (request: BacktestRequest, clientJobId: string) => ({
  strategyId: request.strategy_id,
  symbol: request.instrument,
  timeframe: request.timeframe,
  startDate: request.start_date,
  endDate: request.end_date,
  initialCash: request.initial_capital,
  parameters: request.parameters,
  clientJobId,
})

/** Null when the reply says nothing new. */
export function readJobReport(reply: Fields): JobReport | null {
  const { results, error } = reply
  const status = statusOf(reply)
  // Results win over an error in the same reply. COMPLETED without results or an error ends as
  // null, since it isn't among the progress states.
  if (status === 'COMPLETED' && results) return { status, results }
  // An error counts whatever the status says: RUNNING with an error is a failure.
  if (error || status === 'FAILED' || status === 'ERROR') {
    return { status: 'FAILED', error: failureIn(reply) }
  }
  const progress = PROGRESS.find((known) => known === status)
  return progress ? { status: progress } : null
}

const statusOf = ({ status }: Fields) => (typeof status === 'string' ? status.toUpperCase() : '')

/** The reason, with the beginning of its details. */
function failureIn(reply: Fields): string {
  const { error, message, details, stack } = reply
  const cause = isRecord(error) ? error : null
  // Empty texts pass this filter, but the search for a truthy one skips them.
  const texts = [error, message, cause?.message].filter((text) => typeof text === 'string')
  const reason =
    texts.find(Boolean) ??
    (cause ? JSON.stringify(cause) : `Backtest ended with status: ${statusOf(reply)}`)
  const more = details || cause || stack
  if (!more) return reason
  return `${reason} (${(typeof more === 'string' ? more : JSON.stringify(more)).slice(0, 100)}...)`
}
