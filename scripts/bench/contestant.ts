export type Pair = 'EUR_USD' | 'GBP_USD'

export interface Contestant {
  /** Puts a chart without candles on the page. */
  open: () => void
  /** Draws all candles of a pair; without one, none. */
  show: (pair?: Pair) => void
  /** Puts three moving averages on the chart. */
  addIndicators: () => void
  /** Puts 50 drawings of all kinds among the newest candles; the kit alone knows none. */
  addDrawings: () => void
  tick: (number: number) => void
  /** Goes back to the first candles, to play the others one by one; tells how many there are. */
  rewind: () => Promise<number>
  playNext: () => void
}
