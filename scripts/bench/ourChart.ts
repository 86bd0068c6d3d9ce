/*
 * Mounts the application's chart on a stage and steers it through its market store. Setting up
 * comes first: the socket and two market calls are replaced, then the candles of both pairs are
 * fetched into the store, and only then is the contestant handed out. Pairs, indicators and
 * drawings go straight into the store, while ticks arrive as socket messages. Replay is started
 * through the chart's own buttons, and its timer step is caught so that the caller sets the pace.
 */
import { createPinia, setActivePinia } from 'pinia'
import { createApp, h, nextTick, shallowRef } from 'vue'
import { marketService } from '@/core/services/api/market'
import type { CandleData } from '@/core/types/candles'
import type { DrawingAnchor } from '@/core/types/chartLayout'
import type { LoggerRegistry } from '@/core/utils/logRegistry'
import { useAuthStore } from '@/features/auth/stores/authStore'
import PlaybackLayer from '@/features/backtesting/components/playback/PlaybackLayer.vue'
import BaseChart from '@/features/charting/components/charts/BaseChart.vue'
import { chartLayersKey } from '@/features/charting/constants/chartLayers'
import DrawingLayer from '@/features/drawing/components/DrawingLayer.vue'
import { drawingTools } from '@/features/drawing/constants/drawingTools'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import type { Contestant, Pair } from './contestant'
import { AVERAGES, CANDLES, priceOfTick } from './market'

const TIMEFRAME = 'M5'
const PAIR_WITHOUT_CANDLES = 'NZD_USD'

/** Takes the place of the tick stream's connection. */
class TickSocket extends EventTarget {
  /**
   * Ticks go to the socket created last, so they follow when a new one is opened.
   */
  static newest: TickSocket
  onopen?: () => void
  onmessage?: (event: { data: string }) => void

  constructor() {
    super()
    TickSocket.newest = this
    // Waits a microtask, because `onopen` can only be set once the constructor has returned.
    queueMicrotask(() => this.onopen?.())
  }

  send(): void {}
  close(): void {}
}

/** The application's chart with everything behind it but the network. */
export async function createOurChart(stage: HTMLElement): Promise<Contestant> {
  // Only sockets created from here on are replaced; an earlier one would get no ticks from `tick`.
  Object.assign(window, { WebSocket: TickSocket })
  marketService.getCandles = (instrument, _timeframe, count = 0) => {
    const candles = CANDLES[instrument as Pair]
    // A chart without candles waits for them, as it does when it opens.
    if (!candles) return new Promise(() => {})
    const toRow = ({ time, ...prices }: CandleData) => ({
      time: new Date(time * 1000).toISOString(),
      ...prices,
    })
    // The default count of 0 gives `slice(-0)`, which is the whole list; a count of 300 gives the
    // newest 300.
    return Promise.resolve(candles.slice(-count).map(toRow))
  }
  marketService.getLatestPrice = () => new Promise(() => {})
  // Log lines are expensive while developer tools listen, as they do here, and are kept for a while.
  const { __LOG_REGISTRY__: logs } = window as unknown as { __LOG_REGISTRY__: LoggerRegistry }
  logs.setGlobalConfig({ consoleOutput: false, maxLocalEntries: 0 })

  const pinia = createPinia()
  // Lets the stores be used here, outside a component. `open` gives the same instance to the
  // application, so both work on the same state.
  setActivePinia(pinia)
  const auth = useAuthStore()
  auth.accessToken = 'bench'
  auth.user = { id: 1, email: '', first_name: '', last_name: '' }
  const market = useMarketStore()
  for (const pair of Object.keys(CANDLES)) await market.fetchCandles(pair, TIMEFRAME)
  // Not awaited, since the candles of this pair never arrive.
  void market.selectChart(PAIR_WITHOUT_CANDLES, TIMEFRAME)

  const showsReplay = shallowRef(false)
  // Reads the ref while rendering, so setting `showsReplay` is enough to mount the playback layer
  // on an open chart.
  const ReplayLayer = () => (showsReplay.value ? h(PlaybackLayer) : null)
  let playNext = () => {}
  const press = (title: string) =>
    stage.querySelector<HTMLElement>(`button[title="${title}"]`)!.click()

  return {
    open() {
      createApp(BaseChart, {
        instrument: PAIR_WITHOUT_CANDLES,
        timeframe: TIMEFRAME,
        height: stage.clientHeight,
      })
        .use(pinia)
        .provide(chartLayersKey, [DrawingLayer, ReplayLayer])
        .mount(stage)
    },
    show: (pair) => void market.selectPair(pair ?? PAIR_WITHOUT_CANDLES),
    addIndicators() {
      for (const period of AVERAGES) {
        market.addIndicator({ id: `sma_${period}`, name: `SMA (${period})`, params: [period] })
      }
    },
    addDrawings() {
      // Drawing 0 spans candles 0 to 40 of these 110 and drawing 49 spans 49 to 89, so the newest
      // 20 stay free of anchors.
      const candles = CANDLES[market.selectedPair as Pair].slice(-110)
      for (let number = 0; number < 50; number++) {
        const [start, end] = [candles[number]!, candles[number + 40]!].map(({ time, close }) => ({
          time,
          price: close,
        })) as [DrawingAnchor, DrawingAnchor]
        const type = drawingTools[number % drawingTools.length]!.id
        const id = `${type}_${number}`
        market.addDrawing({ id, type, start, end, visible: true, selected: false })
      }
    },
    tick(number) {
      const last = CANDLES[market.selectedPair as Pair].at(-1)!
      const mid = priceOfTick(number, last)
      const time = new Date(last.time * 1000).toISOString()
      const tick = { type: 'tick', bid: mid - 0.0001, ask: mid + 0.0001, mid, time }
      TickSocket.newest.onmessage?.({ data: JSON.stringify(tick) })
    },
    async rewind() {
      showsReplay.value = true
      // The playback buttons exist only after this render.
      await nextTick()
      press('Skip to Start')
      press('Play/Pause')
      // Nobody waits here for the time between two candles.
      const setInterval = window.setInterval.bind(window)
      // An interval started during the next flush hands over its step instead of running;
      // `playNext` then calls that step directly. The real function returns right after the flush,
      // so later timers run as usual.
      Object.assign(window, { setInterval: (step: () => void) => void (playNext = step) })
      await nextTick()
      Object.assign(window, { setInterval })
      return CANDLES[market.selectedPair as Pair].length - 61
    },
    // Wrapped, because `rewind` replaces the variable; passing it directly would keep the empty
    // function.
    playNext: () => playNext(),
  }
}
