/*
 * Checks the chart helpers for timeframes, candles and instrument names. The candle cases share
 * one plain record and vary it by spreading. Displayed times are compared with each other instead
 * of with fixed texts, since their wording depends on the machine's locale and time zone.
 */
import { describe, expect, it } from 'vitest'
import {
  findNearestCandle,
  formatOandaInstrument,
  formatTime,
  generateSampleData,
  getTimeframeInMs,
  isValidCandle,
  mergeCandles,
  normalizeCandle,
  normalizeTimestamp,
  type CandleLike,
} from './chartUtils'

const candle = { time: 200, open: 1.1, high: 1.3, low: 1, close: 1.2, volume: 7 }

describe('timeframes', () => {
  // A missing count means one, so D lasts as long as D1.
  it.each([
    ['M15', 900_000],
    ['H4', 14_400_000],
    ['D1', 86_400_000],
    ['D', 86_400_000],
    ['W1', 60_000],
  ])('%s lasts %i ms', (timeframe, length) => {
    expect(getTimeframeInMs(timeframe)).toBe(length)
  })

  it.each([
    ['M5', '12:00:00'],
    ['H4', '12:00:00'],
    ['D1', '00:00:00'],
  ])('%s candles start at whole multiples of it', (timeframe, start) => {
    // Buckets are counted from the Unix epoch in UTC. 12:03:43 therefore falls back to 12:00 both
    // for five minutes and for four hours, as 12 is a multiple of 4, and to 00:00 UTC for a day.
    const instant = Date.parse('2026-03-02T12:03:43.456Z')
    expect(normalizeTimestamp(instant, timeframe)).toBe(Date.parse(`2026-03-02T${start}Z`))
  })

  it('decide how much of a time is shown', () => {
    const texts = ['M5', 'H1', 'D1'].map((timeframe) => formatTime(1_767_225_600, timeframe))
    expect(new Set(texts).size).toBe(3)
    // The same instant in milliseconds has to read like the one in seconds.
    expect(formatTime(1_767_225_600_000, 'H1')).toBe(texts[1])
  })
})

describe('candles', () => {
  // Number('') is 0, and a low of 0 would pass the range check, so an empty text has to count as
  // no number at all.
  it.each<[string, CandleLike | null, boolean]>([
    ['plain', candle, true],
    ['of texts', { ...candle, time: '2026-01-01T00:00:00Z', close: '1.2' }, true],
    ['absent', null, false],
    ['without a close', { ...candle, close: undefined }, false],
    ['with an empty price', { ...candle, low: '' }, false],
    ['at no time', { ...candle, time: 0 }, false],
    ['that opens above its high', { ...candle, open: 1.4 }, false],
    ['that closes below its low', { ...candle, close: 0.9 }, false],
  ])('one %s is usable: %j %s', (_, record, usable) => {
    expect(isValidCandle(record)).toBe(usable)
  })

  it('are read from texts and foreign fields', () => {
    // The fraction of a second is dropped, the missing volume becomes 0, and the foreign field
    // complete is not carried over.
    const record = { time: '2026-01-01T00:00:00.123456789Z', open: '1', high: 2, low: 1, close: 2 }
    const read = normalizeCandle({ ...record, complete: true } as CandleLike)
    expect(read).toEqual({ time: 1_767_225_600, open: 1, high: 2, low: 1, close: 2, volume: 0 })
    expect(normalizeCandle({ ...record, time: 'soon' })).toBeNull()
    expect(normalizeCandle(null)).toBeNull()
  })

  it('are found by time, the earlier of two equally near', () => {
    const list = [100, 200, 300].map((time) => ({ time }))
    // 150 lies 50 away from both 100 and 200; the strict comparison keeps the one met first.
    expect(findNearestCandle(list, 150)).toBe(list[0])
    expect(findNearestCandle(list, 9999)).toBe(list[2])
    // The distance to NaN is NaN, which is never less than the shortest so far, so no candle is
    // chosen.
    expect(findNearestCandle(list, NaN)).toBeNull()
    expect(findNearestCandle([], 150)).toBeNull()
  })

  it('merge by time', () => {
    const old = [
      { ...candle, time: 100 },
      { ...candle, time: 200 },
    ]
    // The first keeps the time 200 and so competes with an old candle, 150 has to be sorted in
    // between, and the last is dropped because its high of 0 lies below its prices.
    const newer = [
      { ...candle, close: 1.25 },
      { ...candle, time: 150 },
      { ...candle, time: 300, high: 0 },
    ]
    const closes = (update?: boolean) =>
      mergeCandles(old, newer, update).map(({ time, close }) => [time, close])
    expect(closes()).toEqual([
      [100, 1.2],
      [150, 1.2],
      [200, 1.25],
    ])
    expect(closes(false).at(-1)).toEqual([200, 1.2])
    // With nothing to add, the very same array comes back, not a copy.
    expect(mergeCandles(old, null)).toBe(old)
    expect(mergeCandles(null, candle)).toEqual([candle])
  })

  it('can be made up, up to the current one', () => {
    const sample = generateSampleData(3, 'M5')
    const current = normalizeTimestamp(Date.now(), 'M5') / 1000
    // Three five-minute candles, oldest first, with the last in the bucket that holds the present.
    expect(sample.map(({ time }) => current - time)).toEqual([600, 300, 0])
    expect(sample.every(isValidCandle)).toBe(true)
    expect(sample[1]!.open).toBe(sample[2]!.close)
  })
})

it('writes instruments as the broker does', () => {
  expect(formatOandaInstrument('EUR/USD')).toBe('EUR_USD')
  expect(formatOandaInstrument('SPX500/USD')).toBe('SPX500_USD')
  expect(formatOandaInstrument(null)).toBe('')
})
