import { computed, readonly, shallowRef } from 'vue'
import type { Candles } from '@/core/types/candles'
import { candleIndexAt, playbackSpan, type PlaybackPeriod } from '../utils/playbackSpan'

/**
 * The candles of a tested period and how far they have been played. On the last one nothing is
 * hidden any more, so that a replay lasts for as long as candles are to come.
 */
export function usePlaybackData() {
  const fullHistoricalData = shallowRef<Candles>([])
  const firstIndex = shallowRef(0)
  const position = shallowRef(0)

  const lastIndex = computed(() => fullHistoricalData.value.length - 1)
  const isReplaying = computed(() => position.value < lastIndex.value)
  const displayedCandles = computed(() => fullHistoricalData.value.slice(0, position.value + 1))
  const dateOf = (index: number) => {
    const candle = fullHistoricalData.value[index]
    return candle ? new Date(candle.time * 1000) : new Date()
  }

  /** Takes the candles up to the end of the period, and stands there. */
  function processHistoricalDataForPlayback(candles: Candles, period: PlaybackPeriod | null): void {
    const { first, last } = playbackSpan(candles, period)
    fullHistoricalData.value = candles.slice(0, last + 1)
    firstIndex.value = first
    position.value = Math.max(0, last)
  }

  function moveTo(index: number): void {
    const { value: last } = lastIndex
    if (last >= 0) position.value = Math.min(last, Math.max(firstIndex.value, index))
  }

  /** Moves to the candle at or before a time. */
  function updatePlaybackDate(date: Date): void {
    const time = date.getTime() / 1000
    if (Number.isFinite(time)) moveTo(candleIndexAt(fullHistoricalData.value, time))
  }

  return {
    fullHistoricalData: readonly(fullHistoricalData),
    displayedCandles,
    isReplaying,
    playbackCurrentDate: computed(() => dateOf(position.value)),
    firstDate: computed(() => dateOf(firstIndex.value)),
    lastDate: computed(() => dateOf(lastIndex.value)),
    processHistoricalDataForPlayback,
    updatePlaybackDate,
    moveBy: (candles: number) => moveTo(position.value + candles),
    moveToStart: () => moveTo(0),
    moveToEnd: () => moveTo(Infinity),
  }
}

export type PlaybackData = ReturnType<typeof usePlaybackData>
