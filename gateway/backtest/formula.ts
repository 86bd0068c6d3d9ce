/*
 * Compiles the text of a trading rule into a function that is asked for one bar at a time. The
 * text is validated, cleaned and split into tokens; a recursive parser then walks them with one
 * shared position and nests closures by operator strength. Names are looked up while compiling, so
 * an unknown variable fails before any bar is computed. Truth is carried as 1 and 0, and a missing
 * value as NaN.
 */
import { sanitizeLogicExpression } from '../../src/core/utils/conditionLanguage/sanitizeLogicExpression'
import { readTokens, type Token } from '../../src/core/utils/conditionLanguage/tokens'
import { validateLogicLocally } from '../../src/core/utils/conditionLanguage/validateLogicLocally'

/** A formula's value at a bar; true is 1. */
export type Formula = (bar: number) => number

type Series = ReadonlyMap<string, readonly number[]>
type Join = (left: Formula, right: Formula) => Formula

/**
 * Both sides are evaluated on every call, so and/or don't skip the right one.
 */
const join =
  (operate: (left: number, right: number) => number | boolean): Join =>
  (left, right) =>
  (bar) =>
    Number(operate(left(bar), right(bar)))

/** By how strongly they bind. */
const OPERATORS: Record<string, [strength: number, Join]> = {
  or: [1, join((left, right) => Boolean(left) || Boolean(right))],
  and: [2, join((left, right) => Boolean(left) && Boolean(right))],
  '<': [4, join((left, right) => left < right)],
  '<=': [4, join((left, right) => left <= right)],
  '>': [4, join((left, right) => left > right)],
  '>=': [4, join((left, right) => left >= right)],
  '==': [4, join((left, right) => left === right)],
  '!=': [4, join((left, right) => left !== right)],
  '+': [5, join((left, right) => left + right)],
  '-': [5, join((left, right) => left - right)],
  '*': [6, join((left, right) => left * right)],
  '/': [6, join((left, right) => left / right)],
  '%': [6, join((left, right) => left % right)],
}
const SPELLINGS: Record<string, string> = { '||': 'or', '&&': 'and' }
/**
 * Between "and" and the comparisons, so NOT close > 4 AND close == 3 negates just the first
 * comparison.
 */
const NOT_STRENGTH = 3
/**
 * Above every operator, so -close + 3 is (-close) + 3.
 */
const SIGN_STRENGTH = 7

/**
 * A missing parameter falls back to never, and prev without a second one goes back one bar.
 */
const FUNCTIONS: Record<string, (parameters: Formula[]) => Formula> = {
  prev:
    ([value = never, back = () => 1]) =>
    (bar) =>
      value(bar - back(bar)),
  crosses_above: ([line = never, other = never]) => crossing(line, other),
  crosses_below: ([line = never, other = never]) => crossing(other, line),
}

/**
 * With NaN on a side, all comparisons but != are false.
 */
function never(): number {
  return NaN
}

function crossing(rising: Formula, falling: Formula): Formula {
  // The lines may touch on the bar before but must be apart now: 1 then 3 crosses a steady 2. On
  // the first bar the earlier value is NaN for a series, so nothing crosses.
  return (bar) => Number(rising(bar - 1) <= falling(bar - 1) && rising(bar) > falling(bar))
}

/** Makes a rule's text into something that can be asked bar by bar. Throws why it can't. */
export function compileFormula(text: string, series: Series): Formula {
  // The parser below reads tokens without checking that they are there, so malformed text has to
  // be stopped here.
  const { error } = validateLogicLocally(text)
  if (error) throw new RangeError(error)
  const { tokens } = readTokens(sanitizeLogicExpression(text))
  let place = 0
  const next = () => tokens[place++]!

  function expression(weakest = 0): Formula {
    let value = operand(next())
    for (;;) {
      const text = tokens[place]?.text.toLowerCase() ?? ''
      const [strength, combine] = OPERATORS[SPELLINGS[text] ?? text] ?? [0]
      // An operator as strong as the one before ends the inner call, which groups from the left:
      // 10 - 3 - 2 is (10 - 3) - 2. In 1 + 2 * 3 the stronger * stays inside and is computed
      // first. A comma, a closing bracket or the end has no operator and ends the expression as
      // well.
      if (!combine || strength <= weakest) return value
      place++
      value = combine(value, expression(strength))
    }
  }

  function operand({ role, text }: Token): Formula {
    if (role === 'prefix') {
      const value = expression(NOT_STRENGTH)
      return (bar) => Number(!value(bar))
    }
    if (role === 'sign') {
      const value = expression(SIGN_STRENGTH)
      return text === '-' ? (bar) => -value(bar) : value
    }
    if (role === 'open') return bracketed()[0]!
    if (role === 'function') {
      // Skips the opening bracket, as bracketed starts behind it.
      next()
      // cross_above is accepted as crosses_above; the longer spelling doesn't contain "cross_" and
      // passes unchanged.
      return FUNCTIONS[text.toLowerCase().replace('cross_', 'crosses_')]!(bracketed())
    }
    if (role === 'variable') return variable(text)
    const value = { true: 1, false: 0 }[text.toLowerCase()] ?? Number(text)
    return () => value
  }

  function variable(name: string): Formula {
    const values = series.get(name) ?? series.get(name.toLowerCase())
    if (!values) throw new RangeError(`Unknown variable '${name}'`)
    // Bars before the start, such as prev asks for at bar 0, give NaN.
    return (bar) => values[bar] ?? NaN
  }

  /** What stands up to the closing bracket, separated by commas. */
  function bracketed(): Formula[] {
    const parts: Formula[] = []
    while (tokens[place]?.role !== 'close') {
      parts.push(expression())
      if (tokens[place]?.role === 'comma') place++
    }
    // Steps over the closing bracket, so the caller goes on with what follows it.
    place++
    return parts
  }

  return expression()
}
