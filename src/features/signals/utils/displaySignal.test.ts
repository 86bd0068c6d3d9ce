/*
 * Follows a signal from a feed's raw record to the list on screen: reading it, knowing it again,
 * filtering, and merging feeds. The list tests build their signals with formatSignalForDisplay as
 * well, so they also depend on its defaults, such as the strategy id "unknown".
 */
import { expect, it } from 'vitest'
import { createSignalReader, formatSignalForDisplay, type RawSignal } from './displaySignal'
import { averageConfidenceOf, filterSignals, mergeSignals, noSignalFilters } from './filterSignals'
import { matchingAiStrategyIds } from './aiRuntimeStrategyOptions'

// Only the first filled name decides the type, so "MARKET" gives HOLD even beside a direction of
// BUY. Confidence up to 1 is a share (0.85 becomes 85), 1.5 is already percent, and 850 counts as
// none. Prices skip 0 and -1 and take the first positive one, 1.085.
it.each<[RawSignal, object]>([
  [{ direction: -1 }, { type: 'SELL', direction: 'SELL' }],
  [{ type: 'long' }, { type: 'HOLD' }],
  [
    { type: 'MARKET', direction: 'BUY' },
    { type: 'HOLD', direction: 'BUY' },
  ],
  [{ confidence: 0.85 }, { confidence: 85, strength: 'very-strong' }],
  [{ confidence: '0.85' }, { confidence: 85, strength: 'very-strong' }],
  [{ confidence: 1.5 }, { confidence: 1.5, strength: 'very-weak' }],
  [{ confidence: 'high' }, { confidence: 0, strength: 'very-weak' }],
  [{ confidence: 850 }, { confidence: 0, strength: 'very-weak' }],
  [{ symbol: 'USD_JPY' }, { pair: 'USD/JPY', symbol: 'USD_JPY' }],
  [{ pair: 'USD/JPY' }, { pair: 'USD/JPY', symbol: 'USD_JPY' }],
  [{}, { pair: '', symbol: '', entryPrice: 0, timeframe: 'H1', strategy_id: 'unknown' }],
  [
    { entryPrice: 0, entry_price: -1, price: '1.085' },
    { entryPrice: 1.085, entry: 1.085, price: 1.085 },
  ],
  [{ time: 1709647620000 }, { timestamp: '2024-03-05T14:07:00.000Z' }],
  [{ strategy: 'rsi' }, { strategy_id: 'rsi_simple' }],
  [{ strategy: 'combo', combo_strategies: ['rsi', 'ema'] }, { strategy_id: 'combo_rsi_ema' }],
  [{ signal_id: 'rsi_17' }, { id: 'rsi_17', strategy_id: 'rsi_simple' }],
  [{ registry_strategy_id: 'a_1', strategy_id: 'b_2' }, { strategy_id: 'a_1' }],
])('reads %j', (raw, expected) => {
  // Only the named fields are compared; a record without a time is stamped with the current one,
  // which no fixed value could match.
  expect(formatSignalForDisplay(raw)).toMatchObject(expected)
})

it('knows a record again, with or without an id or a time', () => {
  const read = createSignalReader()
  const raw = { symbol: 'EUR_USD', type: 'BUY', strategy: 'rsi', timeframe: 'M5' }
  // Two separate copies have to give the very same object, hence toBe. The reader finds it by the
  // record's JSON text.
  expect(read({ ...raw })).toBe(read({ ...raw }))
  // An id made up for a record leaves out the confidence but includes the type.
  expect(read(raw).id).toBe(formatSignalForDisplay({ ...raw, confidence: 0.5 }).id)
  expect(read(raw).id).not.toBe(read({ ...raw, type: 'SELL' }).id)
})

/**
 * The raw fields are spread last, so each test overrides just the defaults it cares about.
 */
const signal = (raw: RawSignal) =>
  formatSignalForDisplay({ type: 'BUY', symbol: 'EUR_USD', confidence: 0.7, ...raw })
const model = 'ml_driver_h1_eur_usd_ensemble'

it('lists what passes the filters, newest first and unreadable times last', () => {
  const signals = [
    signal({ id: 'odd', time: 'yesterday' }),
    signal({ id: 'old', time: '2024-03-05T10:00:00Z', confidence: 75 }),
    signal({ id: 'new', time: '2024-03-05T11:00:00Z', symbol: 'EURUSD', confidence: 80.5 }),
    signal({ id: 'yen', symbol: 'USD_JPY', time: '2024-03-05T12:00:00Z' }),
    signal({ id: 'hold', type: 'NEUTRAL' }),
  ]
  const ids = (filters: object, selected: string[] = []) =>
    filterSignals(signals, { ...noSignalFilters(), ...filters }, selected).map(({ id }) => id)
  // "yesterday" cannot be read and sorts as time 0; NEUTRAL reads as HOLD and is left out.
  expect(ids({})).toEqual(['yen', 'new', 'old', 'odd'])
  expect(ids({ symbol: 'EUR_USD' })).toEqual(['new', 'old', 'odd'])
  // The limit is inclusive: 75 passes, the default of 70 does not.
  expect(ids({ minConfidence: 75 })).toEqual(['new', 'old'])
  expect(ids({ type: 'SELL' })).toEqual([])
  expect(ids({}, ['UNKNOWN'])).toHaveLength(4)
  // (70 + 75 + 80.5) / 3 is 75.17, rounded to 75.2.
  expect(averageConfidenceOf(signals.slice(0, 3))).toBe(75.2)
})

it("never hides a pair's registry signals behind models that have none", () => {
  const registry = signal({ id: 'registry', strategy_id: 'rsi_simple' })
  const filters = { ...noSignalFilters(), symbol: 'EUR_USD' }
  const chips = matchingAiStrategyIds(filters)
  // The selection equals the chip's own models and no AI signal is there, so those models are set
  // aside and nothing is left to filter by.
  expect(filterSignals([registry], filters, chips)).toEqual([registry])
  // One model out of the chip's five counts as ticked by hand, so it does hide the registry
  // signal.
  expect(filterSignals([registry], filters, [model])).toEqual([])
  const ai = signal({ id: 'ai', strategy_id: model })
  expect(filterSignals([registry, ai], filters, chips)).toEqual([ai])
  // The registry strategy is ticked too, so both stay; ids match in any case.
  expect(filterSignals([registry, ai], filters, ['RSI_simple', ...chips])).toHaveLength(2)
})

it('shows a signal of two feeds once, as the later feed tells it', () => {
  const [daily, live] = [signal({ id: 'same' }), signal({ id: 'same', confidence: 0.9 })]
  // The later record takes over the place of the earlier one, so it is found at index 0.
  expect(mergeSignals([daily, signal({ id: 'other' })], [live])[0]).toBe(live)
})
