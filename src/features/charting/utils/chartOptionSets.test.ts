/*
 * Pins down how two pairs of builders fill gaps: one spreads nested options over shared constants
 * and keeps whatever it is given, the other takes flat settings and treats most falsy values as
 * absent.
 */
import { expect, it } from 'vitest'
import { DEFAULT_CHART_OPTIONS } from '../constants/chartConstants'
import {
  createChartConfig,
  createChartConfiguration,
  createSeriesConfig,
  createSeriesConfiguration,
} from './chartOptionSets'

it('lays given options over the defaults, whole groups at a time', () => {
  const container = { clientWidth: 800, clientHeight: 300 }
  // The options are spread last, so their width beats the container's, and the empty grid replaces
  // the default group instead of being merged into it.
  const options = createChartConfig(container, { width: 500, grid: {} })
  expect(options).toEqual({ ...DEFAULT_CHART_OPTIONS, width: 500, height: 300, grid: {} })
  // Holds only while the constants themselves have a width and height of 0, which is what a
  // missing container gives.
  expect(createChartConfig(null)).toEqual(DEFAULT_CHART_OPTIONS)
  expect(createSeriesConfig('bar', { upColor: 'white' })).toMatchObject({
    upColor: 'white',
    downColor: '#ef5350',
  })
  expect(createSeriesConfig('histogram')).toEqual({})
})

it('completes flat settings, where only a switch can be off', () => {
  const options = createChartConfiguration({
    darkMode: false,
    backgroundColor: '#123456',
    rightOffset: 0,
    timeVisible: false,
  })
  expect(options.layout.background).toEqual({ type: 'solid', color: '#ffffff' })
  // A zero offset falls back to 36, while false survives as a choice.
  expect(options.timeScale).toMatchObject({ rightOffset: 36, timeVisible: false })
  expect(createSeriesConfiguration({ precision: 0, visible: false })).toMatchObject({
    visible: false,
    priceFormat: { type: 'price', precision: 2, minMove: 0.01 },
  })
})
