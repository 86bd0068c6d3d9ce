// @vitest-environment node
import { describe, expect, it } from 'vitest'
import { createMarket, TIMEFRAME_MINUTES, type Candle, type Timeframe } from './createMarket'
import { TICK_MS } from './minutes'

// A Sunday, in the middle of a minute.
const NOW = Date.UTC(2026, 2, 15, 13, 47, 31, 300)
/**
 * Candle times are in milliseconds while TIMEFRAME_MINUTES counts minutes, so lengths are
 * converted with this before they meet a time.
 */
const MINUTE = 60_000

/**
 * Works out a longer bar from candles without using the market's own merging, so the two can be
 * compared. The candles must be oldest first, since open and close are taken by position. An empty
 * list gives an undefined open and a high of -Infinity, which matches no real bar, so a window
 * without minutes fails the test.
 */
function merge(candles: Candle[]) {
  return {
    open: candles[0]?.open,
    high: Math.max(...candles.map(({ high }) => high)),
    low: Math.min(...candles.map(({ low }) => low)),
    close: candles.at(-1)?.close,
    volume: candles.reduce((sum, { volume }) => sum + volume, 0),
  }
}

describe('the simulated market', () => {
  // All tests share this market and the days it has cached. Its clock stands still at NOW, so a
  // call without a time always answers as of 13:47:31.300.
  const market = createMarket(1, () => NOW)

  it('builds every timeframe from the same minutes, the forming bar included', () => {
    // 4320 minutes reach back to 12 March 13:48, well before the oldest daily bar compared below,
    // which starts on 14 March at 00:00.
    const minutes = market.candles('EUR_USD', 'M1', 3 * 1440)
    for (const timeframe of Object.keys(TIMEFRAME_MINUTES) as Timeframe[]) {
      const length = TIMEFRAME_MINUTES[timeframe] * MINUTE
      // Of three bars two remain: one finished and the one still forming. From M30 up, the
      // finished one is read from half-hour bars and not from the minutes, so both ways of
      // building are checked against each other.
      for (const bar of market.candles('EUR_USD', timeframe, 3).slice(1)) {
        // The end is exclusive, so a minute on the border belongs to the next bar. The M15 bar of
        // 13:45 gets three minutes here: 13:45, 13:46 and the forming 13:47.
        const within = minutes.filter(({ time }) => time >= bar.time && time < bar.time + length)
        // Exact equality works for these decimals because both sides divide the same whole prices
        // by the same power of ten. The timeframe is the message shown on failure.
        expect(bar, timeframe).toMatchObject(merge(within))
        expect(bar.complete).toBe(bar.time + length <= NOW)
      }
    }
  })

  it('forms each minute out of its ticks', () => {
    const start = Math.floor(NOW / MINUTE) * MINUTE
    for (const instrument of ['EUR_USD', 'USD_JPY', 'NZD_CHF']) {
      const prices: number[] = []
      // Runs through all 240 ticks, one each 250 ms. Times after NOW are fine, because a time that
      // is passed in takes the place of the clock.
      for (let time = start; time < start + MINUTE; time += TICK_MS) {
        const { bid, ask, mid } = market.quote(instrument, time)
        expect(bid < mid && mid < ask).toBe(true)
        prices.push(mid)
        // The forming bar includes the tick that begins at this very moment, so the price just
        // pushed must already be its close.
        const [forming] = market.candles(instrument, 'M1', 1, time)
        expect(forming).toMatchObject({
          open: prices[0],
          high: Math.max(...prices),
          low: Math.min(...prices),
          close: mid,
          complete: false,
        })
      }
      // One tick into the next minute the finished bar comes from the stored minute and no longer
      // from ticks. It matches only if the ticks touched the stored high and low and ended at the
      // close.
      const [finished, next] = market.candles(instrument, 'M1', 2, start + MINUTE)
      expect(finished).toMatchObject({
        open: prices[0],
        high: Math.max(...prices),
        low: Math.min(...prices),
        close: prices.at(-1),
        complete: true,
      })
      expect(next?.open).toBe(finished?.close)
    }
  })

  it('has no gap between bars, over midnights too', () => {
    // 75,000 minutes, from 22 January 12:00 on, cross 52 midnights. There a day's last close and
    // the next day's open are calculated separately and have to round to the same price.
    const bars = market.candles('GBP_USD', 'M15', 5000)
    expect(bars).toHaveLength(5000)
    const gaps = bars.filter(
      (bar, index) =>
        index > 0 &&
        (bar.open !== bars[index - 1]?.close || bar.time !== bars[index - 1]!.time + 15 * MINUTE),
    )
    expect(gaps).toEqual([])
  })

  it('prices crosses by their legs', () => {
    const [cross, euro, yen] = ['EUR_JPY', 'EUR_USD', 'USD_JPY'].map(
      (instrument) => market.candles(instrument, 'H1', 1)[0]!.open,
    )
    // Each price is rounded on its own, so the product is only nearly equal. With rates around 1.1
    // and 148 the rounding adds up to about 0.002 at most, within the 0.005 that two digits allow.
    expect(cross).toBeCloseTo(euro! * yen!, 2)
  })

  it('moves like a market', () => {
    // Today's bar is dropped because its range is still growing, which leaves 499 whole days.
    const days = market.candles('EUR_USD', 'D1', 500).slice(0, -1)
    const pips = days.reduce((sum, { high, low }) => sum + (high - low) * 10_000, 0) / days.length
    expect(pips).toBeGreaterThan(60)
    expect(pips).toBeLessThan(90)
  })

  it('is the same for the same seed, whatever was asked before, and another for another', () => {
    // The new market has empty caches, while the shared one may have served other pairs and
    // timeframes before. Equal bars show that the order of requests leaves no trace in the prices.
    const again = createMarket(1, () => NOW).candles('EUR_USD', 'H4', 50)
    expect(again).toEqual(market.candles('EUR_USD', 'H4', 50))
    expect(createMarket(2, () => NOW).candles('EUR_USD', 'H4', 50)).not.toEqual(again)
  })
})
