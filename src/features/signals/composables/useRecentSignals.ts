/*
 * Reads the executable signals of the last day and announces new ones. Each reading fetches
 * records, formats them through the signals store and keeps the tradable ones; a watcher then
 * compares the new list with the former one and shows a single notice for what was added. The
 * caller gets the reading itself and decides when to refresh it.
 */
import { watch, type Ref } from 'vue'
import { signalPipelineService } from '@/core/services/api/signalPipeline'
import { useNotification } from '@/core/composables/useNotification'
import { createReading } from '@/core/utils/reading'
import { useSignalsStore } from '../stores/signalsStore'
import type { DisplaySignal } from '../utils/displaySignal'
import { isTradableSignal } from '../utils/filterSignals'
import { explainPipelineFailure, recordsIn } from '../utils/pipelineReplies'
import type { SignalsSidebarSettings } from '../utils/sidebarSettings'
import { isRealTime } from '../utils/sidebarSignals'
import { instrumentOf } from '../utils/signalTexts'

const RECENT_LOOKBACK_HOURS = 24
const SMALLEST_REQUEST = 50

/** What can be executed on any pair, whatever the page of signals is narrowed to. */
export function useRecentSignals(settings: Ref<SignalsSidebarSettings>) {
  const store = useSignalsStore()
  const { showInfo } = useNotification()

  const reading = createReading({
    async read() {
      // Asks for twice the number shown, because the filter below may drop some, and for at least
      // 50: a maximum of 10 asks for 50, one of 40 for 80.
      const limit = Math.max(2 * settings.value.maxSignals, SMALLEST_REQUEST)
      const records = await signalPipelineService
        .getExecutableSignals({ limit, hours_ago: RECENT_LOOKBACK_HOURS })
        .then(recordsIn)
        .catch((cause: unknown) => {
          // Replaces the raw cause with an explained text before the reading sees the failure.
          throw new Error(explainPipelineFailure(cause))
        })
      return records.map(store.formatSignalForDisplay).filter(isTradableSignal)
    },
    fallback: 'Failed to fetch executable signals',
  })

  watch(reading.data, (signals, known) => {
    // Without a former list there is nothing to compare with, so the first one is not announced;
    // otherwise every signal in it would count as new.
    if (!settings.value.enableNotifications || !signals || !known) return
    const knownIds = new Set(known.map(({ id }) => id))
    // Older ones come in as well, when a longer list is asked for.
    const added = signals.filter(
      (signal) => !knownIds.has(signal.id) && isRealTime(signal, new Date()),
    )
    if (added.length > 0) showInfo(announce(added), 'New signals')
  })

  return reading
}

/**
 * Names three signals at most: five give three names and 'and 2 more'.
 */
const announce = (signals: DisplaySignal[]) =>
  signals
    .slice(0, 3)
    .map((signal) => `${signal.type} ${instrumentOf(signal)} · ${signal.timeframe}`)
    .join(', ') + (signals.length > 3 ? ` and ${signals.length - 3} more` : '')
