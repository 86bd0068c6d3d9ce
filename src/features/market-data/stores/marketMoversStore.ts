/*
 * Loads the strongest gainers and losers and offers them whole, by category, by size of move and
 * by volume. A reading holds the last answer, and the lists derive from it, so one refresh updates
 * them together. The poller calls that same refresh while somebody holds it.
 */
import { defineStore } from 'pinia'
import { computed } from 'vue'
import { marketService } from '@/core/services/api/market'
import { bindToSession } from '@/core/session'
import { Poller } from '@/core/utils/poller'
import { createReading } from '@/core/utils/reading'
import {
  filterMovers,
  percentOf,
  toMovers,
  type MarketMover,
  type MoversFilter,
} from '../utils/marketMovers'

const TWO_MINUTES_MS = 120_000
/**
 * The limits are exclusive: a move of exactly 0.5 percent in either direction is not significant.
 */
const SIGNIFICANT_PERCENT = 0.5
const HIGH_VOLUME = 1_000_000

/** The pairs that moved most, in the gateway's order. */
export const useMarketMoversStore = defineStore('marketMovers', () => {
  const reading = createReading({
    read: async () => {
      const { data } = await marketService.getMarketMovers()
      return { gainers: toMovers(data.gainers, 'gainer'), losers: toMovers(data.losers, 'loser') }
    },
    fallback: '',
  })
  // An empty list until an answer is there, so the filters below need no check for null.
  const gainers = computed(() => reading.data.value?.gainers ?? [])
  const losers = computed(() => reading.data.value?.losers ?? [])
  const poller = new Poller({
    name: 'Market movers',
    intervalMs: TWO_MINUTES_MS,
    poll: reading.refresh,
  })

  // A mover without a volume counts as 0 and so is not a high one.
  const hasHighVolume = ({ volume = 0 }: MarketMover) => volume > HIGH_VOLUME
  // Returns a function, so a screen can pass the category while the computed value still follows
  // the list.
  const ofCategory = (movers: MarketMover[]) => (category: string) =>
    movers.filter((mover) => mover.category === category)

  // Stopping here is not a release: it ends the polling whatever holds remain.
  bindToSession('marketMovers', { stop: () => poller.stop(), clear: reading.reset })

  return {
    gainers,
    losers,
    loading: reading.isLoading,
    error: computed(() => (reading.error.value === null ? null : 'Failed to fetch market movers.')),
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
    /** Never fails: the last lists stay, beside the text of the error. */
    fetchMovers: async () => void (await reading.refresh()),
    // Each call needs its own releasePolling later, or the polling goes on until the session stops
    // it.
    acquirePolling: (intervalMs?: number) => poller.acquire(intervalMs),
    releasePolling: () => poller.release(),
  }
})
