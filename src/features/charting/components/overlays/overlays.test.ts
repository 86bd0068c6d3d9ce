/*
 * Mounts four chart overlays with plain props and compares their texts, mostly for missing, zero
 * or unusable values. Times are checked by minutes and seconds only, so that the hour of the local
 * zone does not matter.
 */
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import CandleOverlay from './CandleOverlay.vue'
import CrosshairInfoOverlay from './CrosshairInfoOverlay.vue'
import LoadingErrorOverlay from './LoadingErrorOverlay.vue'
import TickFlowOverlay from './TickFlowOverlay.vue'

// Loading wins over an error, and an empty error counts as none. The retry button appears only
// with an error while no connection is being made.
it.each([
  [{}, '', 0],
  [{ error: '' }, '', 0],
  [{ isLoading: true, error: 'No network' }, 'Loading Chart Data...', 0],
  [{ isLoading: true, loadingMessage: '' }, 'Loading...', 0],
  [{ error: 'No network', isConnecting: true }, 'Error: No network', 0],
  [{ error: 'No network' }, 'Error: No networkRetry Connection', 1],
])('covers the chart for %j with "%s"', (props, text, buttons) => {
  const cover = mount(LoadingErrorOverlay, { props })
  expect(cover.text()).toBe(text)
  expect(cover.findAll('button')).toHaveLength(buttons)
})

it('lists ticks with the time to the millisecond and marks their direction', () => {
  const recentTicks = [
    { price: 1.2, time: Date.UTC(2026, 0, 5, 22, 13, 20, 123), direction: 1 },
    { price: 1.1, time: 0, direction: 0 },
    { price: null, time: 'soon', direction: -1 },
  ]
  const rows = mount(TickFlowOverlay, { props: { recentTicks } }).findAll('li')
  // The time 13:20.123 and the price 1.20000 stand in neighbouring elements, so their texts join
  // without a space.
  expect(rows[0]!.text()).toMatch(/^13:20[.,]1231\.20000$/)
  // A time of zero counts as missing, just like the unreadable one in the next row, but the price
  // beside it is still shown.
  expect(rows[1]!.text()).toBe('N/A1.10000')
  expect(rows[2]!.text()).toBe('N/AN/A')
  expect(rows.map((row) => row.findAll('.up, .down').length)).toEqual([1, 0, 1])
})

it('reads the forming candle, its ticks and its own time first', () => {
  const time = Date.UTC(2026, 0, 5, 14, 5, 9) / 1000
  // With no close the overlay must say N/A, and an original time of zero must not displace the
  // candle's own time.
  const candle = { open: 1.1, high: 1.2, low: 1, time, originalTime: 0 }
  const overlay = mount(CandleOverlay, { props: { candle, tickCount: 0 } })
  for (const text of ['O: 1.10000', 'C: N/A', ':05:09', 'Ticks: 0']) {
    expect(overlay.text()).toContain(text)
  }
})

it('shows what lies under the crosshair and reports a time that is none', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const time = Date.UTC(2026, 0, 5, 14, 5, 9) / 1000
  const texts = (props: object) =>
    mount(CrosshairInfoOverlay, { props: { visible: true, ...props } })
      .findAll('.crosshair > div')
      .map((line) => line.text())

  expect(texts({ time, price: 0 })).toEqual([expect.stringMatching(/:05:09$/), 'Price: 0.00000'])
  expect(texts({ time: 0, ohlc: { open: 151.2 }, pricePrecision: 3 })).toEqual([
    'Time: N/A',
    'O: 151.200',
    'H: N/A',
    'L: N/A',
    'C: N/A',
  ])
  // A missing time is an ordinary case and stays out of the log; only the text that is no valid
  // time, below, is reported, and just once.
  expect(log).not.toHaveBeenCalled()
  expect(texts({ time: '2026-01-05' })).toEqual(['Time: Invalid Time'])
  expect(log).toHaveBeenCalledOnce()
})
