import { onScopeDispose, watch } from 'vue'
import type { Reading } from '@/core/utils/reading'

const FIRST_RETRY_MS = 4000
const SLOWEST_RETRY_MS = 60_000

/**
 * Reads when a component appears and, while the newest reading has failed, again and again at
 * growing distances, so that the screen heals by itself.
 */
export function useReading<T>(reading: Reading<T>): Reading<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  let pause = FIRST_RETRY_MS

  watch([reading.isLoading, reading.error], ([isLoading, error]) => {
    clearTimeout(timer)
    if (isLoading) return
    if (error === null) {
      pause = FIRST_RETRY_MS
      return
    }
    timer = setTimeout(() => void reading.refresh(), pause)
    pause = Math.min(pause * 2, SLOWEST_RETRY_MS)
  })
  onScopeDispose(() => clearTimeout(timer))
  void reading.refresh()
  return reading
}
