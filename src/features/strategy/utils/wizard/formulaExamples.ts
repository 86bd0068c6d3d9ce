/*
 * Offers example formulas that fit the indicators chosen in the form. Without indicators a fixed
 * set is returned; otherwise the examples are built from the indicators' presets, with both
 * combined entries ahead of the single ones.
 */
import type { RuleAction, StrategyEditorForm } from './editorForm'
import { buildCombinedPresetLogic, getIndicatorPresetParts } from './presets'

export interface FormulaExample {
  logic: string
  description: string
}

/**
 * Applies to the built examples; the fixed set is returned as it is.
 */
const MOST_EXAMPLES = 6

const fallbackConditionExamples: readonly FormulaExample[] = [
  {
    logic: 'rsi_value_0 < 30 AND close > ema_value_1',
    description: 'Buy when RSI (indicator 0) is oversold and price is above EMA (indicator 1)',
  },
  {
    logic: 'crosses_above(rsi_value_0, 30)',
    description: 'Buy when RSI crosses above 30 (using crosses_above)',
  },
  {
    logic: 'close > bb_upper_0 AND prev(close) <= prev(bb_upper_0)',
    description: 'Buy breakout above Bollinger Upper Band (indicator 0) with prev()',
  },
]

export function formulaExamples(
  parameters: StrategyEditorForm['parameters'],
): readonly FormulaExample[] {
  const { indicators } = parameters
  if (!indicators.length) return fallbackConditionExamples
  const combined = (action: RuleAction, side: string) => ({
    logic: buildCombinedPresetLogic(indicators, action, 'entry', parameters),
    description: `Combined ${side} (${action}) entry preset from selected indicators`,
  })
  // Single presets are taken for the long side only; the short side appears just in its combined
  // formula.
  const single = getIndicatorPresetParts(indicators, 'BUY').map(({ label, logic }) => ({
    logic,
    description: `${label} Long entry preset`,
  }))
  // Empty formulas are dropped before the cut, so they don't use up any of the six places. With
  // both combined formulas present, four single ones fit.
  return [combined('BUY', 'Long'), combined('SELL', 'Short'), ...single]
    .filter(({ logic }) => logic)
    .slice(0, MOST_EXAMPLES)
}
