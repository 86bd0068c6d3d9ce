/*
 * Checks the range of candle indexes for several sets of trades, on hourly candles from hour 1000
 * on, so that hour 1010 is index 10.
 */
import { expect, test } from 'vitest'
import { barsOfTrades } from './barsOfTrades'

const HOUR = 3600
const bar = (hour: number) => ({
  time: hour * HOUR,
  ...{ open: 1, high: 1, low: 1, close: 1, volume: 1 },
})
const candles = Array.from({ length: 100 }, (_, index) => bar(1000 + index))
/**
 * Entry as ISO text and exit in seconds, so both forms are read.
 */
const trade = (entry: number, exit: number) => ({
  entry_time: new Date(entry * HOUR * 1000).toISOString(),
  exit_time: exit * HOUR,
})

test.each([
  ['a single moment', [trade(1010, 1010)], { from: 9, to: 11 }],
  ['a wide span', [trade(1020, 1030), trade(1060, 1070)], { from: 16, to: 75 }],
  ['trades older than the candles', [trade(10, 12)], null],
  ['a trade that began before the candles', [trade(990, 1005)], { from: 4, to: 6 }],
  ['no trades', [], null],
])('shows %s', (_, trades, bars) => {
  expect(barsOfTrades(trades, candles)).toEqual(bars)
})
