import { readTokens } from './tokens'

/** The names that a formula reads: prices, outputs of indicators, and what nobody knows. */
export function formulaVariables(formula: string): string[] {
  const names = readTokens(formula).tokens.filter((token) => token.role === 'variable')
  return [...new Set(names.map((token) => token.text))]
}
