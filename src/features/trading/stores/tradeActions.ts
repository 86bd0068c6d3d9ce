/*
 * Places orders, closes and modifies trades and cancels orders on the connected account, and
 * settles what became of a request that failed. Each action hands `run` a key, its texts, the
 * request and an `isDone` check. `run` turns it away when no account is connected or the key is
 * busy, and otherwise `carryOut` sends it. After a failure `carryOut` reads the account again and
 * asks `isDone`, which looks at the fresh lists. Closing and cancelling then take the entry out
 * before the next reading arrives.
 */
import { useNotification } from '@/core/composables/useNotification'
import { tradingService } from '@/core/services/api/trading'
import type { BrokerOrder } from '@/core/types/accounts'
import type { OrderReply, OrderRequest } from '@/core/types/orders'
import { ActionError, confirmedValue } from '@/core/utils/actionError'
import { createKeyedActions } from '@/core/utils/keyedActions'
import { appLogger } from '@/core/utils/logger'
import type { BrokerPosition } from '../utils/brokerPosition'
import { countArrivals, type AccountEntry } from '../utils/orderArrivals'
import { requireAccepted, requireClosed, requirePlaced } from '../utils/orderReply'
import { signedUnits } from '../utils/tradeSide'
import {
  carryOut,
  pause,
  readForSure,
  type ReadableAccount,
  type TradeAction,
} from './tradeOutcome'

/**
 * The lists are functions because a reading replaces the arrays; a result kept from an earlier
 * call shows the account as it was then, which the actions use as their "before".
 */
interface TradedAccount extends ReadableAccount {
  isSelected: (accountId: string) => boolean
  positions: () => readonly BrokerPosition[]
  orders: () => BrokerOrder[]
  /** Takes out what the broker has closed or cancelled, before the next reading tells so. */
  remove: (id: string) => void
}

/**
 * One key for all new orders, so a second order has to wait even if it is for another instrument.
 */
const NEW_ORDER = 'new order'
const orderKey = (id: string) => `order ${id}`
/**
 * The prefixes keep an order and a position with the same id apart. Closing and modifying share
 * this key and therefore exclude each other.
 */
const positionKey = (id: string) => `position ${id}`

/** A double click is one order, however fast the gateway answers. */
const DOUBLE_CLICK_MS = 500

const PLACED_TWICE =
  'The connection broke, and the order seems to have been placed twice. Check your positions.'
const PLACED_UNSEEN =
  'The answer got lost, but your account shows the order. Check your positions before you place it again.'

/** What moves money on an account. Each action runs once at a time and tells how it ended. */
export function createTradeActions(account: TradedAccount) {
  const { showWarning } = useNotification()
  const actions = createKeyedActions({
    send: (_key: string, accountId: string, action: TradeAction) =>
      carryOut(account, accountId, action),
    fallback: '',
  })
  // Positions and orders together, since a new order can turn up as either of them.
  const entries = (): AccountEntry[] => [
    ...account.positions(),
    ...(account.orders() as AccountEntry[]),
  ]

  // Rejects when the action did not succeed, and the message also goes to `setError` while the
  // account is still selected. The two refusals at the start skip `setError`, so a second click
  // doesn't overwrite the text on display.
  async function run(key: string, log: string, action: TradeAction): Promise<OrderReply> {
    const accountId = account.connectedId()
    if (!accountId) throw new ActionError('Not connected to brokerage.', 'refused')
    if (actions.isBusy(key)) throw new ActionError(action.texts.busy, 'busy')
    account.setError(null)
    try {
      const reply = await confirmedValue(actions.run(key, accountId, action), action.texts)
      // It may have told of a silence meanwhile.
      if (account.connectedId() === accountId) account.setError(null)
      return reply
    } catch (cause) {
      const { message } = cause as ActionError
      // Beside another account the text would speak of that one.
      if (account.isSelected(accountId)) account.setError(message)
      appLogger.error(log, message)
      throw cause
    }
  }

  /** Resolves as soon as a fill is known; the account's lists follow. */
  async function createOrder(order: OrderRequest): Promise<OrderReply> {
    const accountId = account.connectedId()
    // Taken before anything is sent: arrivals are counted against this list, and a later one could
    // already contain the new order.
    const entriesBefore = entries()
    let requestMs = 0
    const arrivals = (reply: OrderReply) =>
      countArrivals(order, reply, requestMs, entriesBefore, entries())

    const reply = await run(NEW_ORDER, 'Order creation failed:', {
      texts: {
        failed: 'Failed to create order.',
        unknown:
          'The order may have been placed or still be on its way. Check your positions before you place it again.',
        busy: 'Another order is still being placed.',
      },
      async request(id) {
        // Starts together with the request, not after it. An answer after 120 ms holds the key for
        // about 380 ms more; one after 800 ms adds no wait.
        const doubleClick = pause(DOUBLE_CLICK_MS)
        const sent = Date.now()
        try {
          const placed = requirePlaced(await tradingService.createOrder(id, order))
          // Without a fill the order may be waiting, so the lists are read before the action ends.
          // After a fill the reply goes out first.
          if (!placed.orderFillTransaction) await account.refresh()
          return placed
        } finally {
          // Set in `finally` because `isDone` needs the duration after a failed request too, and
          // before the pause so that the pause isn't counted.
          requestMs = Date.now() - sent
          await doubleClick
        }
      },
      isDone() {
        // No reply came, so an empty one is passed. One arrival means placed but unanswered, two
        // or more mean placed twice; both end as 'unknown' instead of success. With none,
        // `carryOut` decides from the failure itself.
        const count = arrivals({})
        if (count > 0) throw new ActionError(count > 1 ? PLACED_TWICE : PLACED_UNSEEN, 'unknown')
        return false
      },
    })
    // A browser that lost the first answer may have sent the order again by itself.
    void readForSure(account, accountId!).then((isRead) => {
      // One arrival is the order that was just confirmed; a second one calls for the warning.
      if (!isRead || arrivals(reply) < 2) return
      account.setError(PLACED_TWICE)
      showWarning(PLACED_TWICE, 'Placed Twice?', 0)
    })
    return reply
  }

  /** Takes the entry out at once; everything else that changed with it follows. */
  async function removing(id: string, action: Promise<OrderReply>): Promise<OrderReply> {
    // Read before the first wait, so it is the account the action was started on.
    const accountId = account.connectedId()
    // A rejection leaves here, and the entry stays in the lists.
    const reply = await action
    if (account.connectedId() !== accountId) return reply
    // Must come before the refresh: `remove` cancels the readings under way, and in the reverse
    // order it would discard the reply of this very refresh.
    account.remove(id)
    void account.refresh()
    return reply
  }

  function closeTrade(positionId: string): Promise<OrderReply> {
    const findPosition = () => account.positions().find(({ id }) => id === positionId)
    const position = findPosition()
    const closing = run(positionKey(positionId), 'Closing the trade failed:', {
      texts: {
        failed: `Failed to close trade ${positionId}.`,
        unknown: 'The position may still be open. Check your positions.',
        busy: 'The position is already being changed.',
      },
      async request(accountId) {
        const tradeId = tradeIdOf(positionId)
        appLogger.info(`Closing trade ${tradeId}`)
        return requireClosed(await tradingService.closeTrade(accountId, tradeId), position?.units)
      },
      // A position that wasn't known beforehand proves nothing by its absence, so this needs it to
      // have been there and to be gone.
      isDone: () => position !== undefined && !findPosition(),
    })
    return removing(positionId, closing)
  }

  function cancelOrder(orderId: string): Promise<OrderReply> {
    const findOrder = () => account.orders().find(({ id }) => id === orderId)
    const order = findOrder()
    const positionsBefore = account.positions()
    const cancelling = run(orderKey(orderId), 'Order cancellation failed:', {
      texts: {
        failed: `Failed to cancel order ${orderId}.`,
        unknown: `Order ${orderId} may still be waiting. Check your pending orders.`,
        busy: 'The order is already being cancelled.',
      },
      async request(accountId) {
        const reply = requireAccepted(await tradingService.cancelOrder(accountId, orderId))
        // Not every gateway tells what the broker did.
        if (!reply.orderCancelTransaction && (await account.refresh()) && findOrder()) {
          throw new Error(`Order ${orderId} is still waiting.`)
        }
        appLogger.info(`Order ${orderId} cancelled successfully.`)
        return reply
      },
      isDone() {
        // An order that has left the list was either cancelled or filled, and the positions tell
        // which.
        if (!order || findOrder()) return false
        const isFilled = account.positions().some((position) => isFillOf(order, position))
        if (!isFilled) return true
        throw new ActionError('The order was filled before it could be cancelled.', 'refused')
      },
    })
    // `isDone` runs after the request has failed, and by then this constant is set although it
    // stands below the call. An order over -500 units matches a position that wasn't there before,
    // has the same instrument and comes to -500 with its side applied.
    const isFillOf = ({ instrument, units }: BrokerOrder, position: BrokerPosition) =>
      !positionsBefore.some(({ id }) => id === position.id) &&
      position.instrument === instrument &&
      signedUnits(position.side, position.units) === Number(units)
    return removing(orderId, cancelling)
  }

  async function modifyTrade(
    positionId: string,
    stopLoss?: number | null,
    takeProfit?: number | null,
  ): Promise<OrderReply> {
    const reply = await run(positionKey(positionId), 'Modifying the trade failed:', {
      texts: {
        failed: `Failed to modify trade ${positionId}.`,
        unknown: 'The exits may have changed. Check your positions.',
        busy: 'The position is already being changed.',
      },
      async request(accountId) {
        const tradeId = tradeIdOf(positionId)
        appLogger.info(`Modifying trade ${tradeId} with SL: ${stopLoss}, TP: ${takeProfit}`)
        const updates = { stop_loss: stopLoss, take_profit: takeProfit }
        return requireAccepted(await tradingService.modifyTrade(accountId, tradeId, updates))
      },
      isDone() {
        const position = account.positions().find(({ id }) => id === positionId)
        // An exit left undefined wasn't asked for and isn't checked. Others compare as numbers:
        // '1.0950' equals 1.095, and null, meaning no exit, equals a missing one because both
        // become 0.
        const isAsked = (exit: unknown, asked?: number | null) =>
          asked === undefined || Number(exit ?? 0) === Number(asked ?? 0)
        return (
          position !== undefined &&
          isAsked(position.stopLoss, stopLoss) &&
          isAsked(position.takeProfit, takeProfit)
        )
      },
    })
    // Awaited, so that the lists can show the new exits when the caller goes on. A failed refresh
    // doesn't reject.
    await account.refresh()
    return reply
  }

  /** The broker's id of the trade behind a position. */
  const tradeIdOf = (positionId: string) =>
    account.positions().find(({ id }) => id === positionId)?.trade_id || positionId

  return {
    reset: actions.reset,
    isPlacingOrder: () => actions.isBusy(NEW_ORDER),
    isChangingOrder: (orderId: string) => actions.isBusy(orderKey(orderId)),
    isChangingPosition: (positionId: string) => actions.isBusy(positionKey(positionId)),
    createOrder,
    closeTrade,
    cancelOrder,
    modifyTrade,
  }
}
