import { inject, provide, type InjectionKey, type Ref } from 'vue'
import type { CandleSeries } from '@/features/market-data/stores/marketStore'
import type { Chart, MainSeries } from '../utils/chartKit'

/** A chart as its layers see it. */
export interface ChartSurface {
  readonly chart: Readonly<Ref<Chart | null>>
  /** Another chart type brings another series; what lay on the former one is gone with it. */
  readonly mainSeries: Readonly<Ref<MainSeries | null>>
  /** The candles on show. */
  readonly candleSeries: Readonly<Ref<CandleSeries>>
  /** Shows these candles for as long as their pair and timeframe are selected, or, with null, the market's. */
  readonly showCandles: (series: CandleSeries | null) => void
  /** Another series, more of its history or another kind of bars: draw everything. */
  readonly onReplaced: (listener: () => void) => unknown
  /** Only so many candles at the end have changed or are new. */
  readonly onEndChanged: (listener: (count: number) => void) => unknown
  /** Rises in each frame in which times or prices change places: by a move, a zoom, another scale or size. */
  readonly chartScrollTrigger: Readonly<Ref<number>>
  /** Of the plot without its axes. */
  readonly paneSize: Readonly<Ref<{ width: number; height: number }>>
  /** For what would hide candles: teleported there, it gets room of its own under the plot. */
  readonly belowPlot: Readonly<Ref<HTMLElement | null>>
  /**
   * Where a time (UTC seconds) and a price lie, also before the oldest candle and after the newest;
   * null while there are no candles.
   */
  readonly chartToPixel: (time: number, price: number) => { x: number; y: number } | null
  /** What lies under a place, measured from the upper left corner of the plot. */
  readonly pixelToChart: (x: number, y: number) => { time: number; price: number } | null
  readonly isDarkMode: Readonly<Ref<boolean>>
  /** For what fails and leaves the chart usable. */
  readonly reportError: (message: string, cause?: unknown) => void
}

const surfaceKey: InjectionKey<ChartSurface> = Symbol('chart surface')

export function provideChartSurface(surface: ChartSurface): void {
  provide(surfaceKey, surface)
}

/** For whatever lies on a chart, also in its `overlay` slot. */
export function useChartSurface(): ChartSurface {
  const surface = inject(surfaceKey)
  if (!surface) throw new Error('There is no chart around this component')
  return surface
}
