/*
 * Runs the real risk store against mocked gateway calls. It covers how replies are read, what
 * stays in place when saving fails, and which messages the validation gives. Only the two API
 * methods are replaced, so envelope handling, error texts and merging are tested along with the
 * store.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { forexApi } from '@/core/services/api'
import { RequestError } from '@/core/utils/requestError'
import { DEFAULT_RISK_SETTINGS } from '@/core/utils/riskLimits'
import { useRiskManagementStore } from './riskManagementStore'

// A new Pinia for each test, or the limits and errors of one case would leak into the next.
beforeEach(() => setActivePinia(createPinia()))

const refusal = { success: false, message: 'Limits are locked' }

// Both spellings must end in the same snake case numbers, so '0.5%' becomes 0.5 and '4' becomes 4.
// The unknown field desk has to survive.
test.each([
  ['snake case', { max_risk_per_trade: 0.5, max_open_trades: 4, desk: 'fx' }],
  ['camel case and percent texts', { maxRiskPerTrade: '0.5%', maxOpenTrades: '4', desk: 'fx' }],
])('reads limits written in %s', async (_, data) => {
  vi.spyOn(forexApi, 'getRiskSettings').mockResolvedValue({ status: 'success', data })
  const store = useRiskManagementStore()
  await store.loadRiskSettings()
  expect(store.currentSettings).toEqual({
    ...DEFAULT_RISK_SETTINGS,
    max_risk_per_trade: 0.5,
    max_open_trades: 4,
    desk: 'fx',
  })
})

// The answers are functions, so that the rejected promise is created only when the store calls for
// it.
test.each([
  ['a refusal with status 200', () => Promise.resolve(refusal), 'Limits are locked'],
  ['a reply without limits', () => Promise.resolve({}), 'Failed to update risk settings.'],
  [
    'silence',
    () => Promise.reject(new RequestError({ message: 'Network Error' })),
    'No answer came: your limits may not be in force. Please save them again.',
  ],
])('keeps the former limits after %s', async (_, answer, text) => {
  // The stored 0.5 serves as a marker: it must still be there after the failed save.
  const data = { max_risk_per_trade: 0.5 }
  vi.spyOn(forexApi, 'getRiskSettings').mockResolvedValue({ status: 'success', data })
  vi.spyOn(forexApi, 'updateRiskSettings').mockImplementation(answer)
  const store = useRiskManagementStore()
  await store.loadRiskSettings()
  // The store both rethrows and keeps a message, so the rejection has to be caught here before the
  // state is checked.
  await expect(store.updateRiskSettings({ ...DEFAULT_RISK_SETTINGS })).rejects.toThrow()
  expect([store.errorMessage, store.currentSettings.max_risk_per_trade]).toEqual([text, 0.5])
})

// Each case changes the defaults slightly. With 40 and 50 both sizes are below 100 and the minimum
// exceeds the maximum, hence three messages. A trailing distance of 0 counts only once the
// trailing stop is on.
test.each([
  [{}, []],
  [
    { max_position_size: 40, min_position_size: 50 },
    [
      'Max position size must be at least 100',
      'Min position size must be at least 100',
      'Min position size cannot be greater than max position size',
    ],
  ],
  [{ trading_hours_end: '' }, ['Trading hours must be specified']],
  [{ trailing_distance: 0 }, []],
  [
    { trailing_distance: 0, trailing_stop_loss: true },
    ['Trailing distance must be between 1 and 200 pips'],
  ],
])('checks %j', (change, errors) => {
  const { validateRiskSettings } = useRiskManagementStore()
  expect(validateRiskSettings({ ...DEFAULT_RISK_SETTINGS, ...change }).errors).toEqual(errors)
})
