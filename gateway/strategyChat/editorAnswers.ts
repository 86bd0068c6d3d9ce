/*
 * Writes replies for the strategy editor, each with text and, where there is something to apply, a
 * tagged formula or indicator list. The mode in the context picks the path: indicator questions
 * are matched against fixed suggestions, while entry and exit questions build formulas from the
 * clauses that the editor sends along. Without such clauses, the reply asks for an indicator
 * first.
 */
import { fieldsIn, listIn, textIn, type Fields } from '../fields'

interface Suggestion {
  when: RegExp
  text: string
  indicators: { name: string; parameters: Record<string, number> }[]
  formula: string
}

/**
 * Order matters, as the first pattern that matches wins; the last one takes any question with a
 * character in it and must stay at the end. The number that ends a name in a formula is the
 * indicator's position in the list above it: rsi_value_1 is the second entry. Reordering the
 * indicators means renumbering the formula.
 */
const SUGGESTIONS: readonly Suggestion[] = [
  {
    when: /volatil|jpy/i,
    text: 'Volatile pairs need **wider bands and slower signals**. Bollinger Bands at 2.5 deviations and an RSI over 21 candles filter most of the noise.',
    indicators: [
      { name: 'bbands', parameters: { period: 20, stddev: 2.5 } },
      { name: 'rsi', parameters: { period: 21 } },
    ],
    formula: 'close <= bb_lower_0 AND rsi_value_1 < 35',
  },
  {
    when: /macd|confirm/i,
    text: 'MACD shows whether momentum turns, RSI whether there is **room left** for the move. A crossing of MACD counts for more while RSI is still below 60.',
    indicators: [
      { name: 'macd', parameters: { fast: 12, slow: 26, signal: 9 } },
      { name: 'rsi', parameters: { period: 14 } },
    ],
    formula: 'crosses_above(macd_line_0, macd_signal_0) AND rsi_value_1 < 60',
  },
  {
    when: /./,
    text: 'For trends I would pair a **slow average** for the direction with **ADX** for its strength: trade with the average, and only while ADX is above 25.',
    indicators: [
      { name: 'ema', parameters: { period: 50 } },
      { name: 'adx', parameters: { period: 14 } },
    ],
    formula: 'close > ema_value_0 AND adx_value_1 > 25',
  },
]

/**
 * The same mark opens and closes the content, with no slash in the second one.
 */
const tagged = (tag: string, content: string) => `[${tag}]${content}[${tag}]`

/** Helps with the part of the strategy editor that is in focus; tags hand over what can be applied. */
export function answerInEditor(question: string, context: Fields): string {
  const section = fieldsIn(context.section_context)
  // This comes before the check for clauses because suggestions need none; they are for an editor
  // that may still be empty.
  if (context.mode === 'indicators') return suggestIndicators(question)
  const clauses = clausesIn(section)
  if (!clauses.length) {
    return 'There are no indicators yet, so a formula could only compare prices. Add an indicator first, then I can write one.'
  }
  const focused = textIn(fieldsIn(section.focused_condition).logic)
  return context.mode === 'exit'
    ? suggestExit(question, clauses, focused)
    : suggestEntry(question, clauses, focused)
}

function suggestIndicators(question: string): string {
  const { text, indicators, formula } = SUGGESTIONS.find(({ when }) => when.test(question))!
  const list = tagged('INDICATORS', `\n${JSON.stringify(indicators, null, 2)}\n`)
  return `${text}\n\n${list}\n\nA long entry to go with them: ${tagged('EXPRESSION', formula)}`
}

function clausesIn(section: Fields): string[] {
  // Plain strings pass whatever the action, objects only when theirs equals that of the focused
  // condition. When that condition names no action, SELL is assumed.
  const { action } = fieldsIn(section.focused_condition)
  return listIn(section.suggested_clauses)
    .filter(
      (clause) => typeof clause === 'string' || fieldsIn(clause).action === (action ?? 'SELL'),
    )
    .map((clause) => textIn(clause) || textIn(fieldsIn(clause).expression))
    .filter(Boolean)
}

function suggestEntry(question: string, clauses: string[], focused: string): string {
  if (/simpl/i.test(question)) {
    // Only upper-case operators with space around them split the formula: "close > ema_value_0 AND
    // adx_value_1 > 25" leaves "close > ema_value_0" as the suggestion.
    const parts = focused.split(/\s+(?:AND|OR)\s+/)
    if (parts.length < 2) return 'Your formula has a single condition. It can hardly be simpler.'
    return `The first condition carries most of the signal. Try it alone and see what the rest is worth: ${tagged('EXPRESSION', parts[0]!)}`
  }
  // The word boundaries keep "for" or "more" from counting as a wish for OR.
  const joint = /\bor\b/i.test(question) ? ' OR ' : ' AND '
  return `This enters when your indicators agree:\n${tagged('EXPRESSION', clauses.join(joint))}\nThe more conditions have to hold at once, the fewer trades there will be.`
}

function suggestExit(question: string, clauses: string[], focused: string): string {
  if (/improve/i.test(question) && focused) {
    // A clause counts as used when its exact text occurs in the formula. The first unused one is
    // joined with OR, so the existing exit still fires as before.
    const further = clauses.find((clause) => !focused.includes(clause))
    if (!further) return 'Your exit already listens to all of your indicators. I would leave it.'
    return `A second reason to leave protects open profits:\n${tagged('EXPRESSION', `${focused} OR ${further}`)}`
  }
  return `This leaves as soon as one of your indicators turns:\n${tagged('EXPRESSION', clauses.join(' OR '))}\nStop and target stay in force beside it.`
}
