import { nextTick, onScopeDispose, shallowReactive, watch } from 'vue'
import { sessionUserId } from '@/core/session'
import type { ChartSurface } from '@/features/charting/composables/useChartSurface'
import { useMarketStore, type CandleSeries } from '@/features/market-data/stores/marketStore'
import type { PlaybackPeriod } from '../utils/playbackSpan'
import type { PlaybackData } from './usePlaybackData'

export interface ChartReplayOptions {
  surface: ChartSurface
  playback: PlaybackData
  /** The one that was tested; without a test everything can be played. */
  period: () => PlaybackPeriod | null
}

/**
 * Shows a replay on the chart for as long as it lasts. It plays a copy of the market's candles, so
 * live prices go on unseen and are back as soon as nothing is left to play.
 */
export function useChartReplay({ surface, playback, period }: ChartReplayOptions) {
  const { isReplaying, displayedCandles, playbackCurrentDate } = playback
  const market = useMarketStore()
  let shown: CandleSeries | null = null

  watch(
    () => [market.series, period(), market.series.candles, isReplaying.value] as const,
    ([series, played, candles, replays], former) => {
      // What the market brings meanwhile waits until the end.
      if (replays && series === former?.[0] && played === former[1]) return
      playback.processHistoricalDataForPlayback(candles, played)
    },
    { immediate: true },
  )

  watch([isReplaying, displayedCandles, playbackCurrentDate], ([replays, candles]) => {
    if (!replays) {
      shown = null
      surface.showCandles(null)
      return
    }
    const progress = { candles, lastCandle: candles.at(-1) ?? null }
    if (shown) {
      Object.assign(shown, progress)
      return
    }
    const { instrument, timeframe } = market.series
    shown = shallowReactive({ instrument, timeframe, isLoading: false, error: null, ...progress })
    surface.showCandles(shown)
  })

  watch(sessionUserId, playback.moveToEnd)
  onScopeDispose(() => surface.showCandles(null))

  /** Moves to a date in sight, which stays where it is on the screen. */
  async function moveInSight(date: Date): Promise<void> {
    const timeScale = surface.chart.value?.timeScale()
    const newestBar = () => surface.candleSeries.value.candles.length
    const former = newestBar()
    const room = timeScale?.scrollPosition() ?? 0
    playback.updatePlaybackDate(date)
    await nextTick()
    timeScale?.scrollToPosition(room + former - newestBar(), false)
    // The chart scrolls with its next frame.
    await new Promise(requestAnimationFrame)
  }

  return { moveInSight }
}
