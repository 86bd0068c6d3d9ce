/*
 * Checks which candles have to be drawn again when a chart showing times 1, 2 and 3 gets another
 * list. The table covers new lists, and the last test a list that was changed in place.
 */
import { expect, it } from 'vitest'
import { changedCandles } from './changedCandles'

/**
 * `close` defaults to the time, so two candles of the same time are equal unless a test gives
 * another close.
 */
const candle = (time: number, close = time) => ({
  time,
  open: 1,
  high: 9,
  low: 0,
  close,
  volume: 0,
})
const series = (...times: number[]) => times.map((time) => candle(time))
const drawn = series(1, 2, 3)

// Each row has the next list and the times expected to be drawn; null asks for a full redraw,
// while an empty list means nothing to do.
it.each([
  ['the same list', drawn, []],
  ['another last candle', [...series(1, 2), candle(3, 4)], [3]],
  ['a new candle', series(1, 2, 3, 4), [4]],
  ['a new candle after a last price', [...series(1, 2), candle(3, 4), candle(4)], [3, 4]],
  ['a full list that dropped its oldest', series(2, 3, 4), [4]],
  ['older candles', series(0, 1, 2, 3), null],
  ['a correction further back', [candle(1, 5), ...series(2, 3)], null],
  ['a corrected volume', [{ ...candle(1), volume: 7 }, ...series(2, 3)], null],
  ['another time', series(11, 12, 13), null],
  ['nothing', [], null],
])('%s: draws only what changed', (_, next, times) => {
  const changed = changedCandles(drawn, next, drawn.at(-1))
  expect(changed?.map(({ time }) => time) ?? null).toEqual(times)
  // With nothing drawn there is no last candle to find in `next`, so the answer is null for every
  // row.
  expect(changedCandles([], next, undefined)).toBeNull()
})

it('finds what a list has changed in place', () => {
  // Both arguments are the same array, so only the separate last candle can reveal a change: it
  // was drawn with a close of 4, and the list now has 3.
  expect(changedCandles(drawn, drawn, candle(3, 4))).toEqual([candle(3)])
  expect(changedCandles(drawn, drawn, candle(2))).toEqual([candle(3)])
})
