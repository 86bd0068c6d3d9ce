/*
 * Pins down how loosely written pairs, timeframes and times are brought to one form, and what
 * comes out when they can't be read.
 */
import { describe, expect, it } from 'vitest'
import { toChartTime } from './chartTime'
import { pairLetters, pipsText, priceText, toInstrumentCode, toPairName } from './pairs'
import { normalizeTimeframe, timeframeSeconds } from './timeframes'

describe('pairs', () => {
  // Case, spaces and separators go first; the six letters left are split after the third.
  it.each(['EUR_USD', 'EUR/USD', 'eurusd', ' EUR-USD '])('are one pair as %j', (written) => {
    expect(toInstrumentCode(written)).toBe('EUR_USD')
    expect(toPairName(written)).toBe('EUR/USD')
    expect(pairLetters(written)).toBe('EURUSD')
  })

  it('show prices and pips in their own precision', () => {
    expect(priceText(1.1, 'EUR_USD')).toBe('1.10000')
    expect(priceText(157.2, 'USD/JPY')).toBe('157.200')
    expect(priceText(Number.NaN, 'EUR_USD')).toBe('—')
    // 0.00023 / 0.0001 is 2.3 pips; for yen pairs a pip is 0.01, so 0.023 gives the same.
    expect(pipsText(0.00023, 'EUR_USD')).toBe('2.3')
    expect(pipsText(0.023, 'USD_JPY')).toBe('2.3')
    expect(pipsText(null, 'EUR_USD')).toBe('0.0')
  })
})

describe('timeframes', () => {
  // Number and unit may come in either order. What isn't supported, such as `1m` or `W1`, falls
  // back to H1.
  it.each([
    ['h1', 'H1'],
    [' 4 h ', 'H4'],
    ['D', 'D1'],
    ['1d', 'D1'],
    ['15m', 'M15'],
    ['1m', 'H1'],
    ['W1', 'H1'],
    ['', 'H1'],
    [undefined, 'H1'],
  ])('%j is %s', (written, code) => {
    expect(normalizeTimeframe(written)).toBe(code)
  })

  it('know their length', () => {
    expect(timeframeSeconds('D')).toBe(86_400)
  })
})

describe('chart times', () => {
  // Milliseconds are cut to whole seconds, and texts without a zone are read as UTC.
  it.each([
    [1_767_225_600, 1_767_225_600],
    [1_767_225_600_500, 1_767_225_600],
    ['2026-01-01T00:00:00.000000000Z', 1_767_225_600],
    ['2026-01-01T00:00:00', 1_767_225_600],
    ['2026-01-01 00:00:00', 1_767_225_600],
    [new Date('2026-01-01T00:00:00Z'), 1_767_225_600],
    ['soon', null],
    [null, null],
  ])('%j is %j', (time, seconds) => {
    expect(toChartTime(time)).toBe(seconds)
  })
})
