/*
 * Pulls a formula and a list of indicators out of an assistant's reply, and labels single
 * indicators for display. The two blocks are read independently, so a reply may offer either one
 * or both. A list that can't be parsed is reported by a flag instead of an exception.
 */
import { sanitizeLogicExpression } from '@/core/utils/conditionLanguage/sanitizeLogicExpression'
import { isRecord } from '@/core/utils/records'
import {
  parseLenientJson,
  taggedBlock,
  withoutCodeFence,
} from '@/features/assistant/utils/replyTags'

export interface CopilotSuggestion {
  indicators?: unknown[]
  formula: string
  isListUnreadable: boolean
}

/** What a reply offers to put into the form, if anything. */
export function readSuggestion(reply: string): CopilotSuggestion | undefined {
  const expression = taggedBlock(reply, { name: 'EXPRESSION', anyCase: true, shownAs: 'code' })
  const formula = sanitizeLogicExpression(withoutCodeFence(expression ?? ''))
  const list = taggedBlock(reply, { name: 'INDICATORS', anyCase: true, shownAs: 'code' })
  const indicators = list === undefined ? undefined : parseIndicatorsPayload(list)
  // Tells a list that was sent but couldn't be read from one that wasn't sent: the tag must occur
  // twice, with anything between, line breaks included.
  const isListUnreadable = !indicators && /\[INDICATORS\][^]*\[INDICATORS\]/.test(reply)
  // An empty array is truthy, so an empty list still counts as a suggestion.
  if (!formula && !indicators && !isListUnreadable) return undefined
  return { indicators, formula, isListUnreadable }
}

/** The list in the block, whatever prose or record is wrapped around it. */
function parseIndicatorsPayload(payload: string): unknown[] | undefined {
  const text = withoutCodeFence(payload)
  if (!text) return undefined
  try {
    // Greedy, from the first bracket to the last: `Try [{"name":"RSI"}] now` yields
    // `[{"name":"RSI"}]`. Text without brackets is parsed whole.
    const value = parseLenientJson(/\[[^]*\]/.exec(text)?.[0] ?? text)
    const list = isRecord(value) ? value.indicators : value
    return Array.isArray(list) ? (list as unknown[]) : undefined
  } catch (error) {
    console.warn('[StrategyAI] Failed to parse [INDICATORS] payload:', error, payload)
    return undefined
  }
}

export function indicatorLabel(indicator: unknown): string {
  if (!isRecord(indicator)) return String(indicator)
  const { name, type, parameters } = indicator
  const settings = Object.entries(isRecord(parameters) ? parameters : {})
    .map(([key, value]) => `${key}=${String(value)}`)
    .join(', ')
  const title = [name, type].find((text) => typeof text === 'string') ?? ''
  // A name "RSI" with a period of 14 gives "RSI (period=14)"; without parameters the brackets are
  // dropped too.
  return `${String(title)}${settings && ` (${settings})`}`
}
