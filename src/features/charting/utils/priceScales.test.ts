/*
 * Checks how indicators find their price scales, which options those scales begin with, and how a
 * new chart is prepared. A MACD configuration is checked for its defaults as well. The chart is a
 * stub with just the calls that the preparation makes.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createMacdConfig } from '../constants/macdDefaults'
import {
  getPriceScaleConfig,
  getPriceScaleId,
  getRangeOptions,
  initializePriceScales,
} from './priceScales'

// Keeps the log out of the test output and lets the warnings be counted.
beforeEach(() => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

// A name or a scale id matches in any case, but only as a whole: `SMA (20)` matches nothing and
// falls back to `right`.
it.each([
  ['MacD', 'macd'],
  ['RSI', 'rsi'],
  ['Stoch', 'stoch'],
  ['Stochastic', 'stoch'],
  ['Volume', 'volume'],
  ['SMA (20)', 'right'],
  ['Bollinger Bands', 'right'],
  ['', 'right'],
])('%j is measured on the scale %s', (name, scaleId) => {
  expect(getPriceScaleId(name)).toBe(scaleId)
})

it('shows values as they are, over the full range where there is one', () => {
  expect(getPriceScaleConfig('rsi')).toMatchObject({ mode: 0, borderVisible: true })
  expect(getPriceScaleConfig('left')).toBeUndefined()

  // The provider is handed a base that yields null, which shows that a fixed range does not depend
  // on what the series hold.
  const spanOf = (id: string) => getRangeOptions(id).autoscaleInfoProvider?.(() => null)?.priceRange
  expect(spanOf('rsi')).toEqual({ minValue: 0, maxValue: 100 })
  expect(spanOf('stoch')).toEqual({ minValue: 0, maxValue: 100 })
  expect(spanOf('macd')).toBeUndefined()
})

it('prepares only the scales that a new chart has', () => {
  const applied: string[] = []
  // Like the kit, hands out a handle for any id and throws once the range of a scale without
  // series is read.
  const priceScale = (id: string) => ({
    getVisibleRange() {
      if (id !== 'right') throw new Error('Value is null')
      return null
    },
    options: () => ({}),
    applyOptions: () => applied.push(id),
  })
  initializePriceScales({ priceScale } as never)
  expect(applied).toEqual(['right'])
  // One warning for each scale that is passed over: macd, rsi, stoch and volume.
  expect(console.warn).toHaveBeenCalledTimes(4)
})

it('completes the settings of a MACD configuration', () => {
  const { settings } = createMacdConfig('macd_12_26_9', { lineColor: '#ffffff' })
  expect(settings).toMatchObject({ lineColor: '#ffffff', signalColor: '#FF6D00', barWidth: 0.8 })
})
