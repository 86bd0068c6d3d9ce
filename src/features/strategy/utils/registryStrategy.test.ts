/*
 * Checks which fallbacks fill a registry entry and when an entry is dropped.
 */
import { expect, it } from 'vitest'
import { toRegistryEntry } from './registryStrategy'

// The rows cover a name taken from the id, a status in capitals, the first of several instruments,
// and an entry without a status, which counts as active. In the last row the outer risk settings
// replace those in the parameters.
it.each([
  [
    { strategy_id: 'x', timeframe: 'H4', indicator: 'rsi', status: 'ACTIVE' },
    { id: 'x', name: 'x', description: 'rsi · H4', timeframe: 'H4', isActive: true },
  ],
  [
    { id: 'y', name: 'Why', instruments: ['GBP_USD', 'A_B'], status: 'inactive' },
    { id: 'y', name: 'Why', instrument: 'GBP_USD', timeframe: 'H1', isActive: false },
  ],
  [
    { id: 'z', risk_management: { a: 1 }, parameters: { b: 2, risk_management: { a: 0 } } },
    { isActive: true, parameters: { b: 2, risk_management: { a: 1 } } },
  ],
])('reads the registry entry %j', (item, entry) => {
  expect(toRegistryEntry(item)).toMatchObject({ isRegistry: true, userId: 'system', ...entry })
})

it('drops an entry that nothing can be done with', () => {
  expect(toRegistryEntry({ name: 'Nameless' })).toBeNull()
})
