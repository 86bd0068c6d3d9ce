/*
 * Checks the helpers behind the signal lists: texts and search of registry strategies, labels of
 * the strategy filter, the merged sidebar list and its saved settings. Plain literals go into the
 * real functions, with no mocks. Storage is emptied before each case, because the last one writes
 * to it.
 */
import { beforeEach, expect, it } from 'vitest'
import { aiOptionsInScope } from './aiRuntimeStrategyOptions'
import { formatSignalForDisplay } from './displaySignal'
import {
  countText,
  formatRuntimeSlices,
  isConsolidatedStrategy,
  matchesSearch,
} from './registryStrategy'
import { readSidebarSettings } from './sidebarSettings'
import { getStrategyName, isRealTime, sidebarSignals } from './sidebarSignals'
import {
  aiFilterOptions,
  describeSelection,
  toggled,
  userFilterOptions,
} from './strategyFilterOptions'

beforeEach(() => localStorage.clear())

it('describes what a registry strategy covers and finds it by its texts', () => {
  const slices = [
    { timeframe: 'H1', instruments: ['EUR_USD', 'GBP_USD', 'USD_JPY'] },
    { timeframe: 'H4', instruments: [] },
    { timeframe: 'M5', instruments: ['EUR_USD'] },
    { timeframe: 'M15', instruments: ['EUR_USD'] },
  ]
  // Without a name the id is the label, so 'RSI' is found in the id and 'dip' in the description.
  const strategy = { strategy_id: 'rsi', description: 'Buys the Dip', runtime_slices: slices }
  // Three limits show at once: H1 loses its third pair, H4 stands alone for want of pairs, and the
  // fourth slice turns into dots.
  expect(formatRuntimeSlices(strategy)).toBe('H1: EUR_USD, GBP_USD | H4 | M5: EUR_USD...')
  expect([1, 4].map((count) => countText(count, 'timeframe'))).toEqual([
    '1 timeframe',
    '4 timeframes',
  ])
  // The slices name several timeframes, but only the strategy's own lists and its id count.
  expect(isConsolidatedStrategy(strategy)).toBe(false)
  expect(isConsolidatedStrategy({ ...strategy, timeframes: ['M5', 'H1'] })).toBe(true)
  expect(isConsolidatedStrategy({ strategy_id: 'ema_21_ai' })).toBe(true)
  expect(['  ', 'RSI', 'dip'].every((text) => matchesSearch(strategy, text))).toBe(true)
  // The leading space belongs to the wanted text, and neither the label nor the description
  // contains ' rsi'.
  expect(matchesSearch(strategy, ' rsi')).toBe(false)
})

it('says what a selection of strategies holds', () => {
  // A numeric id becomes text, a blank one drops its record, and a record without a name shows its
  // id.
  const own = userFilterOptions([{ strategy_id: 7, name: 'Mine' }, { id: ' ' }, { id: 'x' }])
  expect(own.map(({ id, name }) => [id, name])).toEqual([
    ['7', 'Mine'],
    ['x', 'x'],
  ])
  const inScope = aiFilterOptions(aiOptionsInScope({ family: 'momentum', timeframe: 'H1' }))
  expect(inScope).toEqual([])
  expect(describeSelection([], own, false)).toBe('All strategies')
  // The same empty selection reads differently once a chip has narrowed the options.
  expect(describeSelection([], inScope, true)).toBe('No matching strategies')
  expect(describeSelection(['7'], own, false)).toBe('Mine')
  const model = 'ml_driver_h1_eur_usd_ensemble'
  // The model is not among the options passed in; its name comes from the full AI list.
  expect(describeSelection([model], own, true)).toBe('EUR/USD Reversion · H1')
  expect(describeSelection(['7', 'rsi'], own, false)).toBe('2 strategies selected')
  // Both copies of 'a' go, since the ids pass through a set.
  expect(toggled(['a', 'b', 'a'], 'a')).toEqual(['b'])
  expect(toggled(['b'], 'a')).toEqual(['b', 'a'])
})

it('lists the newest signals of both sources once in the sidebar', () => {
  const signal = (id: string, time: string, more = {}) =>
    formatSignalForDisplay({ id, time, symbol: 'EUR_USD', type: 'BUY', ...more })
  const recent = [signal('one', '2024-03-05T10:00:00Z'), signal('two', '2024-03-05T11:00:00Z')]
  // Shares its id with the first recent signal. The result below holds this copy in its place,
  // after the newer 11:00 signal.
  const fromStore = signal('one', '2024-03-05T10:00:00Z', { confidence: 90 })
  const all = { symbol: '', timeframe: '', type: 'ALL' }
  expect(sidebarSignals(recent, [fromStore], all)).toEqual([recent[1], fromStore])
  expect(sidebarSignals(recent, [], { ...all, type: 'SELL' })).toEqual([])
  // One second short of the 30 minutes still counts; the full 30 do not.
  expect(isRealTime(recent[0]!, new Date('2024-03-05T10:29:59Z'))).toBe(true)
  expect(isRealTime(recent[0]!, new Date('2024-03-05T10:30:00Z'))).toBe(false)
  const registry = [{ strategy_id: 'rsi_14', name: 'RSI' }]
  expect(['', 'rsi_14', 'other'].map((id) => getStrategyName(id, registry))).toEqual([
    'AI Signal',
    'RSI',
    'other',
  ])
})

it('takes from the saved sidebar settings only what it offers', () => {
  // Two values are refused, 0 as not on offer and 'no' as no boolean; 50 and false are taken, so a
  // saved false must not be mistaken for a missing value.
  const saved = { refreshInterval: 0, maxSignals: 50, showTimestamp: 'no', showConfidence: false }
  localStorage.setItem('signalsSidebarSettings', JSON.stringify(saved))
  expect(readSidebarSettings()).toMatchObject({
    refreshInterval: 30,
    maxSignals: 50,
    showTimestamp: true,
    showConfidence: false,
  })
})
