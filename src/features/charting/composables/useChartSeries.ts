import { useEventListener, useTimeoutFn } from '@vueuse/core'
import { computed, onBeforeUnmount, onMounted, shallowRef, watch, type Ref } from 'vue'
import { LatestRequest } from '@/core/utils/latestRequest'
import { useMarketStore, type CandleSeries } from '@/features/market-data/stores/marketStore'
import { isSameChart } from '../utils/isSameChart'

export interface ChartSeriesProps {
  readonly instrument: string
  readonly timeframe: string
  readonly candleCount: number
  /** Such a chart only illustrates: it leaves the user's selection alone. */
  readonly isReadOnly: boolean
}

/** How long the former timeframe stays, so that a quick answer replaces its candles at once. */
const HOLD_MS = 250
const PRICES_EVERY_MS = 5000

/**
 * The candles that a chart shows. A chart follows the market store's selection, brings it in line
 * with its own properties and keeps its history loaded and its prices live.
 */
export function useChartSeries(props: ChartSeriesProps) {
  const market = useMarketStore()
  const requests = new LatestRequest()

  if (!props.isReadOnly) void market.selectChart(props.instrument, props.timeframe)

  const selected = computed<CandleSeries>(() =>
    props.isReadOnly ? market.seriesOf(props.instrument, props.timeframe) : market.series,
  )

  watch(
    () => [props.instrument, props.timeframe] as const,
    ([instrument, timeframe], [formerInstrument, formerTimeframe]) => {
      if (props.isReadOnly) return
      // A property that stays behind the user's own choice must not undo it.
      void market.selectChart(
        instrument === formerInstrument ? market.selectedPair : instrument,
        timeframe === formerTimeframe ? market.selectedTimeframe : timeframe,
      )
    },
  )

  async function load(options?: { pastCache: boolean }): Promise<void> {
    const isLatest = requests.begin()
    const { instrument, timeframe } = selected.value
    await market.fetchCandles(instrument, timeframe, props.candleCount, options)
    if (isLatest() && market.status === 'loaded') market.setStatus('connected')
  }

  watch(selected, () => void load(), { immediate: true })

  const flushLayout = () => {
    if (!props.isReadOnly) market.persistChartLayoutNow()
  }
  useEventListener(window, ['pagehide', 'beforeunload'], flushLayout)

  onMounted(() => {
    if (!props.isReadOnly) market.hydrateChartLayout()
    market.acquirePriceUpdates(PRICES_EVERY_MS)
  })
  onBeforeUnmount(() => {
    requests.cancel()
    flushLayout()
    market.releasePriceUpdates()
    market.setStatus('disconnected')
  })

  const steadySeries = useSteadySeries(selected)
  const shownInstead = shallowRef<CandleSeries | null>(null)

  const isReplay = computed(
    () => shownInstead.value !== null && isSameChart(shownInstead.value, selected.value),
  )

  return {
    candleSeries: computed(() => (isReplay.value ? shownInstead.value! : steadySeries.value)),
    /** Other candles than the market's are on show, which today's prices don't belong to. */
    isReplay,
    showCandles: (series: CandleSeries | null) => void (shownInstead.value = series),
    load,
  }
}

/**
 * Follows the wanted series, but waits a moment for the first candles of another timeframe. The
 * candles of another pair never stand under the name and the prices of the new one.
 */
function useSteadySeries(wanted: Readonly<Ref<CandleSeries>>) {
  const shown = shallowRef(wanted.value)
  const show = () => (shown.value = wanted.value)
  const { start: showLater, stop } = useTimeoutFn(show, HOLD_MS, { immediate: false })

  watch([wanted, () => wanted.value.isLoading && wanted.value.candles.length === 0], (now) => {
    const [{ instrument }, isAwaited] = now
    const { instrument: shownInstrument, candles } = shown.value
    stop()
    if (isAwaited && instrument === shownInstrument && candles.length > 0) showLater()
    else show()
  })

  return shown
}
