/*
 * Checks precedence, grouping and the look-back functions of compiled formulas.
 */
import { expect, it } from 'vitest'
import { compileFormula } from './formula'

it.each([
  ['1 + 2 * 3 == 7', true],
  ['10 - 3 - 2 == 5', true],
  ['NOT close > 4 AND close == 3', true],
  ['close > 5 OR close > 1 AND close < 2', false],
  ['-close + 3 == 0', true],
  ['prev(close) == 1 && prev(close, 2) == 4', true],
  ['crosses_above(close, 2)', true],
  ['crosses_below(close, 2)', false],
])('reads %s', (formula, holds) => {
  // At bar 2 the close is 3, after 4 and 1, so it has just risen above 2.
  expect(Boolean(compileFormula(formula, new Map([['close', [4, 1, 3]]]))(2))).toBe(holds)
})
