import { onScopeDispose, watch } from 'vue'
import type { Reading } from '@/core/utils/reading'
import { Recovery } from '@/core/utils/recovery'

/**
 * Reads when a component appears and, while the newest reading has failed, again and again at
 * growing distances, so that the screen heals by itself.
 */
export function useReading<
  R extends Pick<Reading<unknown>, 'isLoading' | 'error'> & { refresh: () => unknown },
>(reading: R): R {
  const recovery = new Recovery(reading.refresh)
  watch([reading.isLoading, reading.error], ([isLoading, error]) => {
    if (isLoading) return
    if (error === null) recovery.end()
    else recovery.failed()
  })
  onScopeDispose(() => recovery.end())
  void reading.refresh()
  return reading
}
