/*
 * Exercises the shared theme object: choosing and toggling palettes, refusing unknown names, and
 * deriving options from the current palette.
 */
import { beforeEach, expect, it } from 'vitest'
import themeState from './chartTheme'

// The theme is one module-wide object, so without this reset a palette set by one test would carry
// over into the next.
beforeEach(() => {
  themeState.setTheme('DARK')
})

it('toggles between dark and light, also from another palette', () => {
  expect(themeState.setTheme('PURPLE')).toBe(true)
  expect(themeState.isDarkMode).toBe(true)
  // Array items are evaluated left to right, so currentTheme is read after the toggle.
  expect([themeState.toggleDarkMode(), themeState.currentTheme]).toEqual([false, 'LIGHT'])
  expect([themeState.toggleDarkMode(), themeState.currentTheme]).toEqual([true, 'DARK'])
})

// 'constructor' is inherited by plain objects and shows that only the table's own keys count;
// 'purple' shows that case matters.
it.each(['purple', 'BLUE', 'constructor'])('refuses the unknown palette %s', (name) => {
  expect(themeState.setTheme(name)).toBe(false)
  expect(themeState.currentTheme).toBe('DARK')
})

it('gives chart options in the colours of the palette', () => {
  themeState.setTheme('PURPLE')
  expect(themeState.getChartOptions()).toMatchObject({
    layout: { background: { color: '#000000' }, textColor: '#D1D4DC' },
    grid: { vertLines: { color: '#4e31a5' } },
    crosshair: { mode: 1, horzLine: { color: '#9370DB', style: 3, labelVisible: true } },
    timeScale: { rightOffset: 5, barSpacing: 6, borderColor: '#6542F4' },
    watermark: { visible: false, color: 'rgba(255, 255, 255, 0.05)' },
  })
})

it.each([
  ['Line', { color: '#2196F3' }],
  ['volume', { upColor: '#26a69a80' }],
  ['histogram', { wickUpColor: '#26a69a' }],
  [42, { wickUpColor: '#26a69a' }],
])('gives series options for %j', (chartType, options) => {
  expect(themeState.getSeriesOptions(chartType)).toMatchObject(options)
})
