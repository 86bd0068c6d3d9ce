/*
 * Gives each caller its own ref for the default timeframe, while the list of choices is shared.
 */
import { ref } from 'vue'
import { DEFAULT_TIMEFRAME, TIMEFRAMES } from '../constants/timeframes'

export function useTimeframes() {
  return { timeframes: TIMEFRAMES, defaultTimeframe: ref(DEFAULT_TIMEFRAME) }
}
