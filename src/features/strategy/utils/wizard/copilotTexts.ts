/*
 * Holds the fixed wording for an assistant that helps with indicators, entry formulas and exit
 * formulas, and describes the context it is given. The context is untyped, so each value is
 * checked before it is shown, and what is missing or malformed yields no text. The focused rule's
 * side is worked out once and reused by the summary.
 */
import { isRecord } from '@/core/utils/records'
import type { ReplyTag } from '@/features/assistant/utils/replyTags'

/**
 * How the tagged blocks of a reply are shown: the formula as code, the indicator list as a pill
 * with a fixed caption instead of its contents.
 */
export const replyTags: readonly ReplyTag[] = [
  { name: 'EXPRESSION', shownAs: 'code' },
  { name: 'INDICATORS', shownAs: { pill: 'Suggested Indicators configuration list' } },
]

export const copilotTexts = {
  indicators: {
    badge: 'Indicator Guide',
    welcome:
      'I can help you choose the right technical indicators, explain their parameters, and suggest coherent settings.',
    prompts: [
      'Which indicators are best for trend trading?',
      'Suggest parameters for volatile pairs (e.g. EUR/JPY)',
      'Explain how MACD and RSI confirm each other',
    ],
  },
  entry: {
    badge: 'Entry Formula',
    welcome:
      'I already see your indicators and suggested entry clauses. Ask me to draft or refine the focused entry formula — Action stays in the dropdown.',
    prompts: [
      'Draft an entry formula from my suggested clauses',
      'Combine my indicators with AND for a long entry',
      'Simplify my current entry formula',
    ],
  },
  exit: {
    badge: 'Exit Formula',
    welcome:
      'I already see your indicators, available variables, and suggested exit clauses. Ask me to draft or refine the focused exit formula.',
    prompts: [
      'Draft an exit formula from my suggested clauses',
      'Write a mean-reversion exit for my indicators',
      'Improve my current exit formula',
    ],
  },
} as const

/**
 * Counted in characters, without the ellipsis that follows a cut.
 */
const LONGEST_FORMULA = 42

/**
 * Falls back to an empty record, so callers can destructure the result without a check of their
 * own.
 */
const focusedCondition = ({ focused_condition: rule }: Record<string, unknown>) =>
  isRecord(rule) ? rule : {}

/** Such as "BUY" for an entry or "Close Long" for an exit. */
export function focusedRule(context: Record<string, unknown>): string | undefined {
  const { action, side_label: side } = focusedCondition(context)
  // The side label goes first, so an exit reads "Close Long" and not its bare action. An empty
  // label is skipped in favour of the action.
  return [side, action].find((text): text is string => typeof text === 'string' && text !== '')
}

/** What the assistant knows before the first question, in a few words each. */
export function contextSummary(context: Record<string, unknown>): string[] {
  const { logic } = focusedCondition(context)
  const focused = focusedRule(context)
  // The insertable variables take precedence even when their list is empty; the available ones
  // count only if the first are null or absent.
  const variables = context.insertable_variables ?? context.available_variables
  const clauses = context.suggested_clauses
  const chips: string[] = []
  if (focused) chips.push(`Focused: ${focused}`)
  if (typeof logic === 'string' && logic) {
    // A formula of 42 characters is shown whole; one of 50 is cut to its first 42 and gets the
    // ellipsis.
    const isLong = logic.length > LONGEST_FORMULA
    chips.push(`Logic: ${logic.slice(0, LONGEST_FORMULA)}${isLong ? '…' : ''}`)
  }
  if (Array.isArray(variables) && variables.length) {
    chips.push(`${variables.length} variables available`)
  }
  if (Array.isArray(clauses) && clauses.length) chips.push(`${clauses.length} suggested clauses`)
  return chips
}
