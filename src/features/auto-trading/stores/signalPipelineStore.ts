/*
 * Reads the signal pipeline's activity report, once on request or repeatedly while polling, and
 * derives from it when the pipeline last polled. Both ways fill the same `reading`, which also
 * supplies the loading and error state. The session binding is given one hook that stops the
 * polling and one that clears the reading.
 */
import { defineStore } from 'pinia'
import { computed } from 'vue'
import { signalPipelineService } from '@/core/services/api/signalPipeline'
import { bindToSession } from '@/core/session'
import { toMilliseconds } from '@/core/utils/chartTime'
import { Poller } from '@/core/utils/poller'
import { createReading } from '@/core/utils/reading'
import { isRecord } from '@/core/utils/records'

const SIGNAL_ACTIVITY_POLL_MS = 15_000

export interface PipelineEvent {
  ts?: string
  type?: string
  [field: string]: unknown
}

/** The pipeline's report of what it is doing, kept as it came. */
export interface SignalActivity {
  /** Oldest first. */
  events?: PipelineEvent[]
  last_iss_generation?: {
    signals_generated?: number
    symbols?: number
    strategies?: number
    timeframe?: string
  }
  last_pipeline_result?: { approved?: number; pending?: number; rejected?: number }
}

const isPoll = ({ type }: PipelineEvent) => type === 'poll_start' || type === 'poll_registry'

export const useSignalPipelineStore = defineStore('signalPipeline', () => {
  const reading = createReading({
    async read() {
      const reply = await signalPipelineService.getRealtimeActivity()
      // Only the outer shape is checked. The fields pass through unverified, so readers must allow
      // for absent ones.
      if (!isRecord(reply)) throw new Error('Failed to load signal activity')
      return reply as SignalActivity
    },
    fallback: 'Failed to load signal activity',
    timeoutMs: 15_000,
  })
  const polling = new Poller({
    name: 'Signal activity',
    intervalMs: SIGNAL_ACTIVITY_POLL_MS,
    poll: () => reading.refresh(),
  })

  const lastPollAt = computed(() => {
    // The newest event is last, so the search runs from the end. After `poll_start` at 10:00,
    // `poll_registry` at 10:05 and some other event at 10:06, the result is 10:05.
    const time = toMilliseconds(reading.data.value?.events?.findLast(isPoll)?.ts)
    return time === null ? null : new Date(time)
  })

  bindToSession('signalPipeline', { stop: () => polling.stop(), clear: () => reading.reset() })

  return {
    activity: reading.data,
    loading: reading.isLoading,
    error: reading.error,
    lastPollAt,
    fetchRealtimeActivity: () => reading.refresh(),
    acquirePolling: (intervalMs?: number) => polling.acquire(intervalMs),
    releasePolling: () => polling.release(),
  }
})
