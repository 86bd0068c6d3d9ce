/*
 * Runs the playback data and its controls together on a hundred daily candles under fake timers,
 * and reads the position off the number of candles displayed. Before each test both are made anew
 * in an effect scope and loaded with a period that spans days 70 to 80. Stopping the scope
 * afterwards ends the watchers, and with them an interval that still runs.
 */
import { effectScope, nextTick } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { usePlaybackControls } from './usePlaybackControls'
import { usePlaybackData } from './usePlaybackData'

const DAY = 86_400
const candles = Array.from({ length: 100 }, (_, day) => ({
  ...{ open: 1, high: 1, low: 1, close: 1, volume: 0 },
  time: day * DAY,
}))
const dateOf = (day: number) => new Date(day * DAY * 1000)
const day = () => playback.displayedCandles.value.length - 1

let scope = effectScope()
let playback: ReturnType<typeof usePlaybackData>
let controls: ReturnType<typeof usePlaybackControls>

beforeEach(() => {
  vi.useFakeTimers()
  scope = effectScope()
  scope.run(() => {
    playback = usePlaybackData()
    controls = usePlaybackControls(playback)
  })
  playback.processHistoricalDataForPlayback(candles, {
    startDate: '1970-03-12',
    endDate: '1970-03-22',
  })
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

/**
 * The interval is set by a watcher that runs only on the next flush, so the tick has to come
 * before the clock moves.
 */
async function pass(milliseconds: number): Promise<void> {
  await nextTick()
  await vi.advanceTimersByTimeAsync(milliseconds)
}

it('plays the period from its first to its last candle and then stops', async () => {
  expect([day(), playback.isReplaying.value]).toEqual([80, false])
  controls.togglePlay()
  expect(day()).toBe(70)
  await pass(2000)
  expect(day()).toBe(72)
  // Five candles per second is a step of 200 ms, so one second leads from 72 to 77.
  controls.updatePlaybackSpeed(5)
  await pass(1000)
  expect(day()).toBe(77)
  await pass(5000)
  expect([day(), controls.isPlaying.value]).toEqual([80, false])
})

it('stops wherever somebody moves by hand, within the period', async () => {
  controls.togglePlay()
  controls.fastForward(4)
  await pass(5000)
  expect(day()).toBe(74)
  // Ten back from 74 would be 64; the start of the period holds it at 70.
  controls.rewind()
  expect(day()).toBe(70)
  playback.updatePlaybackDate(new Date(dateOf(75).getTime() + 5000))
  expect(playback.playbackCurrentDate.value).toEqual(dateOf(75))
  // An invalid date leaves the position alone.
  playback.updatePlaybackDate(new Date(NaN))
  expect(day()).toBe(75)
})

it('plays nothing without candles, and all of them when none is of the period', () => {
  playback.processHistoricalDataForPlayback([], null)
  controls.togglePlay()
  expect([controls.isPlaying.value, day()]).toEqual([false, -1])
  const period = { startDate: '1999-01-01', endDate: '1999-02-01' }
  playback.processHistoricalDataForPlayback(candles, period)
  expect([day(), playback.firstDate.value]).toEqual([99, dateOf(49)])
})
