/*
 * Turns the gateway's replies on a trade opportunity into two fixed shapes, a technical bias and
 * an audit. Both readers first pass the body through acceptedReply, which throws on a failure
 * reply, and then check each field's type. A missing or odd field therefore ends as null, a
 * default or no row.
 */
import { acceptedReply } from '@/core/utils/envelopeData'
import { toNumber } from '@/core/utils/numbers'
import { isRecord } from '@/core/utils/records'

export interface TechnicalBias {
  /** From 0, all bearish, to 100; null when the gateway gave none. */
  score: number | null
  /**
   * Holds a row only for indicators that the reply contains, in the order RSI, MACD, Stoch.
   */
  indicators: { name: string; reading: string }[]
}

export type VerdictTone = 'pass' | 'caution' | 'fail'

export interface OpportunityAudit {
  verdict: string
  tone: VerdictTone
  blockers: string[]
  needsOverride: boolean
  /** Percent. */
  confidence: number | null
  takeProfit: number | null
  stopLoss: number | null
}

type Reply = Record<string, unknown>

/**
 * Gives undefined for anything that is not a record, so calls can be nested without checks in
 * between.
 */
const partOf = (reply: unknown, name: string): Reply | undefined =>
  isRecord(reply) && isRecord(reply[name]) ? reply[name] : undefined

const wordOf = (value: unknown) => (typeof value === 'string' && value ? value : 'Neutral')

export function readBias(body: unknown): TechnicalBias {
  const reply = acceptedReply(body, 'Failed to fetch insights')
  const score = toNumber(isRecord(reply) ? reply.sentiment_score : null)
  const indicators = partOf(reply, 'indicators')
  const [rsi, macd, stoch] = ['rsi', 'macd', 'stoch'].map((name) => partOf(indicators, name))
  return {
    score: score === null ? null : Math.min(Math.max(score, 0), 100),
    indicators: [
      rsi && { name: 'RSI (14)', reading: toNumber(rsi.current_value)?.toFixed(1) ?? 'N/A' },
      macd && { name: 'MACD', reading: wordOf(macd.signal) },
      stoch && { name: 'Stoch', reading: wordOf(stoch.signal) },
    ].filter((row) => row !== undefined),
  }
}

/**
 * Keys are upper case because the verdict is raised before the lookup. Words not listed, AGAINST
 * among them, come out as "fail".
 */
const tones: Record<string, VerdictTone> = { PROCEED: 'pass', FOR: 'pass', CAUTION: 'caution' }

export function readAudit(body: unknown): OpportunityAudit {
  const reply = acceptedReply(body, 'Opportunity analysis failed')
  const audit = isRecord(reply) ? reply : {}
  // A reply without a verdict is no permission to trade.
  const verdict = typeof audit.verdict === 'string' && audit.verdict ? audit.verdict : 'AGAINST'
  const veto = partOf(partOf(audit, 'co_pilot'), 'veto_decision')
  // The gateway sends a share of 1, turned into percent below: 0.734 becomes 73.4.
  const confidence = toNumber(veto?.confidence_score)
  // The order is the precedence: exits in force, then proposed ones, then those on the reply
  // itself.
  const exits = [partOf(audit, 'effective_exits'), partOf(audit, 'proposed_exits'), audit]
  // Tries all names on one level before going to the next. find(Boolean) passes over 0 as well as
  // null, so a price of 0 counts as no exit.
  const exitOf = (...names: string[]) =>
    exits.flatMap((level) => names.map((name) => toNumber(level?.[name]))).find(Boolean) ?? null
  return {
    verdict,
    tone: tones[verdict.toUpperCase()] ?? 'fail',
    blockers: Array.isArray(audit.blockers)
      ? audit.blockers.filter((text) => typeof text === 'string')
      : [],
    needsOverride: partOf(audit, 'soft_gate')?.requires_override === true,
    confidence: confidence === null ? null : confidence * 100,
    takeProfit: exitOf('target_price', 'take_profit'),
    stopLoss: exitOf('stop_loss'),
  }
}
