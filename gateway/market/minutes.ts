import type { Bar, Bars } from './bars'
import { activity, createStrengths, CURRENCIES, MINUTES_PER_DAY } from './currencies'
import type { Instrument } from './instruments'
import { hash, NOISE, noiseAt, randomFrom } from './random'

/** Ticks of a minute: one each quarter of a second. */
export const TICKS_PER_MINUTE = 240
export const TICK_MS = 60_000 / TICKS_PER_MINUTE

/** For figures from 0 up; several times faster than `Math.round`, and years of minutes need it. */
const rounded = (figure: number) => (figure + 0.5) | 0

/** Writes a pair's minutes of a day into `bars`. Each minute opens where the last one closed. */
export type FillDay = (bars: Bars, instrument: Instrument, day: number) => void

export function createMinutes(seed: number): FillDay {
  const strengths = createStrengths(seed)
  const baseStrength = new Float64Array(MINUTES_PER_DAY + 1)
  const quoteStrength = new Float64Array(MINUTES_PER_DAY + 1)

  return (bars, { code, base, quote, digits }, day) => {
    const { open: opens, close: closes, high, low, volume } = bars
    strengths.fillDay(baseStrength, base, day)
    strengths.fillDay(quoteStrength, quote, day)
    const key = hash(seed, code, 'bars', day)
    const midnight = baseStrength[0]! - quoteStrength[0]!
    const firstPrice = Math.exp(midnight) * 10 ** digits

    let open = rounded(firstPrice)
    const dailyMove = Math.hypot(CURRENCIES[base].dailyMove, CURRENCIES[quote].dailyMove)
    const usualReach = (open * dailyMove) / Math.sqrt(MINUTES_PER_DAY)
    // How far minutes have been going lately: it sets the length of wicks and the volume.
    let reach = usualReach * Math.sqrt(activity(base, 0))
    for (let minute = 0; minute < MINUTES_PER_DAY; minute++) {
      // The exponential's series: exact enough for the small change of a day, and quick.
      const change = baseStrength[minute + 1]! - quoteStrength[minute + 1]! - midnight
      const growth = 1 + change * (1 + change * (0.5 + change * (1 / 6 + change * (1 / 24))))
      const close = rounded(firstPrice * growth)
      reach += (Math.abs(close - open) - reach) / 16
      const above = Math.abs(NOISE[noiseAt(key, minute * 2)]!)
      const below = Math.abs(NOISE[noiseAt(key, minute * 2 + 1)]!)
      opens[minute] = open
      closes[minute] = close
      high[minute] = Math.max(open, close) + rounded(above * reach * 0.6)
      low[minute] = Math.min(open, close) - rounded(below * reach * 0.6)
      volume[minute] = rounded(6 + (reach / usualReach) * 45 * (0.6 + above * 0.5))
      open = close
    }
  }
}

/**
 * The ticks within a minute's bar. They start at its open, touch its high and its low, end at its
 * close and never leave its range.
 */
export function minuteTicks(seed: number, { open, high, low, close }: Bar): Int32Array {
  const random = randomFrom(seed)
  const last = TICKS_PER_MINUTE - 1
  const early = 15 + Math.floor(random() * 95)
  const late = 120 + Math.floor(random() * 100)
  // A rising minute mostly dips first.
  const dipsFirst = random() < (close > open ? 0.75 : 0.25)
  const corners: [tick: number, price: number][] = [
    [0, open],
    [early, dipsFirst ? low : high],
    [late, dipsFirst ? high : low],
    [last, close],
  ]

  const ticks = new Int32Array(TICKS_PER_MINUTE)
  const jitter = Math.max(1, (high - low) * 0.12)
  for (let leg = 1; leg < corners.length; leg++) {
    const [fromTick, fromPrice] = corners[leg - 1]!
    const [toTick, toPrice] = corners[leg]!
    let price = fromPrice
    ticks[fromTick] = fromPrice
    for (let tick = fromTick + 1; tick < toTick; tick++) {
      // Prices rest for a while before they move again.
      if (random() < 0.4) {
        const way = (tick - fromTick) / (toTick - fromTick)
        const wander = (random() + random() - 1) * 2 * jitter
        price = Math.round(fromPrice + (toPrice - fromPrice) * way + wander)
        price = Math.min(high, Math.max(low, price))
      }
      ticks[tick] = price
    }
    ticks[toTick] = toPrice
  }
  return ticks
}
