/*
 * Checks a condition in steps and reports the first fault as a text for the user. The formula is
 * cleaned first, so stray direction words don't count; then come the brackets, the called names
 * and finally the tokens with their grammar.
 */
import { grammarFault } from './grammar'
import { sanitizeLogicExpression } from './sanitizeLogicExpression'
import { CONDITION_FUNCTIONS, readTokens } from './tokens'

export type LogicCheck = { valid: true; error?: undefined } | { valid: false; error: string }

/** Whether a formula has the form of a condition. Names of variables are not looked up. */
export function validateLogicLocally(text: string | null | undefined): LogicCheck {
  const formula = sanitizeLogicExpression(text)
  // The order decides the message: `rsi(close` is reported for its open bracket, not for the
  // unsupported function.
  const error = formula
    ? (bracketFault(formula) ?? functionFault(formula) ?? syntaxFault(formula))
    : 'Logic expression is required'
  return error ? { valid: false, error } : { valid: true }
}

function bracketFault(formula: string): string | undefined {
  let depth = 0
  for (const character of formula) {
    if (character === '(') depth++
    if (character === ')' && --depth < 0) return 'Syntax error: unmatched )'
  }
  return depth ? 'Syntax error: unmatched (' : undefined
}

function functionFault(formula: string): string | undefined {
  // The words of the language may stand before a bracket, as in `NOT (close > open)`. That
  // `true(1)` is no call is left to the grammar.
  const callable = ['and', 'or', 'not', 'true', 'false', ...CONDITION_FUNCTIONS]
  for (const [, word = ''] of formula.matchAll(/(?<!\w)([A-Za-z_]\w*)\s*\(/g)) {
    if (!callable.includes(word.toLowerCase())) {
      return `Unsupported function call '${word}'. Supported: prev(), crosses_above(), crosses_below().`
    }
  }
}

function syntaxFault(formula: string): string | undefined {
  const { tokens, fault } = readTokens(formula)
  const description = fault ?? grammarFault(tokens)
  return description && `Syntax error: ${description}`
}
