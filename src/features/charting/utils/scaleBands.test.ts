/*
 * Checks the division of a plot at three heights, from cramped to roomy: bands must follow one
 * another without touching, leave the candles the larger part and stay clear of the lower edge.
 */
import { describe, expect, it } from 'vitest'
import { layOutScales, toScaleMargins } from './scaleBands'

/**
 * The order of the catalogue, which holds however the shown ids are sorted.
 */
const ORDER = ['right', 'rsi', 'macd', 'stoch', 'volume']

describe.each([230, 600, 1200])('on a plot of %i px', (height) => {
  const bandsOf = (shown: string[]) => [...layOutScales(shown, height)]

  it.each([
    [['macd']],
    [['macd', 'rsi']],
    [['stoch', 'macd', 'rsi']],
    [['macd', 'stoch', 'rsi', 'volume']],
  ])('%j have a band each below the candles', (shown) => {
    const bands = bandsOf(shown)
    expect(bands.map(([id]) => id)).toEqual(
      ORDER.filter((id) => id === 'right' || shown.includes(id)),
    )
    expect(bands[0]![1].height).toBeGreaterThan(0.35 * height)
    let end = 0
    for (const [id, band] of bands) {
      expect(band.top, id).toBeGreaterThan(end)
      // Tightest with four scales on 230 px: (115 - 30) / 4 = 21.25 each, less the gap of 8,
      // leaves 13.25.
      expect(band.height, id).toBeGreaterThan(12)
      end = band.top + band.height
    }
    expect(end).toBeLessThan(height - 20)
  })

  it('give the candles the plot back', () => {
    const [[id, band]] = bandsOf([]) as [[string, { top: number; height: number }]]
    const { top, bottom } = toScaleMargins(band, height)
    expect([id, top.toFixed(3), bottom.toFixed(3)]).toEqual(['right', '0.100', '0.180'])
    // Duplicates and `right` itself take no further band.
    expect(bandsOf(['rsi', 'rsi', 'right'])).toEqual(bandsOf(['rsi']))
  })
})
