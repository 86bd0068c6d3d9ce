import { formulaVariables } from '@/core/utils/conditionLanguage/formulaVariables'
import type { FormIndicator } from './editorForm'
import { indicatorMetadata, indicatorOutputs } from './indicatorCatalogue'

export const PRICE_VARIABLES = ['open', 'high', 'low', 'close', 'volume'] as const

export const variablesOf = (name: string, position: number): string[] =>
  indicatorOutputs(name).map((output) => `${output}_${position}`)

export const indicatorVariables = (indicators: readonly FormIndicator[]): string[] =>
  indicators.flatMap(({ name }, position) => variablesOf(name, position))

const KNOWN_OUTPUTS = new Set(indicatorMetadata.flatMap(({ variables }) => variables))
const REMOVED = 'removed'

/**
 * The first variable of a formula that reads an indicator which isn't there. Other unknown names
 * are the gateway's to judge: it may know more than the editor.
 */
export function missingVariable(
  formula: string,
  indicators: readonly FormIndicator[],
): string | undefined {
  const known = new Set(indicatorVariables(indicators))
  return formulaVariables(formula).find((variable) => {
    const [, output = '', place] = /^(\w+)_(\d+|removed)$/.exec(variable) ?? []
    return place === REMOVED || (KNOWN_OUTPUTS.has(output) && !known.has(variable))
  })
}

/**
 * Lets a formula follow its indicators to their new places. A variable of a removed one gets a name
 * that nothing answers to, before another indicator moves up and silently takes its place.
 */
export function renumberFormula(
  formula: string,
  before: readonly FormIndicator[],
  after: readonly FormIndicator[],
): string {
  const renamed = new Map<string, string>()
  for (const [position, { key, name }] of before.entries()) {
    const moved = after.findIndex((indicator) => indicator.key === key)
    for (const output of indicatorOutputs(name)) {
      renamed.set(`${output}_${position}`, `${output}_${moved < 0 ? REMOVED : moved}`)
    }
  }
  return formula.replace(/\b[A-Za-z_]\w*/g, (word) => renamed.get(word) ?? word)
}
