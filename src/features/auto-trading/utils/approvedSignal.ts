/*
 * Reads a list of judged signals out of a reply and turns their fields into display values: CSS
 * classes, a local time, a confidence with two decimals and a decision. Rows are checked only for
 * being records, not for their fields, so the formatters have a dash or an "unknown" class for
 * what is absent.
 */
import { toMilliseconds } from '@/core/utils/chartTime'
import { toNumber } from '@/core/utils/numbers'
import { isRecord } from '@/core/utils/records'

/** A signal that the pipeline has judged. Every field may be missing. */
export interface ApprovedSignal {
  signal_id?: string
  created_at?: string
  timestamp?: string
  symbol?: string
  timeframe?: string
  strategy_name?: string
  strategy_id?: string
  signal_type?: string
  status?: string
  llm_decision_status?: string
  llm_action?: string
  llm_confidence?: unknown
  deterministic_approval?: { decision?: unknown }
  ta_gate?: { decision?: unknown }
  quality_contract?: unknown
  forex_agent_response?: unknown
}

export function approvedSignalsIn(reply: unknown): ApprovedSignal[] {
  // A reply of any other shape gives an empty list, not an error.
  const list: unknown[] = isRecord(reply) && Array.isArray(reply.signals) ? reply.signals : []
  return list.filter(isRecord)
}

const statusClasses: Record<string, string> = {
  EXECUTED: 'executed',
  APPROVED: 'approved-status',
  PENDING: 'pending-status',
  REJECTED: 'rejected-status',
}
const llmClasses: Record<string, string> = {
  APPROVED: 'approved',
  CONDITIONALLY_APPROVED: 'conditional',
  DENIED: 'denied',
}

export const getStatusClass = (status = '') =>
  statusClasses[status.toUpperCase()] ?? 'unknown-status'
export const getLlmStatusClass = (status = '') => llmClasses[status.toUpperCase()] ?? 'unknown'

export function formatTime({ created_at, timestamp }: ApprovedSignal): string {
  const text = created_at || timestamp
  if (!text) return '—'
  // A text that can't be read as a time is shown as it came.
  const time = toMilliseconds(text)
  return time === null ? text : new Date(time).toLocaleString()
}

/**
 * Only a value without a number gives the dash; 0 shows as 0.00.
 */
export const formatConfidence = (value: unknown) => toNumber(value)?.toFixed(2) ?? '—'

export const decisionText = (check?: { decision?: unknown }) =>
  typeof check?.decision === 'string' && check.decision ? check.decision : '—'
