import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import type { LoadStatus } from '@/core/types/loadStatus'
import { appLogger } from '@/core/utils/logger'

/** How the signals of one pair did in one period; all rates in percent. */
export interface PairPerformance {
  winRate: number
  profitFactor: number
  avgWin: number
  avgLoss: number
  totalSignals: number
  buySignals: number
  sellSignals: number
  avgReturn: number
}

export const useAiSignalStore = defineStore('aiSignal', () => {
  /** By pair and period: "EUR_USD_24h". */
  const performance = ref(new Map<string, PairPerformance | null>())
  const status = shallowRef<LoadStatus>('idle')
  const error = shallowRef<string | null>(null)

  const getPerformanceByPair = (key: string) => performance.value.get(key) ?? null

  /** The gateway offers no figures per pair yet, and none are made up in their place. */
  function fetchSignalPerformance(pair: string, timeframe: string): Promise<void> {
    const key = `${pair}_${timeframe}`
    appLogger.info(`Fetching signal performance for ${key}...`)
    appLogger.warning('Signal performance API not yet implemented. Performance will be empty.')
    performance.value.set(key, null)
    error.value = null
    status.value = 'success'
    return Promise.resolve()
  }

  return { performance, status, error, getPerformanceByPair, fetchSignalPerformance }
})
