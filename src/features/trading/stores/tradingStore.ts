/*
 * Passes orders, closes and cancellations on to the brokerage store, which holds the account's
 * data, and logs what fails before handing the error back. Closing or cancelling everything works
 * through the list one entry at a time and gathers the failures into a single error. The state
 * kept here is three settings: auto-trading, risk per trade and the largest number of positions.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import type { OrderReply, OrderRequest } from '@/core/types/orders'
import { ActionError } from '@/core/utils/actionError'
import { appLogger } from '@/core/utils/logger'
import { useBrokerageStore } from '@/features/trading/stores/brokerageStore'

/** The front of the brokerage store for screens that place orders by hand. */
export const useTradingStore = defineStore('trading', () => {
  const brokerage = useBrokerageStore()
  const autoTrading = shallowRef(false)
  // In percent: 1 stands for 1%.
  const riskPerTrade = shallowRef(1)
  const maxPositions = shallowRef(5)
  const positions = computed(() => brokerage.openPositions)

  async function createOrder(order: OrderRequest): Promise<OrderReply> {
    appLogger.info('Trading store creating order via brokerage store...')
    return passOn(brokerage.createOrder(order))
  }

  async function closePosition(positionId: string): Promise<void> {
    await passOn(brokerage.closeTrade(positionId))
  }

  // The list is taken once, at the call. Closing an entry replaces the brokerage store's array
  // instead of changing it, so the loop still reaches every entry it started with.
  const closeAllPositions = () => forAll(brokerage.openPositions, brokerage.closeTrade)
  const cancelAllOrders = () => forAll(brokerage.pendingOrders, brokerage.cancelOrder)

  /** One after the other. A failure keeps none of the others back; all are told at the end. */
  async function forAll(
    entries: readonly { id: string }[],
    act: (id: string) => Promise<OrderReply>,
  ): Promise<void> {
    const accountId = brokerage.selectedAccountId
    const failures: ActionError[] = []
    for (const { id } of entries) {
      try {
        // There the same id may stand for something else.
        if (brokerage.selectedAccountId !== accountId) {
          // Thrown inside the loop, so after a switch each remaining entry is counted as failed
          // without a request being sent.
          throw new ActionError('Another account was connected meanwhile.', 'refused')
        }
        await passOn(act(id))
      } catch (cause) {
        failures.push(cause as ActionError)
      }
    }
    if (failures.length === 0) return
    // A reason shared by several entries is told once: three failures out of five with the same
    // message give "3 of 5 failed." and that message a single time.
    const reasons = new Set(failures.map(({ message }) => message))
    // A single unknown outcome makes the whole unknown, because that entry may have been carried
    // out after all.
    throw new ActionError(
      `${failures.length} of ${entries.length} failed. ${[...reasons].join(' ')}`,
      failures.some(({ outcome }) => outcome === 'unknown') ? 'unknown' : 'refused',
    )
  }

  // The same error is thrown again after logging, so callers can still read its message and
  // outcome.
  async function passOn(action: Promise<OrderReply>): Promise<OrderReply> {
    try {
      return await action
    } catch (cause) {
      handleError(cause)
      throw cause
    }
  }

  async function fetchPositions(): Promise<void> {
    appLogger.info('Trading store fetching positions via brokerage store...')
    // Resolves even if the reading fails; the failure then shows in `error`.
    await brokerage.refreshData()
  }

  function handleError(cause: unknown): void {
    appLogger.error(
      'An error occurred in the trading store:',
      cause instanceof Error ? cause.message : cause,
    )
  }

  function toggleAutoTrading(): void {
    autoTrading.value = !autoTrading.value
    appLogger.info(`Auto-trading ${autoTrading.value ? 'enabled' : 'disabled'}`)
  }

  function setRiskPerTrade(percent: number): void {
    riskPerTrade.value = percent
    appLogger.info(`Risk per trade set to: ${percent}%`)
  }

  function setMaxPositions(count: number): void {
    maxPositions.value = count
    appLogger.info(`Max open positions set to: ${count}`)
  }

  // `loading` stays false during a refresh, since the brokerage status remains 'connected' then.
  return {
    autoTrading,
    riskPerTrade,
    maxPositions,
    /** The account is being connected; an order under way shows in `isPlacingOrder`. */
    loading: computed(() => brokerage.status === 'loading'),
    isPlacingOrder: computed(() => brokerage.isPlacingOrder()),
    error: computed(() => brokerage.error),
    positions,
    hasPositions: computed(() => positions.value.length > 0),
    createOrder,
    fetchPositions,
    closePosition,
    closeAllPositions,
    cancelAllOrders,
    handleError,
    toggleAutoTrading,
    setRiskPerTrade,
    setMaxPositions,
  }
})
