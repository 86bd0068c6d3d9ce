const WEEK = 7 * 86_400

type Times = readonly { readonly time: number }[]

/**
 * Where a time lies, counted in candles from the oldest one; a fraction lies between two. Before
 * and after the candles every week is taken to be like the nearest one, so that weekends don't
 * count and what was drawn into the future stays in place once the candles come.
 */
export function barAtTime(candles: Times, time: number, period: number): number {
  const last = candles.length - 1
  const oldest = candles[0]!.time
  const newest = candles[last]!.time
  if (time >= oldest && time <= newest) return findBar(candles, time)
  const barsPerWeek = countWeek(candles, time > newest)
  const edge = time > newest ? newest : oldest
  if (!barsPerWeek) return (time > newest ? last : 0) + (time - edge) / period
  const weeks = awayFromZero((time - edge) / WEEK)
  return findBar(candles, time - weeks * WEEK) + weeks * barsPerWeek
}

/** The time of a bar, whole ones only; the opposite of `barAtTime`. */
export function timeOfBar(candles: Times, bar: number, period: number): number {
  const last = candles.length - 1
  const inside = candles[bar]
  if (inside) return inside.time
  const barsPerWeek = countWeek(candles, bar > last)
  const edge = bar > last ? last : 0
  if (!barsPerWeek) return candles[edge]!.time + (bar - edge) * period
  const weeks = awayFromZero((bar - edge) / barsPerWeek)
  return candles[bar - weeks * barsPerWeek]!.time + weeks * WEEK
}

/** How many candles the newest or the oldest week has; 0 when there is less than a week. */
function countWeek(candles: Times, isNewest: boolean): number {
  const last = candles.length - 1
  const oldest = candles[0]!.time
  const newest = candles[last]!.time
  if (newest - oldest < WEEK) return 0
  return isNewest
    ? last - Math.floor(findBar(candles, newest - WEEK))
    : Math.ceil(findBar(candles, oldest + WEEK))
}

/** Takes times from the first to the last candle's. */
function findBar(candles: Times, time: number): number {
  let low = 0
  let high = candles.length - 1
  while (high - low > 1) {
    const middle = (low + high) >> 1
    if (candles[middle]!.time <= time) low = middle
    else high = middle
  }
  const from = candles[low]!.time
  const to = candles[high]!.time
  return to > from ? low + (time - from) / (to - from) : low
}

function awayFromZero(value: number): number {
  return Math.sign(value) * Math.ceil(Math.abs(value))
}
