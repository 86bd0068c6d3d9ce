/*
 * Counts log entries by level and module as they arrive, and publishes the counts at most once a
 * second. The listener changes plain objects; the refs change only in the throttled step.
 */
import { useThrottleFn } from '@vueuse/core'
import { onScopeDispose, shallowRef } from 'vue'
import { addLogListener, LogLevel } from '@/core/utils/logger'

const MODULES_SHOWN = 5

/** How much is logged, and by whom, since the page was loaded or as far back as the logger holds. */
export function useLogStatistics() {
  const byModule = new Map<string, number>()
  const counts = { total: 0, errors: 0, warnings: 0 }
  const logStats = shallowRef({ ...counts })
  const moduleStats = shallowRef<{ name: string; count: number; percentage: number }[]>([])

  const show = useThrottleFn(
    () => {
      // A copy, because a shallow ref notices only a new object. The trailing call enabled below
      // brings the last entries of a burst onto the page.
      logStats.value = { ...counts }
      moduleStats.value = [...byModule]
        .map(([name, count]) => ({ name, count, percentage: (count / counts.total) * 100 }))
        .sort((one, other) => other.count - one.count)
        .slice(0, MODULES_SHOWN)
    },
    1000,
    true,
  )

  onScopeDispose(
    addLogListener(({ level, module }) => {
      counts.total++
      if (level === LogLevel.ERROR) counts.errors++
      if (level === LogLevel.WARNING) counts.warnings++
      byModule.set(module, (byModule.get(module) ?? 0) + 1)
      void show()
    }),
  )
  return { logStats, moduleStats }
}
