/*
 * Keeps the settings of a run in one reactive object whose two dates are writable computeds, each
 * giving the user's pick or else the default.
 */
import { computed, reactive, shallowRef, type Ref } from 'vue'
import type { TimeframeCode } from '@/core/utils/timeframes'
import { defaultDates, QUICK_SETTINGS, type ChartRunSettings } from '../utils/chartBacktestRun'

/** What the next run on a chart goes by. The dates follow the timeframe until the user sets them. */
export function useRunSettings(timeframe: Readonly<Ref<TimeframeCode>>) {
  const dates = computed(() => defaultDates(timeframe.value))

  function dateSetting(name: 'startDate' | 'endDate') {
    const picked = shallowRef<string | null>(null)
    return computed<string>({
      get: () => picked.value ?? dates.value[name],
      // Choosing the present default counts as no pick, so the date goes on following the
      // timeframe.
      set: (date) => (picked.value = date === dates.value[name] ? null : date),
    })
  }

  const settings: ChartRunSettings = reactive({
    startDate: dateSetting('startDate'),
    endDate: dateSetting('endDate'),
    initialBalance: 10_000,
    ...QUICK_SETTINGS,
  })

  function reset(): void {
    // Assigning the default dates runs their setters, which clears both picks.
    Object.assign(settings, { ...dates.value, initialBalance: 10_000, ...QUICK_SETTINGS })
  }

  return { settings, reset }
}
