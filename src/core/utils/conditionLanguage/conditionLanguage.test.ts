/*
 * Runs the checks of the condition language on whole formulas. The tables feed the validator, so
 * they cover the clean-up before it, its bracket and function checks, the tokens and the grammar
 * together; the exact error texts also pin down which check speaks first. The clean-up and the
 * list of variables are then tested by themselves.
 */
import { expect, it } from 'vitest'
import { formulaVariables } from './formulaVariables'
import { sanitizeLogicExpression } from './sanitizeLogicExpression'
import { validateLogicLocally } from './validateLogicLocally'

// `x > 1 AND` passes because the clean-up drops a joining word at the end. `prev (close) > prev`
// uses one name as a function and as a variable, depending on the bracket after it. The 50,000
// nested brackets would overflow the call stack of a recursive parser.
it.each([
  'rsi_value_0 < 30',
  'rsi_value_0 < 30 AND close > ema_value_1',
  'x > 1 AND',
  'x > 1\nor\ty < .5',
  'PREV(close) > close',
  'Cross_Above(close, ema_value_0)',
  'prev (close) > prev',
  'prev()',
  'prev(close, 1)',
  'crosses_below(prev(close) * 2, (high + low) / 2)',
  'macd_histogram_0 > -0.0005',
  'close - open > 1e-4',
  'close > 5. && open < 2 || !high',
  'NOT (close > open)',
  'x > NOT not - + y',
  'True != FALSE',
  `${'('.repeat(50_000)}x${')'.repeat(50_000)}`,
])('accepts %.60s', (formula) => {
  expect(validateLogicLocally(formula)).toEqual({ valid: true })
})

const syntax = (description: string) => `Syntax error: ${description}`

// ` BUY ` counts as empty since nothing is left after the clean-up. `<>` is read as two operators,
// so the fault is the missing value before `>`.
it.each([
  [undefined, 'Logic expression is required'],
  [' BUY ', 'Logic expression is required'],
  ['(close > 1', syntax('unmatched (')],
  ['close > 1)', syntax('unmatched )')],
  ['rsi(close', syntax('unmatched (')],
  [
    'Rsi(close) > 1',
    "Unsupported function call 'Rsi'. Supported: prev(), crosses_above(), crosses_below().",
  ],
  ['AND', syntax('a value is missing before “AND”')],
  ['x > 1 AND AND', syntax('a value is missing after “AND”')],
  ['x > 1 And y < 2', syntax('an operator is missing between “1” and “And”')],
  ['close = 1', syntax('“=” does not compare, use ==')],
  ['close === 1', syntax('“=” does not compare, use ==')],
  ['close <> 1', syntax('a value is missing before “>”')],
  ['close ? 1 : 2', syntax('unexpected “?”')],
  ['"close" > 1', syntax('unexpected “"”')],
  ['close, open', syntax('unexpected “,”')],
  ['close > 30abc', syntax('“30abc” is neither a number nor a name')],
  ['1prev(close)', syntax('“1prev” is neither a number nor a name')],
  ['close .5', syntax('an operator is missing between “close” and “.5”')],
  ['prev(close)(1)', syntax('an operator is missing between “)” and “(”')],
  ['true(1)', syntax('an operator is missing between “true” and “(”')],
  ['prev(close,) > 1', syntax('a value is missing before “)”')],
  ['prev((close, 1))', syntax('unexpected “,”')],
  ['()', syntax('a value is missing before “)”')],
])('refuses %j', (formula, error) => {
  expect(validateLogicLocally(formula)).toEqual({ valid: false, error })
})

// `short_ema` keeps its name because an underscore is no word boundary. A lone `AND` stays, as the
// clean-up wants a blank between it and the formula.
it.each([
  ['BUY rsi_value_0 < 30', 'rsi_value_0 < 30'],
  ['rsi_value_0 < 30 AND sell', 'rsi_value_0 < 30'],
  [' or short_ema >   1 and ', 'short_ema > 1'],
  ['AND', 'AND'],
  [null, ''],
])('cleans %j', (formula, clean) => {
  expect(sanitizeLogicExpression(formula)).toBe(clean)
})

it('names the variables of a formula once', () => {
  const formula = 'prev(close) < ema_value_1 AND close > 2 OR true'
  expect(formulaVariables(formula)).toEqual(['close', 'ema_value_1'])
})
