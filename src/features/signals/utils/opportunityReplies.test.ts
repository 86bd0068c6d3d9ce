/*
 * Checks that loose gateway replies become fixed shapes, with missing figures left open and
 * doubtful verdicts read as a fail, and that failure replies throw.
 */
import { expect, it } from 'vitest'
import { RequestError } from '@/core/utils/requestError'
import { readAudit, readBias } from './opportunityReplies'

it('reads the technical bias and makes up no figure that is missing', () => {
  const indicators = { rsi: { current_value: '63.456' }, macd: { signal: 'bullish' } }
  expect(readBias({ sentiment_score: 49, indicators })).toEqual({
    score: 49,
    indicators: [
      { name: 'RSI (14)', reading: '63.5' },
      { name: 'MACD', reading: 'bullish' },
    ],
  })
  // A part that is there but empty still gets a row with a fallback text; macd is absent and gets
  // none.
  expect(readBias({ indicators: { rsi: {}, stoch: {} } })).toEqual({
    score: null,
    indicators: [
      { name: 'RSI (14)', reading: 'N/A' },
      { name: 'Stoch', reading: 'Neutral' },
    ],
  })
})

it.each([
  [{ verdict: 'PROCEED' }, 'pass'],
  [{ verdict: 'FOR' }, 'pass'],
  [{ verdict: 'CAUTION' }, 'caution'],
  [{ verdict: 'AGAINST' }, 'fail'],
  [{ verdict: 'LATER' }, 'fail'],
  ['', 'fail'],
])('takes the verdict of %j as a %s', (reply, tone) => {
  expect(readAudit(reply)).toMatchObject({ tone, confidence: null, takeProfit: null })
})

it('takes a failure for no verdict', () => {
  // Were this reply let through, its missing verdict would read as AGAINST and a breakdown would
  // look like a judgement.
  const failure = { status: 'error', message: 'The model is not available' }
  expect(() => readAudit(failure)).toThrow(RequestError)
  expect(() => readBias('<html></html>')).toThrow('Failed to fetch insights')
})

it('takes the exits that are in force before those that are proposed', () => {
  // Each exit is looked up by itself: the stop in force is 1.08, but the take profit there is
  // null, so the proposed 1.09 comes next, ahead of the outer 1.1.
  const audit = readAudit({
    effective_exits: { stop_loss: 1.08, take_profit: null },
    proposed_exits: { stop_loss: 1.07, take_profit: 1.09 },
    take_profit: 1.1,
    co_pilot: { veto_decision: { confidence_score: 0.734 } },
  })
  expect(audit).toMatchObject({ stopLoss: 1.08, takeProfit: 1.09, confidence: 73.4 })
  expect(readAudit({ take_profit: 1.0921 }).takeProfit).toBe(1.0921)
})
