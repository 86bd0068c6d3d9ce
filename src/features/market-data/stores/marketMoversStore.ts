import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { marketService } from '@/core/services/api/market'
import { bindToSession } from '@/core/session'
import { LatestRequest } from '@/core/utils/latestRequest'
import { createLogger } from '@/core/utils/logger'
import { Poller } from '@/core/utils/poller'
import {
  filterMovers,
  percentOf,
  toMovers,
  type MarketMover,
  type MoversFilter,
} from '../utils/marketMovers'

const TWO_MINUTES_MS = 120_000
const SIGNIFICANT_PERCENT = 0.5
const HIGH_VOLUME = 1_000_000

const log = createLogger('MarketMoversStore')

/** The pairs that moved most, in the gateway's order. */
export const useMarketMoversStore = defineStore('marketMovers', () => {
  const gainers = shallowRef<MarketMover[]>([])
  const losers = shallowRef<MarketMover[]>([])
  const loading = shallowRef(false)
  const error = shallowRef<string | null>(null)
  const requests = new LatestRequest()
  const poller = new Poller({
    name: 'Market movers',
    intervalMs: TWO_MINUTES_MS,
    poll: fetchMovers,
  })

  /** Never fails. After a failure the last lists stay, beside the text of the error. */
  async function fetchMovers(): Promise<void> {
    if (loading.value) return
    loading.value = true
    error.value = null
    const isLatest = requests.begin()
    try {
      const { data } = await marketService.getMarketMovers()
      if (!isLatest()) return
      gainers.value = toMovers(data.gainers, 'gainer')
      losers.value = toMovers(data.losers, 'loser')
    } catch (cause) {
      if (!isLatest()) return
      log.warning('Failed to fetch market movers:', cause)
      error.value = 'Failed to fetch market movers.'
    } finally {
      if (isLatest()) loading.value = false
    }
  }

  const hasHighVolume = ({ volume = 0 }: MarketMover) => volume > HIGH_VOLUME
  const ofCategory = (movers: MarketMover[]) => (category: string) =>
    movers.filter((mover) => mover.category === category)

  bindToSession('marketMovers', {
    stop() {
      poller.stop()
      requests.cancel()
      loading.value = false
    },
    clear() {
      gainers.value = []
      losers.value = []
      error.value = null
    },
  })

  return {
    gainers,
    losers,
    loading,
    error,
    gainersByCategory: computed(() => ofCategory(gainers.value)),
    losersByCategory: computed(() => ofCategory(losers.value)),
    significantGainers: computed(() =>
      gainers.value.filter((mover) => percentOf(mover) > SIGNIFICANT_PERCENT),
    ),
    significantLosers: computed(() =>
      losers.value.filter((mover) => percentOf(mover) < -SIGNIFICANT_PERCENT),
    ),
    highVolumeGainers: computed(() => gainers.value.filter(hasHighVolume)),
    highVolumeLosers: computed(() => losers.value.filter(hasHighVolume)),
    filterMovers: (filter: MoversFilter) =>
      filterMovers({ gainers: gainers.value, losers: losers.value }, filter),
    fetchMovers,
    acquirePolling: (intervalMs?: number) => poller.acquire(intervalMs),
    releasePolling: () => poller.release(),
  }
})
