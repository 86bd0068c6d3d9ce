/*
 * Checks how chart layouts are named, cleaned, read back and saved in browser storage. Most tests
 * save or plant an entry and then compare what `loadChartLayout` returns. Fake timers let the last
 * test step through the save delay without waiting.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { savedStorage } from '@/core/utils/storage'
import {
  flushScheduledChartLayoutSave,
  getChartLayoutStorageKey,
  loadChartLayout,
  saveChartLayout,
  scheduleSaveChartLayout,
} from './chartLayoutPersistence'

const owner = { userId: 42, instrument: 'EUR_USD', timeframe: 'D1' }
const anchor = { time: 1, price: 1.1 }
/**
 * Carries what saving must change: a screen position `x` beside the text, and a selection. The
 * hidden state has to survive.
 */
const drawing = {
  id: 'text_1',
  type: 'text',
  start: { ...anchor, point: { text: 'Note', x: 5 } },
  end: anchor,
  visible: false,
  selected: true,
}
/**
 * Writes past `saveChartLayout`, which would clean the damaged entries before they were stored.
 */
const store = (key: string, value: object) => localStorage.setItem(key, JSON.stringify(value))

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
})
afterEach(() => {
  vi.useRealTimers()
})

// The rows cover a slash in the pair, empty parts that fall back to defaults, user 0 as a real
// user, and null as the anonymous one.
it.each([
  [{ userId: 42, instrument: 'EUR/USD', timeframe: '' }, 'chartLayout_42_EUR_USD_H1'],
  [{ userId: 0, instrument: '', timeframe: 'M5' }, 'chartLayout_0_EUR_USD_M5'],
  [{ userId: null, instrument: 'GBP_USD', timeframe: 'H1' }, 'chartLayout_anonymous_GBP_USD_H1'],
])('keeps the layout of %o under %s', (layoutOwner, key) => {
  expect(getChartLayoutStorageKey(layoutOwner)).toBe(key)
})

it('keeps what a user made and leaves out what only the screen knew', () => {
  const rsi = { id: 'rsi_14', settings: { color: 'red' } }
  saveChartLayout(owner, { drawings: [drawing], indicators: [{ ...rsi, series: {}, data: [] }] })
  expect(loadChartLayout(owner)).toMatchObject({
    drawings: [{ ...drawing, start: { ...anchor, point: { text: 'Note' } }, selected: false }],
    indicators: [rsi],
  })
  // Looks at the raw text, because loading cleans the entry as well and would hide an `x` that had
  // been stored.
  expect(localStorage.getItem(getChartLayoutStorageKey(owner))).not.toContain('"x"')
})

it('finds daily layouts under their former name, and leaves out damaged entries', () => {
  const end = { time: '60', price: '1.2' }
  // The first drawing is repaired: its number strings are converted and the missing visibility
  // becomes true. The one without an end and the null are dropped.
  const drawings = [{ ...drawing, end, visible: undefined }, { ...drawing, end: undefined }, null]
  store('chartLayout_42_EUR_USD_D', { version: 1, drawings, indicators: [{ id: 7 }] })
  expect(loadChartLayout(owner)).toMatchObject({
    drawings: [{ end: { time: 60, price: 1.2 }, visible: true }],
    indicators: [],
  })
  store('chartLayout_42_EUR_USD_D1', { version: 2, drawings })
  expect(loadChartLayout({ ...owner, timeframe: 'H1' })).toBeNull()
})

it('repairs or drops damaged indicators', () => {
  const config = { id: 'macd_12_26_9', name: 'MACD', params: [12, 26, 9] }
  const many = Array.from({ length: 400 }, (_, i) => ({ id: `sma_${i}`, params: [i] }))
  // The later 'sma_5' is dropped for its params, and the earlier valid one falls outside the last
  // 50. The two 'macd_12_26_9' entries become one.
  store(getChartLayoutStorageKey(owner), {
    version: 1,
    indicators: [...many, { id: 'sma_5', params: '5' }, { ...config, settings: null }, config],
  })
  const { indicators = [] } = loadChartLayout(owner) ?? {}
  expect(indicators.length).toBeLessThan(100)
  expect(indicators.at(-1)).toEqual(config)
  expect(indicators.map(({ id }) => id)).not.toContain('sma_5')
})

it('saves once after a run of changes, at once when the page goes, and nothing unchanged', () => {
  const write = vi.spyOn(savedStorage, 'write')
  // The changes come 100 ms apart, less than the delay of 200 ms, so each one restarts the timer
  // before it fires.
  for (const indicators of [[], [{ id: 'a' }], [{ id: 'b' }]]) {
    scheduleSaveChartLayout(owner, { drawings: [], indicators })
    vi.advanceTimersByTime(100)
  }
  flushScheduledChartLayoutSave(owner)
  // The first flush has removed the pending save, so this one and the time that passes afterwards
  // write nothing.
  flushScheduledChartLayoutSave(owner)
  vi.advanceTimersByTime(1000)
  expect(write).toHaveBeenCalledOnce()
  expect(loadChartLayout(owner)?.indicators).toEqual([{ id: 'b' }])
})
