import { computed, shallowReadonly, shallowRef } from 'vue'
import type { CandleData, Candles } from '@/core/types/candles'
import { candleIndexAt, playbackSpan, type PlaybackPeriod } from '../utils/playbackSpan'

/**
 * The candles of a tested period and how far they have been played. On the last one nothing is
 * hidden any more, so that a replay lasts for as long as candles are to come.
 */
export function usePlaybackData() {
  const fullHistoricalData = shallowRef<Candles>([])
  const firstIndex = shallowRef(0)
  const position = shallowRef(0)
  /** Grows in place while one candle follows the other, however many there are already. */
  const displayedCandles = shallowRef<CandleData[]>([])

  const lastIndex = computed(() => fullHistoricalData.value.length - 1)
  const isReplaying = computed(() => position.value < lastIndex.value)
  const dateOf = (index: number) => {
    const candle = fullHistoricalData.value[index]
    return candle ? new Date(candle.time * 1000) : new Date()
  }

  /** Takes the candles up to the end of the period, and stands there. */
  function processHistoricalDataForPlayback(candles: Candles, period: PlaybackPeriod | null): void {
    const { first, last } = playbackSpan(candles, period)
    displayedCandles.value = candles.slice(0, last + 1)
    fullHistoricalData.value = displayedCandles.value
    firstIndex.value = first
    position.value = Math.max(0, last)
  }

  function moveTo(index: number): void {
    const next = Math.min(lastIndex.value, Math.max(firstIndex.value, index))
    if (next < 0 || next === position.value) return
    const { value: all } = fullHistoricalData
    if (next === displayedCandles.value.length) displayedCandles.value.push(all[next]!)
    else displayedCandles.value = all.slice(0, next + 1)
    position.value = next
  }

  /** Moves to the candle at or before a time. */
  function updatePlaybackDate(date: Date): void {
    const time = date.getTime() / 1000
    if (Number.isFinite(time)) moveTo(candleIndexAt(fullHistoricalData.value, time))
  }

  return {
    fullHistoricalData: shallowReadonly(fullHistoricalData),
    displayedCandles: shallowReadonly(displayedCandles),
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
