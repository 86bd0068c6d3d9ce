/*
 * Moves the playback position on a timer. Starting and stopping only set a flag; a watcher on that
 * flag and the speed owns the interval, and clears the old one before it sets another. Moves by
 * hand share a helper that stops first.
 */
import { readonly, shallowRef, watch } from 'vue'
import type { PlaybackData } from './usePlaybackData'

const SHORTEST_STEP_MS = 50
const SLOWEST_SPEED = 0.1
const SKIPPED_CANDLES = 10

/** Plays the candles one by one, and stops wherever somebody moves by hand. */
export function usePlaybackControls(playback: PlaybackData) {
  /** Candles per second. */
  const playbackSpeed = shallowRef(1)
  const isPlaying = shallowRef(false)

  // Stops on the very step that shows the last candle, not one tick later.
  function playNextCandle(): void {
    playback.moveBy(1)
    if (!playback.isReplaying.value) stopPlayback()
  }

  watch([isPlaying, playbackSpeed], ([plays, speed], _, onCleanup) => {
    if (!plays) return
    // Speed 5 gives 200 ms; from 20 candles per second on it stays at 50.
    const timer = setInterval(playNextCandle, Math.max(SHORTEST_STEP_MS, 1000 / speed))
    onCleanup(() => clearInterval(timer))
  })
  // Candles of another chart or period.
  watch(playback.isReplaying, (isReplaying) => {
    if (!isReplaying) stopPlayback()
  })

  function startPlayback(): void {
    // After the last candle it begins anew.
    if (!playback.isReplaying.value) playback.moveToStart()
    // Stays false where even the start leaves nothing to come, as with no candle or just one.
    isPlaying.value = playback.isReplaying.value
  }

  function stopPlayback(): void {
    isPlaying.value = false
  }

  function stopAnd(move: () => void): void {
    stopPlayback()
    move()
  }

  return {
    playbackSpeed: readonly(playbackSpeed),
    isPlaying: readonly(isPlaying),
    startPlayback,
    stopPlayback,
    togglePlay: (plays = !isPlaying.value) => (plays ? startPlayback() : stopPlayback()),
    skipToStart: () => stopAnd(playback.moveToStart),
    skipToEnd: () => stopAnd(playback.moveToEnd),
    rewind: (candles = SKIPPED_CANDLES) => stopAnd(() => playback.moveBy(-candles)),
    fastForward: (candles = SKIPPED_CANDLES) => stopAnd(() => playback.moveBy(candles)),
    // The floor keeps zero and negative speeds out of the division; 0.1 means ten seconds per
    // candle.
    updatePlaybackSpeed: (speed: number) =>
      void (playbackSpeed.value = Math.max(SLOWEST_SPEED, speed)),
  }
}
