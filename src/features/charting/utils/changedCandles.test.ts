import { expect, it } from 'vitest'
import { changedCandles } from './changedCandles'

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

it.each([
  ['the same list', drawn, [3]],
  ['another last candle', [...series(1, 2), candle(3, 4)], [3]],
  ['a new candle', series(1, 2, 3, 4), [3, 4]],
  ['a full list that dropped its oldest', series(2, 3, 4), [3, 4]],
  ['older candles', series(0, 1, 2, 3), null],
  ['a correction further back', [candle(1, 5), ...series(2, 3)], null],
  ['a corrected volume', [{ ...candle(1), volume: 7 }, ...series(2, 3)], null],
  ['another time', series(11, 12, 13), null],
  ['nothing', [], null],
])('%s: draws only what changed', (_, next, times) => {
  expect(changedCandles(drawn, next)?.map(({ time }) => time) ?? null).toEqual(times)
  expect(changedCandles([], next)).toBeNull()
})
