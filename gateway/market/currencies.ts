import { bell, hash, NOISE, noiseAt, randomFrom } from './random'

/**
 * Every currency has a strength of its own that wanders through time; a pair's price is the
 * difference of two of them. So all pairs agree with one another, and a strong dollar shows in
 * each dollar pair at once.
 */
interface Currency {
  /** Worth of one unit in dollars, around which the strength wanders. */
  worth: number
  /** How far the strength moves in a day, as a part of the worth. */
  dailyMove: number
  rhythm: readonly number[]
}

export const MINUTES_PER_DAY = 1440
export const DAY_MS = 86_400_000
/** The first day of the history. */
export const GENESIS_DAY = Date.UTC(2024, 0, 1) / DAY_MS

// Activity of each hour of the day (UTC): London's morning, New York's opening, a quiet evening.
const WEST = [3, 3, 3, 3, 3, 4, 8, 13, 14, 11, 9, 9, 13, 17, 18, 15, 10, 7, 5, 4, 3, 2, 2, 3]
const PACIFIC = [9, 10, 9, 7, 6, 6, 8, 11, 12, 9, 8, 8, 12, 15, 15, 12, 8, 6, 5, 4, 3, 3, 5, 8]

/** In the order in which a pair names them: EUR_USD, never USD_EUR. */
export const CURRENCIES = {
  EUR: { worth: 1.1, dailyMove: 0.0022, rhythm: WEST },
  GBP: { worth: 1.28, dailyMove: 0.0028, rhythm: WEST },
  AUD: { worth: 0.665, dailyMove: 0.0038, rhythm: PACIFIC },
  NZD: { worth: 0.605, dailyMove: 0.004, rhythm: PACIFIC },
  USD: { worth: 1, dailyMove: 0.0033, rhythm: WEST },
  CAD: { worth: 1 / 1.365, dailyMove: 0.002, rhythm: WEST },
  CHF: { worth: 1 / 0.885, dailyMove: 0.0026, rhythm: WEST },
  JPY: { worth: 1 / 148, dailyMove: 0.0038, rhythm: PACIFIC },
} satisfies Record<string, Currency>

export type CurrencyCode = keyof typeof CURRENCIES

const dayTotals = new Map([WEST, PACIFIC].map((rhythm) => [rhythm, rhythm.reduce((a, b) => a + b)]))

/** How busy an hour of the day (UTC) is for a currency; 1 is the average. */
export function activity(code: CurrencyCode, hour: number): number {
  const { rhythm } = CURRENCIES[code]
  return ((rhythm[hour] ?? 0) * 24) / (dayTotals.get(rhythm) ?? 1)
}

interface DayPlan {
  /** Logarithm of the worth at each midnight since genesis. */
  midnights: number[]
  drift: number
}

// A stretch of minutes shares one pace, so that quiet and busy spells alternate within an hour.
const SPELL_MINUTES = 20

export function createStrengths(seed: number) {
  const plans = new Map<CurrencyCode, DayPlan>()
  const elapsed = new Float64Array(MINUTES_PER_DAY + 1)

  function midnight(code: CurrencyCode, day: number): number {
    const { worth, dailyMove } = CURRENCIES[code]
    const home = Math.log(worth)
    let plan = plans.get(code)
    if (!plan) plans.set(code, (plan = { midnights: [home], drift: 0 }))
    const { midnights } = plan
    for (let next = midnights.length; next <= day - GENESIS_DAY; next++) {
      const random = randomFrom(hash(seed, code, 'day', next))
      const last = midnights[next - 1] ?? home
      // The drift carries trends of some weeks; the pull home keeps levels plausible for years.
      plan.drift = plan.drift * 0.93 + bell(random) * dailyMove * 0.07
      midnights.push(last + plan.drift + bell(random) * dailyMove + (home - last) * 0.008)
    }
    return midnights[day - GENESIS_DAY] ?? home
  }

  /** Writes the strength at each minute of a day into `path`, both midnights included. */
  function fillDay(path: Float64Array, code: CurrencyCode, day: number): void {
    const key = hash(seed, code, 'minutes', day)
    const random = randomFrom(key)
    path[0] = 0
    let walked = 0
    let spent = 0
    let pace = 0
    let step = 0
    for (let minute = 0; minute < MINUTES_PER_DAY; minute++) {
      if (minute % SPELL_MINUTES === 0) {
        pace = activity(code, Math.floor(minute / 60)) * (0.35 + 2 * random() ** 2)
        step = Math.sqrt(pace)
      }
      walked += NOISE[noiseAt(key, minute)]! * step
      spent += pace
      path[minute + 1] = walked
      elapsed[minute + 1] = spent
    }

    // Bend the walk so that it ends where the next day begins.
    const from = midnight(code, day)
    const to = midnight(code, day + 1)
    const scale = CURRENCIES[code].dailyMove / Math.sqrt(spent)
    const bend = (to - from - walked * scale) / spent
    for (let minute = 0; minute <= MINUTES_PER_DAY; minute++) {
      path[minute] = from + path[minute]! * scale + elapsed[minute]! * bend
    }
    path[MINUTES_PER_DAY] = to
  }

  return { fillDay }
}
