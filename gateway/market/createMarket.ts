import { aggregate, emptyBars, mergeBars, type Bar, type Bars } from './bars'
import { activity, DAY_MS, GENESIS_DAY, MINUTES_PER_DAY } from './currencies'
import { findInstrument, type Instrument } from './instruments'
import { createMinutes, minuteTicks, TICK_MS, TICKS_PER_MINUTE } from './minutes'
import { hash } from './random'

export const TIMEFRAME_MINUTES = {
  M1: 1,
  M5: 5,
  M15: 15,
  M30: 30,
  H1: 60,
  H4: 240,
  D1: 1440,
} as const

export type Timeframe = keyof typeof TIMEFRAME_MINUTES

export interface Candle {
  /** Start of the bar, milliseconds since the epoch. */
  time: number
  open: number
  high: number
  low: number
  close: number
  volume: number
  /** False while the bar is still forming. */
  complete: boolean
}

export interface Quote {
  time: number
  bid: number
  ask: number
  mid: number
}

const MINUTE_MS = 60_000
const DAYS_OF_MINUTES_KEPT = 256
const HALF_HOUR = 30

/**
 * A simulated currency market that trades around the clock. Everything follows from the seed and
 * the time: each timeframe is made of the same minutes, and the ticks of a minute form its bar.
 */
export function createMarket(seed: number, now: () => number = Date.now) {
  const fillDay = createMinutes(seed)
  const scratch = emptyBars(MINUTES_PER_DAY)
  const minutesOfDays = new Map<string, Bars>()
  const halfHoursOfDays = new Map<string, Bars>()

  function instrumentOf(code: string): Instrument {
    const instrument = findInstrument(code)
    if (!instrument) throw new RangeError(`Unknown instrument ${code}`)
    return instrument
  }

  function minutesOf(instrument: Instrument, day: number): Bars {
    const key = `${instrument.code}${day}`
    let minutes = minutesOfDays.get(key)
    if (!minutes) {
      minutes = emptyBars(MINUTES_PER_DAY)
      fillDay(minutes, instrument, day)
      if (minutesOfDays.size >= DAYS_OF_MINUTES_KEPT) {
        minutesOfDays.delete(minutesOfDays.keys().next().value!)
      }
      minutesOfDays.set(key, minutes)
    }
    return minutes
  }

  function halfHoursOf(instrument: Instrument, day: number): Bars {
    const key = `${instrument.code}${day}`
    let halfHours = halfHoursOfDays.get(key)
    if (!halfHours) {
      fillDay(scratch, instrument, day)
      halfHours = aggregate(scratch, HALF_HOUR)
      halfHoursOfDays.set(key, halfHours)
    }
    return halfHours
  }

  function ticksOfMinute(instrument: Instrument, minute: number): { bar: Bar; ticks: Int32Array } {
    const index = minute % MINUTES_PER_DAY
    const day = Math.floor(minute / MINUTES_PER_DAY)
    const bar = mergeBars(minutesOf(instrument, day), index, index + 1)
    return { bar, ticks: minuteTicks(hash(seed, instrument.code, 'ticks', minute), bar) }
  }

  /** A minute's bar as its ticks up to `at` have made it. */
  function formingMinute(instrument: Instrument, at: number): Bar {
    const minute = Math.floor(at / MINUTE_MS)
    const { bar, ticks } = ticksOfMinute(instrument, minute)
    const seen = ticks.subarray(0, Math.floor((at % MINUTE_MS) / TICK_MS) + 1)
    return {
      open: bar.open,
      high: Math.max(...seen),
      low: Math.min(...seen),
      close: seen[seen.length - 1]!,
      volume: Math.ceil((bar.volume * seen.length) / TICKS_PER_MINUTE),
    }
  }

  /** The bar that starts at `minute` and lasts `size` minutes, as it stood at `at`. */
  function barAt(instrument: Instrument, minute: number, size: number, at: number): Bar {
    const day = Math.floor(minute / MINUTES_PER_DAY)
    const first = minute % MINUTES_PER_DAY
    const current = Math.floor(at / MINUTE_MS)
    if (minute + size <= current) {
      return size % HALF_HOUR === 0
        ? mergeBars(halfHoursOf(instrument, day), first / HALF_HOUR, (first + size) / HALF_HOUR)
        : mergeBars(minutesOf(instrument, day), first, first + size)
    }
    const forming = formingMinute(instrument, at)
    if (current === minute) return forming
    const past = mergeBars(minutesOf(instrument, day), first, first + current - minute)
    return {
      open: past.open,
      high: Math.max(past.high, forming.high),
      low: Math.min(past.low, forming.low),
      close: forming.close,
      volume: past.volume + forming.volume,
    }
  }

  /** Distance of bid and ask: wider while few trade. Even, so that the mid is a whole price. */
  function spreadAt(instrument: Instrument, at: number): number {
    const hour = new Date(at).getUTCHours()
    const busy = activity(instrument.base, hour) + activity(instrument.quote, hour)
    return 2 * Math.round((instrument.spread * (busy < 0.8 ? 1.8 : busy < 1.4 ? 1.2 : 1)) / 2)
  }

  /** Bid, ask and mid around a mid price that held at `at`. */
  function quoteAround(code: string, mid: number, at: number): Quote {
    const instrument = instrumentOf(code)
    const units = 10 ** instrument.digits
    const middle = Math.round(mid * units)
    const half = spreadAt(instrument, at) / 2
    return { time: at, bid: (middle - half) / units, ask: (middle + half) / units, mid }
  }

  function quote(code: string, at = now()): Quote {
    const instrument = instrumentOf(code)
    const time = Math.max(at, GENESIS_DAY * DAY_MS)
    const { ticks } = ticksOfMinute(instrument, Math.floor(time / MINUTE_MS))
    const price = ticks[Math.floor((time % MINUTE_MS) / TICK_MS)]!
    return quoteAround(code, price / 10 ** instrument.digits, time)
  }

  /** The newest `count` bars as they stood at `at`, oldest first, the forming one last. */
  function candles(code: string, timeframe: Timeframe, count: number, at = now()): Candle[] {
    const instrument = instrumentOf(code)
    const size = TIMEFRAME_MINUTES[timeframe]
    const units = 10 ** instrument.digits
    const current = Math.floor(at / MINUTE_MS)
    const last = current - (current % size)
    const first = Math.max(last - (count - 1) * size, GENESIS_DAY * MINUTES_PER_DAY)
    const series: Candle[] = []
    for (let minute = first; minute <= last; minute += size) {
      const bar = barAt(instrument, minute, size, at)
      series.push({
        time: minute * MINUTE_MS,
        open: bar.open / units,
        high: bar.high / units,
        low: bar.low / units,
        close: bar.close / units,
        volume: bar.volume,
        complete: minute < last,
      })
    }
    return series
  }

  return { quote, quoteAround, candles }
}

export type Market = ReturnType<typeof createMarket>
