/*
 * Checks how a run is read from a strategy's stored settings and when a form is refused.
 */
import { expect, it } from 'vitest'
import { emptyForm, formProblem, marketChoices, runOf } from './optimizationForm'

// The risk settings are stored in two places with different values, and the expected 2 shows that
// the one in the parameters wins. The balance is a text and has to come out as a number.
it('reads a run from the strategy, whichever way it names its market', () => {
  const strategy = {
    instruments: ['eurusd', 'GBP/USD'],
    timeframe: 'H4',
    riskManagement: { max_risk_per_trade: 3 },
    parameters: { risk_management: { max_risk_per_trade: 2 }, initial_balance: '5000' },
  }
  expect(runOf(strategy)).toMatchObject({
    instrument: 'EUR_USD',
    timeframe: 'H4',
    balance: 5000,
    risk: 2,
  })
  expect(marketChoices({}).timeframes).toContain('D1')
})

// Each row changes one field of a valid form; null means that it can start. The dates are filled
// in because emptyForm leaves them blank.
it.each([
  [{}, null],
  [{ maxIterations: '' }, /above 0/],
  [{ startDate: '2026-03-01' }, /after the start/],
  [{ endDate: '' }, /from when to when/],
])('%o', (change, problem) => {
  const form = { ...emptyForm(), startDate: '2026-01-01', endDate: '2026-02-01', ...change }
  if (problem) expect(formProblem(form)).toMatch(problem)
  else expect(formProblem(form)).toBeNull()
})
