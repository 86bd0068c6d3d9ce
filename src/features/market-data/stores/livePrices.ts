import { computed, shallowRef } from 'vue'
import { marketService } from '@/core/services/api/market'
import type { Price } from '@/core/types/market'
import { toChartTime, toMilliseconds, type ChartTime } from '@/core/utils/chartTime'
import { LatestRequest } from '@/core/utils/latestRequest'
import { createLogger } from '@/core/utils/logger'
import type { InstrumentCode } from '@/core/utils/pairs'
import { Poller } from '@/core/utils/poller'
import {
  EMPTY_QUOTE,
  directionOf,
  quoteAfterTick,
  quoteOfPrice,
  type PriceDirection,
  type Quote,
  type TickMessage,
} from '../utils/quote'
import { TickStream } from '../utils/tickStream'

export interface LivePrice {
  instrument: InstrumentCode
  price: number
  time: ChartTime
}

export interface LivePricesOptions {
  /** The instrument whose prices are wanted now. */
  instrument: () => InstrumentCode
  isSignedIn: () => boolean
  priced: (price: LivePrice) => void
  /** Prices may have been missed before this moment. */
  streamOpened: () => void
  streamLost: () => void
  fellStale: () => void
}

const POLL_INTERVAL_MS = 5000
const TICKS_ARE_FRESH_MS = 8000
const QUOTE_IS_STALE_MS = 15_000
/** A polled price bears the start of its minute, and in quiet hours some minutes have no trade. */
const POLLED_PRICE_IS_OLD_MS = 180_000
const FAILURES_BEFORE_REST = 6
const REST_MS = 30_000

const log = createLogger('marketStore')

/**
 * The live quote of one instrument. Ticks are its main source; a poll of the latest price bridges
 * their gaps. Both run while somebody holds them.
 */
export function createLivePrices(options: LivePricesOptions) {
  const quote = shallowRef<Quote>(EMPTY_QUOTE)
  const lastPriceDirection = shallowRef<PriceDirection | null>(null)
  const lastUpdate = shallowRef<Date | null>(null)
  const isStale = shallowRef(false)

  const stream = new TickStream({
    opened: options.streamOpened,
    lost: options.streamLost,
    ticked: applyTick,
  })
  const poller = new Poller({ name: 'Live prices', intervalMs: POLL_INTERVAL_MS, poll })
  const requests = new LatestRequest()
  let failures = 0
  let lastTickAt = 0
  let lastPollAt = 0
  let heardAt = 0
  let silenceCheck: ReturnType<typeof setInterval> | undefined

  function acquirePriceUpdates(intervalMs = POLL_INTERVAL_MS): void {
    poller.acquire(intervalMs)
    follow()
  }

  function releasePriceUpdates(): void {
    poller.release()
    if (!poller.isActive) stopPriceUpdates()
  }

  /** Starts, or starts again, without a hold: the next release ends it. */
  function startPriceUpdates(): void {
    poller.start()
    follow()
  }

  function stopPriceUpdates(): void {
    if (silenceCheck) log.info('Stopped real-time price updates')
    poller.stop()
    stream.close()
    clearInterval(silenceCheck)
    silenceCheck = undefined
    isStale.value = quote.value !== EMPTY_QUOTE
  }

  function follow(): void {
    if (!options.isSignedIn()) {
      log.warning('User not authenticated, cannot start price updates')
      return
    }
    stream.open(options.instrument())
    if (silenceCheck) return
    heardAt = Date.now()
    // Every second, so that no price from before a device's sleep passes for a live one.
    silenceCheck = setInterval(checkSilence, 1000)
    log.info('Started real-time price updates (ticks + REST fallback)')
  }

  /** Call it as soon as another instrument is wanted. */
  function switchInstrument(): void {
    quote.value = EMPTY_QUOTE
    lastPriceDirection.value = null
    lastUpdate.value = null
    isStale.value = false
    failures = 0
    lastTickAt = 0
    if (poller.isActive) startPriceUpdates()
  }

  async function poll(): Promise<void> {
    const now = Date.now()
    if (!options.isSignedIn() || now - lastTickAt < TICKS_ARE_FRESH_MS) return
    if (failures >= FAILURES_BEFORE_REST && now - lastPollAt < REST_MS) return
    lastPollAt = now
    try {
      await requestPrice()
    } catch (error) {
      log.warning('Live price polling error:', error)
      if (++failures === FAILURES_BEFORE_REST) {
        log.warning('Too many consecutive REST errors; keeping tick socket alive')
      }
    }
  }

  async function fetchLatestPrice(): Promise<void> {
    if (!options.isSignedIn()) return
    await requestPrice().catch((error: unknown) =>
      log.warning('Failed to fetch latest price:', error),
    )
  }

  async function requestPrice(): Promise<void> {
    const askedAt = Date.now()
    const isLatest = requests.begin()
    const price = await marketService.getLatestPrice(options.instrument())
    // A tick that came in the meantime is newer than this answer.
    if (!isLatest() || lastTickAt >= askedAt) return
    const age = Date.now() - (toMilliseconds(price.time) ?? NaN)
    if (age > POLLED_PRICE_IS_OLD_MS) showOld(price)
    else apply(price.instrument, quoteOfPrice(price), price.time)
  }

  /** The feed can stand still while the gateway goes on answering. */
  function showOld(price: Price): void {
    const isKnown = quote.value !== EMPTY_QUOTE
    if (price.instrument !== options.instrument() || (isKnown && !isStale.value)) return
    quote.value = quoteOfPrice(price)
    isStale.value = true
    failures = 0
    if (!isKnown) options.fellStale()
  }

  function applyTick(instrument: InstrumentCode, tick: TickMessage): void {
    const next = quoteAfterTick(isStale.value ? EMPTY_QUOTE : quote.value, tick)
    if (!next) return
    lastTickAt = Date.now()
    apply(instrument, next, tick.time)
  }

  function apply(instrument: InstrumentCode, next: Quote, time: string | undefined): void {
    if (instrument !== options.instrument() || next.currentPrice === null) return
    lastPriceDirection.value =
      directionOf(quote.value.currentPrice, next.currentPrice) ?? lastPriceDirection.value
    quote.value = next
    heardAt = Date.now()
    lastUpdate.value = new Date(heardAt)
    isStale.value = silenceCheck === undefined
    failures = 0
    const price = next.currentPrice
    options.priced({ instrument, price, time: toChartTime(time) ?? toChartTime(heardAt)! })
  }

  function checkSilence(): void {
    if (isStale.value || Date.now() - heardAt < QUOTE_IS_STALE_MS) return
    isStale.value = true
    options.fellStale()
  }

  return {
    data: computed(() => quote.value),
    lastPriceDirection: computed(() => lastPriceDirection.value),
    lastUpdate: computed(() => lastUpdate.value),
    isQuoteStale: computed(() => isStale.value),
    acquirePriceUpdates,
    releasePriceUpdates,
    startPriceUpdates,
    stopPriceUpdates,
    switchInstrument,
    fetchLatestPrice,
  }
}
