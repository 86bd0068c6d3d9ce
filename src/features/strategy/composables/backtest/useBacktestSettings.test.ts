/*
 * Runs the backtest settings with a real store and checks what outlives a change of strategy. One
 * case moves from a strategy rich in defaults to one without any; the other captures a run,
 * changes the settings and restores it. A fresh Pinia for each case keeps stored strategies apart.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import type { StrategyRecord } from '@/core/types/strategies'
import { useStrategyStore } from '@/features/strategy/stores/strategyStore'
import { useBacktestSettings } from './useBacktestSettings'

const yen: StrategyRecord = {
  id: 'yen',
  name: 'Yen',
  instruments: ['USD_JPY'],
  timeframes: ['H4'],
  parameters: {
    exit_strategy: 'signal_based',
    risk_management: { stop_loss_atr_multiple: 1.2, position_size_pct: 0.02 },
  },
}
const plain: StrategyRecord = { id: 'plain', name: 'Plain', parameters: {} }

beforeEach(() => setActivePinia(createPinia()))

it('takes back what a strategy brought, but nothing that the user has set', () => {
  const { backtestConfig, defaultFields, onStrategySelected, change } = useBacktestSettings()
  onStrategySelected(yen)
  // The size is a share in the strategy and a percentage here: 0.02 becomes 2.
  expect(backtestConfig).toMatchObject({ instrument: 'USD_JPY', stopValue: 1.2, positionSize: 2 })
  expect(backtestConfig).toMatchObject({ exitStrategy: 'hybrid', riskModel: 'percent_of_equity' })
  change('stopValue', 1.7)
  expect(defaultFields.value.has('stopValue')).toBe(false)

  onStrategySelected(plain)
  // The stop of 1.7 no longer equals the 1.2 that the strategy brought, so it stays; the untouched
  // size goes from 2 back to 1.
  expect(backtestConfig).toMatchObject({ instrument: 'EUR_USD', positionSize: 1, stopValue: 1.7 })
  expect(backtestConfig.riskModel).toBe('fixed')
  expect(defaultFields.value.size).toBe(0)
})

it('tests a strategy again as it is now, with the settings of its run', () => {
  const store = useStrategyStore()
  const settings = useBacktestSettings()
  // The store does not hold this strategy yet, so the chosen record itself is used.
  settings.onStrategySelected(yen)
  settings.change('initialCapital', 500)
  settings.change('stopValue', 1.7)
  // The snapshot copies the settings, so the 900 set later does not reach its 500.
  const run = settings.captureBacktestRunSettings()
  settings.onStrategySelected(plain)
  settings.change('initialCapital', 900)
  expect(run.retestConfig).toMatchObject({ instrument: 'USD_JPY', initialCapital: 500 })

  // A new record under the same id: `restore` asks the store first and so finds the edited name,
  // not the captured one.
  store.strategies = [{ ...yen, name: 'Yen, edited' }]
  settings.restore(run)
  expect(settings.selectedStrategy.value?.name).toBe('Yen, edited')
  expect(settings.backtestConfig).toEqual(run.retestConfig)
  // 1.7 is the user's and differs from the 1.2 brought, while USD_JPY equals what the strategy
  // brings and counts as a default again.
  expect(settings.defaultFields.value.has('stopValue')).toBe(false)
  expect(settings.defaultFields.value.has('instrument')).toBe(true)
})
