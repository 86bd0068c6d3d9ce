/*
 * Keeps ready-made strategies as plain data and turns one of them into the indicators and rule
 * rows of the wizard's form. The indicators are created first, because a formula's variables carry
 * the position of their indicator in that list. Each rule's formula then goes through
 * `normalizeTemplateLogic`, which swaps readable words for those numbered variables before the row
 * is created.
 */
import {
  createIndicator,
  createRule,
  type FormIndicator,
  type RuleAction,
  type RuleRow,
} from './editorForm'
import { indicatorOutputs, normalizeIndicatorKey } from './indicatorCatalogue'

/**
 * The words in `logic` are resolved against the indicators of the same template. `sma_50` finds
 * its variable only if an average with period 50 is listed there; otherwise the word stays in the
 * formula as written.
 */
interface TemplateRule {
  action: RuleAction
  logic: string
}

export interface StrategyTemplate {
  id: string
  name: string
  description: string
  icon: string
  type: string
  indicators: readonly { name: string; parameters: Record<string, number> }[]
  entries: readonly TemplateRule[]
  /** Where the usual exits of the indicators don't fit the entries. */
  exits?: readonly TemplateRule[]
}

export const strategyTemplates: readonly StrategyTemplate[] = [
  {
    id: 'rsi-oversold',
    name: 'RSI Oversold/Overbought',
    description: 'Buys when RSI is oversold, sells when overbought',
    icon: 'show_chart',
    type: 'MEAN_REVERSION',
    indicators: [{ name: 'rsi', parameters: { period: 14 } }],
    entries: [
      { action: 'BUY', logic: 'rsi < 30' },
      { action: 'SELL', logic: 'rsi > 70' },
    ],
  },
  {
    id: 'golden-cross',
    name: 'Golden Cross',
    description: 'SMA crossover strategy - buy when fast MA crosses above slow MA',
    icon: 'timeline',
    type: 'TREND_FOLLOWING',
    indicators: [
      { name: 'sma', parameters: { period: 50 } },
      { name: 'sma', parameters: { period: 200 } },
    ],
    entries: [{ action: 'BUY', logic: 'sma_50 > sma_200' }],
    exits: [{ action: 'SELL', logic: 'sma_50 < sma_200' }],
  },
  {
    id: 'macd-momentum',
    name: 'MACD Momentum',
    description: 'Trades MACD signal line crossovers',
    icon: 'trending_up',
    type: 'MOMENTUM',
    indicators: [{ name: 'macd', parameters: { fast: 12, slow: 26, signal: 9 } }],
    entries: [
      { action: 'BUY', logic: 'macd_line > macd_signal' },
      { action: 'SELL', logic: 'macd_line < macd_signal' },
    ],
  },
  {
    id: 'bollinger-breakout',
    name: 'Bollinger Band Breakout',
    description: 'Buys when price breaks above upper band, sells below lower',
    icon: 'candlestick_chart',
    type: 'BREAKOUT',
    indicators: [{ name: 'bbands', parameters: { period: 20, stddev: 2 } }],
    entries: [
      { action: 'BUY', logic: 'close > bb_upper' },
      { action: 'SELL', logic: 'close < bb_lower' },
    ],
    exits: [
      { action: 'SELL', logic: 'close <= bb_middle' },
      { action: 'BUY', logic: 'close >= bb_middle' },
    ],
  },
]

export function templateParts(template: StrategyTemplate): {
  indicators: FormIndicator[]
  entries: RuleRow[]
  exits: RuleRow[]
} {
  const indicators = template.indicators.map(({ name, parameters }) =>
    createIndicator(name, parameters),
  )
  // Takes the type first, so that the same conversion serves `map` for entries and for exits.
  const toRow = (type: 'entry' | 'exit') => (rule: TemplateRule) =>
    createRule(type, rule.action, normalizeTemplateLogic(rule.logic, indicators))
  return {
    indicators,
    entries: template.entries.map(toRow('entry')),
    exits: (template.exits ?? []).map(toRow('exit')),
  }
}

/**
 * Turns the names that people write into the variables of the formula language: `rsi` and
 * `rsi_value` into `rsi_value_0`, `sma_200` into the average of that period.
 */
export function normalizeTemplateLogic(
  formula: string,
  indicators: readonly Pick<FormIndicator, 'name' | 'parameters'>[],
): string {
  // Maps a written word to its variable. For RSI 14, EMA 50 and EMA 200 in that order, `ema_200`
  // leads to `ema_value_2`.
  const variables = new Map<string, string>()
  // The first indicator to claim a word keeps it: with two EMAs, plain `ema` means the one listed
  // first.
  const add = (word: string, variable: string) => {
    if (!variables.has(word)) variables.set(word, variable)
  }
  for (const [position, { name, parameters }] of indicators.entries()) {
    const outputs = indicatorOutputs(name)
    for (const output of outputs) {
      add(output, `${output}_${position}`)
      // An output without the `_value` ending, such as `bb_upper`, yields the same word again,
      // which `add` ignores.
      add(output.replace(/_value$/, ''), `${output}_${position}`)
    }
    const period = String(parameters.period)
    // Only with a single output is it clear which variable a name and a period mean together.
    if (outputs.length === 1) {
      add(`${normalizeIndicatorKey(name)}_${period}`, `${outputs[0]}_${position}`)
    }
  }
  // Matches whole words, so `ema_200` is never taken for `ema` with a rest. The lookup ignores
  // case, while words that aren't in the map, such as `AND`, `close` or an already numbered
  // `rsi_value_0`, keep their spelling.
  return formula.replace(/\b[A-Za-z_]\w*/g, (word) => variables.get(word.toLowerCase()) ?? word)
}
