/*
 * Checks that createdStrategyIn builds a strategy from a successful reply and throws with the best
 * available reason when the reply holds none.
 */
import { expect, it } from 'vitest'
import { createdStrategyIn } from './aiCreation'

const config = {
  symbol: 'EUR_USD',
  timeframe: 'H1',
  strategyType: 'mean_reversion',
  riskLevel: 'medium',
}
/**
 * Has an id of its own, so the first failing case shows that `success: false` outweighs it.
 */
const original_strategy = { strategy_id: 'template', name: 'Template' }

it('reads the strategy that was saved', () => {
  // The empty definition forces the id from the result and the name from the config.
  const reply = { success: true, result: { saved_strategy_id: 's9', optimized_strategy: {} } }
  expect(createdStrategyIn(reply, config)).toMatchObject({
    id: 's9',
    name: 'AI mean reversion Strategy',
    instruments: ['EUR_USD'],
    isActive: false,
  })
})

it.each([
  [{ success: false, error: 'No data', result: { original_strategy } }, 'No data'],
  [{ success: true, result: { convergence_reason: 'no trades' } }, 'no trades'],
  [{ success: true }, 'no strategy_id'],
])('takes no failure for a strategy: %o', (reply, text) => {
  expect(() => createdStrategyIn(reply, config)).toThrow(text)
})
