/*
 * Exercises the wizard's form logic mostly through tables of input and expected result. Stored
 * strategies are read into the form and mapped back, forms are broken in one way at a time and
 * validated, and the stop preview, template formulas and assistant replies are compared with what
 * they should give. `savedRisk` wraps the round trip, and `problemsOf` wraps the validation of a
 * form that starts out complete.
 */
import { isDeepStrictEqual } from 'node:util'
import { describe, expect, it, vi } from 'vitest'
import { toStrategyUpdate } from '../strategyUpdate'
import { readSuggestion } from './copilotSuggestion'
import { createEmptyForm, createIndicator, createRule, type StrategyEditorForm } from './editorForm'
import { formFromStrategy } from './formFromStrategy'
import { mapFormDataToBackend } from './mapFormDataToBackend'
import { previewStopRows } from './previewRows'
import { switchStopMethod } from './stopMethods'
import { normalizeTemplateLogic } from './templates'
import { validateStrategyForm } from './validateStrategyForm'

/**
 * What the form fills in when a strategy stores no limits. No row of the first table sets them, so
 * they are expected in each result.
 */
const limits = { max_risk_per_trade: 2, max_open_trades: 3 }
/**
 * Takes the risk through the form and back without marking the strategy as stored, so defaults are
 * filled in. The test of untouched edits sets `isStored` instead.
 */
const savedRisk = (risk: Record<string, unknown>, parameters = {}) =>
  mapFormDataToBackend(formFromStrategy({ parameters: { risk_management: risk, ...parameters } }))
    .parameters

describe('a stored strategy comes back from the form', () => {
  // The rows show how the method is found when none is named: nothing at all gives fixed pips of
  // 50 and 100, pips win over an ATR multiple beside them, and a lone ATR multiple selects
  // `atr_multiplier`. The stored word `preventative` comes back as `trailing_atr`.
  it.each([
    [
      {},
      {
        use_atr_stops: false,
        stop_method: 'fixed_pips',
        stop_loss_pips: 50,
        take_profit_pips: 100,
      },
    ],
    [
      { stop_loss_pips: 30, take_profit_pips: 60, stop_loss_atr_multiple: 2 },
      { use_atr_stops: false, stop_method: 'fixed_pips', stop_loss_pips: 30, take_profit_pips: 60 },
    ],
    [
      { stop_loss_atr_multiple: 1.5 },
      {
        use_atr_stops: true,
        stop_method: 'atr_multiplier',
        stop_loss_atr_multiple: 1.5,
        take_profit_atr_multiple: 3,
        atr_period: 14,
      },
    ],
    [
      { stop_method: 'preventative', trailing_trigger_atr_multiple: 2 },
      {
        use_atr_stops: true,
        stop_method: 'trailing_atr',
        stop_loss_atr_multiple: 2,
        take_profit_atr_multiple: 0,
        atr_period: 14,
        trailing_trigger_atr_multiple: 2,
        trailing_distance_atr_multiple: 0.5,
        trailing_stop: { enabled: true, trigger_atr_multiple: 2, distance_atr_multiple: 0.5 },
      },
    ],
  ])('with the stops of %j', (risk, expected) => {
    const parameters = savedRisk(risk)
    // `toEqual` also fails on additional defined keys, so an amount left over from another method
    // would show up here.
    expect(parameters.risk_management).toEqual({ ...limits, ...expected })
    expect(parameters.trade_rules?.stop_loss_type).toBe(expected.stop_method)
    // The rows for fixed pips expect no `atr_period`, so for them this checks that none is written
    // beside the risk settings either.
    expect(parameters.atr_period).toBe((expected as { atr_period?: number }).atr_period)
  })

  // Here `risk_management` sits at the top level of the strategy, not inside `parameters`.
  it('with the risk that stands beside its parameters', () => {
    const { parameters } = formFromStrategy({ risk_management: { max_risk_per_trade: 0.5 } })
    expect(parameters.risk_management.max_risk_per_trade).toBe(0.5)
  })

  it('with its market words only where they apply', () => {
    // Three ways in which an indicator may be stored: with its period directly on it, as a bare
    // name, and as an object without parameters.
    const indicators = [{ name: 'RSI', period: 14 }, 'EMA', { name: 'ADX' }]
    // No `min_agree` is given, so the 2 expected below is the default.
    const combined = savedRisk({}, { indicators, combo_logic: 'MIN_AGREE' })
    expect(combined).toMatchObject({
      indicators: [{ name: 'rsi', parameters: { period: 14 } }, { name: 'ema' }, { name: 'adx' }],
      combo_logic: 'MIN_AGREE',
      min_agree: 2,
    })
    // The slice leaves only `'EMA'`, and a single indicator has nothing to combine with.
    const single = savedRisk({}, { indicators: indicators.slice(1, 2), combo_logic: 'OR' })
    expect(single).not.toHaveProperty('combo_logic')
  })
})

// Some rows hold values that would be refused if newly typed, such as a target of 0 pips or the
// method `percent`. They pass because the stored form has the same ones.
it.each([
  { stop_method: 'fixed_pips', stop_loss_pips: 30, take_profit_pips: 0, use_atr_stops: false },
  { max_risk_per_trade: 0.5 },
  { stop_method: 'percent', stop_loss_percent: 2 },
  {
    use_atr_stops: true,
    stop_method: 'trailing_atr',
    take_profit_atr_multiple: 0,
    trailing_trigger_atr_multiple: 0,
    trailing_stop: { enabled: true, trigger_atr_multiple: 0 },
  },
])('an edit that touches nothing leaves %j as it is', (risk) => {
  // `note` stands for a field that the rules of the form don't need; it has to survive the round
  // trip as well.
  const rule = { action: 'BUY', logic: 'close > 1', note: 'mine' } as const
  const exit = { ...rule, action: 'SELL' } as const
  const parameters = {
    indicators: [{ name: 'sma', parameters: { period: 20 } }],
    entry_conditions: [rule],
    exit_conditions: [exit],
    risk_management: risk,
  }
  const strategy = { name: 'Trend', parameters }
  const form = formFromStrategy(strategy, { isStored: true })
  // A copy, so that the comparison with the stored form rests on equal values and not on shared
  // objects.
  const stored = structuredClone(form)
  expect(validateStrategyForm(form, { formulaError: () => undefined, stored })).toEqual([])
  // `toMatchObject` alone would tolerate additional keys in the risk settings. The strict
  // comparison makes sure that no defaults are added to them.
  expect(toStrategyUpdate(strategy, mapFormDataToBackend(form)).parameters).toMatchObject({
    ...parameters,
    risk_management: expect.toSatisfy((saved) => isDeepStrictEqual(saved, risk)) as unknown,
  })
})

/**
 * Starts from a form without problems and lets `change` alter it in place, so whatever is reported
 * comes from that change. With `stored: null` no old value serves as an excuse.
 */
function problemsOf(change: (form: StrategyEditorForm) => void): string[] {
  const form = formFromStrategy({
    name: 'Trend',
    parameters: {
      indicators: [{ name: 'sma', period: 20 }],
      entry_conditions: [{ action: 'BUY', logic: 'close > 1' }],
      exit_conditions: [{ action: 'SELL', logic: 'close < 1' }],
    },
  })
  change(form)
  // Objects to empty formulas only, which keeps the rules of the formula language out of these
  // tests.
  const formulaError = ({ logic }: { logic: string }) => (logic ? undefined : 'is empty')
  return validateStrategyForm(form, { formulaError, stored: null }).map(
    ({ field, message }) => `${field}: ${message}`,
  )
}

// The first row proves that the starting form is clean. Expected problems are in the order of the
// wizard's steps, not of the conditions, so `condition-3`, an entry, comes before `condition-2`,
// an exit.
it.each<[string, (form: StrategyEditorForm) => void, string[]]>([
  ['a complete form', () => {}, []],
  [
    'an empty form',
    (form) => Object.assign(form, createEmptyForm()),
    [
      'name: Strategy name is required',
      'indicators: At least one indicator is required',
      'conditions: At least one entry condition is required',
      'exit_conditions: At least one exit condition is required for hybrid exit strategy',
    ],
  ],
  [
    'empty rules among others',
    ({ parameters }) =>
      parameters.conditions.push(createRule('exit', 'BUY'), createRule('entry', 'BUY')),
    ['condition-3: Entry Condition 2: is empty', 'condition-2: Exit Condition 2: is empty'],
  ],
  [
    'a slip of the decimal point',
    ({ parameters }) => (parameters.risk_management.max_risk_per_trade = 20),
    ['max_risk_per_trade: Max risk per trade must not be greater than 10'],
  ],
  [
    'an average over too many candles',
    ({ parameters }) => (parameters.indicators[0]!.parameters.period = 2000),
    [expect.stringMatching(/: SMA #0: Period must be between 1 and 200$/) as string],
  ],
  [
    'half a candle and half a trade',
    ({ parameters }) => {
      // Both values lie within their ranges, so only the demand for whole numbers can refuse them.
      parameters.indicators[0]!.parameters.period = 14.5
      parameters.risk_management.max_open_trades = 2.5
    },
    [
      expect.stringMatching(/Period must be a whole number between 1 and 200$/) as string,
      'max_open_trades: Max open trades must be a whole number',
    ],
  ],
  [
    'an agreement of more indicators than there are',
    ({ parameters }) => {
      // Makes two indicators in all, for which an agreement of 3 is one too many.
      parameters.indicators.push(createIndicator('rsi'))
      Object.assign(parameters, { combo_logic: 'MIN_AGREE', min_agree: 3 })
    },
    ['min_agree: Minimum agreement must be 2'],
  ],
  [
    'an entry without a direction',
    ({ parameters }) => (parameters.conditions[0]!.action = undefined),
    ['condition-0: Entry Condition 1: Choose Buy or Sell'],
  ],
  [
    'a target closer than the stop',
    ({ parameters }) => (parameters.risk_management.take_profit_pips = 40),
    ['take_profit_pips: Take profit should be at least equal to stop loss'],
  ],
  [
    'an emptied ATR period',
    ({ parameters }) => {
      // The switch supplies the other ATR amounts, so the emptied period is the only thing left to
      // report.
      const risk = switchStopMethod(parameters.risk_management, 'atr_multiplier')
      parameters.risk_management = { ...risk, atr_period: null }
    },
    ['atr_period: ATR period must be between 5 and 50'],
  ],
  [
    'a trailing stop without a target',
    ({ parameters }) =>
      (parameters.risk_management = switchStopMethod(parameters.risk_management, 'trailing_atr')),
    [],
  ],
])('finds the problems of %s', (_, change, problems) => {
  expect(problemsOf(change)).toEqual(problems)
})

it('shows the stops that will be saved', () => {
  const form = createEmptyForm()
  // A function, so that the rows are computed anew after the method is switched below.
  const rows = () => previewStopRows(form).map(({ label, value }) => `${label} ${value}`)
  expect(rows()).toEqual([
    'Method Fixed pips',
    'Stop loss 50 pips',
    'Take profit 100 pips',
    'Risk:Reward 1:2.00',
  ])
  form.parameters.risk_management = switchStopMethod(
    form.parameters.risk_management,
    'trailing_atr',
  )
  expect(rows().at(-1)).toBe('Trail distance 0.5× ATR')
})

it.each([
  ['rsi > 50 AND RSI < 80', 'rsi_value_0 > 50 AND rsi_value_0 < 80'],
  ['rsi_value_0 < ema_200 OR close > ema_50', 'rsi_value_0 < ema_value_2 OR close > ema_value_1'],
  ['bb_upper > ema', 'bb_upper_3 > ema_value_1'],
])('reads %j as a formula', (written, formula) => {
  const parameters = (period: number) => ({ period })
  // The order matters, since positions become the numbers in the variables: RSI is 0, the EMAs are
  // 1 and 2, and the bands are 3. Plain `ema` is therefore expected as `ema_value_1`.
  const indicators = [
    { name: 'rsi', parameters: parameters(14) },
    { name: 'ema', parameters: parameters(50) },
    { name: 'ema', parameters: parameters(200) },
    { name: 'Bollinger Bands', parameters: parameters(20) },
  ]
  expect(normalizeTemplateLogic(written, indicators)).toBe(formula)
})

// Code fences, a leading `BUY`, text before the JSON and a trailing comma are all tolerated. A
// list that can't be read is flagged instead of dropped, whereas tags in lower case or a direction
// without a formula give nothing.
it.each([
  ['Try [EXPRESSION]```\nBUY rsi_value_0 < 30\n```[EXPRESSION]', { formula: 'rsi_value_0 < 30' }],
  [
    '[INDICATORS]```json\nHere: {"indicators": [{"name":"ema"},]}\n```[INDICATORS]',
    { indicators: [{ name: 'ema' }], formula: '' },
  ],
  ['[INDICATORS]ema and rsi[INDICATORS]', { isListUnreadable: true }],
  ['[indicators]ema and rsi[indicators]', undefined],
  ['[EXPRESSION]SELL[EXPRESSION]', undefined],
])('finds what can be applied in %j', (reply, suggestion) => {
  // Keeps warnings about unreadable replies out of the test output.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const found = readSuggestion(reply)
  if (suggestion) expect(found).toMatchObject(suggestion)
  else expect(found).toBeUndefined()
})
