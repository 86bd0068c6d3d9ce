/** Bars in columns, prices in whole units of the pair's last decimal. */
export interface Bars {
  open: Int32Array
  high: Int32Array
  low: Int32Array
  close: Int32Array
  volume: Int32Array
}

export interface Bar {
  open: number
  high: number
  low: number
  close: number
  volume: number
}

export function emptyBars(length: number): Bars {
  // One allocation for all columns: years of minutes pass through here.
  const cells = new Int32Array(length * 5)
  const column = (index: number) => cells.subarray(index * length, (index + 1) * length)
  return { open: column(0), high: column(1), low: column(2), close: column(3), volume: column(4) }
}

/** One bar out of those from `start` up to, not including, `end`. */
export function mergeBars(bars: Bars, start: number, end: number): Bar {
  let high = bars.high[start]!
  let low = bars.low[start]!
  let volume = 0
  for (let index = start; index < end; index++) {
    if (bars.high[index]! > high) high = bars.high[index]!
    if (bars.low[index]! < low) low = bars.low[index]!
    volume += bars.volume[index]!
  }
  return { open: bars.open[start]!, high, low, close: bars.close[end - 1]!, volume }
}

/** Bars that each hold `size` of the given ones. */
export function aggregate(bars: Bars, size: number): Bars {
  const merged = emptyBars(bars.open.length / size)
  for (let index = 0; index < merged.open.length; index++) {
    const bar = mergeBars(bars, index * size, (index + 1) * size)
    merged.open[index] = bar.open
    merged.high[index] = bar.high
    merged.low[index] = bar.low
    merged.close[index] = bar.close
    merged.volume[index] = bar.volume
  }
  return merged
}
