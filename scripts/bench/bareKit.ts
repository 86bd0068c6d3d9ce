/*
 * Wraps the bare charting library in the interface that the bench drives, as the baseline for
 * comparison. Opening creates the candle series that the other steps need; showing a pair sets the
 * candles that ticks and replays then work on.
 */
import {
  CandlestickSeries,
  LineSeries,
  createChart,
  type CandlestickData,
  type ISeriesApi,
} from 'lightweight-charts'
import type { Contestant } from './contestant'
import { AVERAGES, CANDLES, priceOfTick } from './market'

/** The charting kit alone, used as sparingly as it can be. */
export function createBareKit(stage: HTMLElement): Contestant {
  const averages: ISeriesApi<'Line'>[] = []
  let candles: ISeriesApi<'Candlestick'>
  let shown: CandlestickData[] = []
  let played = 0

  const drawAverages = () => {
    // Each line gets the closing prices themselves, so the baseline pays for drawing the averages
    // but not for calculating them.
    const closes = shown.map(({ time, close }) => ({ time, value: close }))
    for (const average of averages) average.setData(closes)
  }

  return {
    open() {
      const chart = createChart(stage, { autoSize: true, timeScale: { rightOffset: 36 } })
      candles = chart.addSeries(CandlestickSeries)
    },
    show(pair) {
      shown = pair ? (CANDLES[pair] as unknown as CandlestickData[]) : []
      candles.setData(shown)
      drawAverages()
    },
    addIndicators() {
      const chart = candles.getPane()
      for (let count = 0; count < AVERAGES.length; count++)
        averages.push(chart.addSeries(LineSeries))
      drawAverages()
    },
    addDrawings() {},
    tick(number) {
      const last = shown.at(-1)!
      const close = priceOfTick(number, last)
      // The same time replaces the last candle instead of adding one. The copy keeps the shared
      // market data unchanged.
      candles.update({ ...last, close })
      for (const average of averages) average.update({ time: last.time, value: close })
    },
    rewind() {
      // The first candle is already on show after rewinding, so 5000 candles leave 4999 to play.
      // Calling playNext more often than this runs past the end.
      const toPlay = shown.length - 1
      played = 1
      candles.setData(shown.slice(0, played))
      for (const average of averages) average.setData([])
      return Promise.resolve(toPlay)
    },
    playNext() {
      const next = shown[played++]!
      candles.update(next)
      for (const average of averages) average.update({ time: next.time, value: next.close })
    },
  }
}
