import { tradingService } from '@/core/services/api/trading'
import { rememberSession } from '@/core/session'
import type { OrderReply, OrderRequest } from '@/core/types/orders'
import { ActionError, confirmedValue, type OutcomeTexts } from '@/core/utils/actionError'
import { createKeyedActions } from '@/core/utils/keyedActions'
import { appLogger } from '@/core/utils/logger'
import { countArrivals, type AccountEntry } from '@/features/trading/utils/orderArrivals'
import { requireAccepted, requirePlaced } from '@/features/trading/utils/orderReply'

interface TradedAccount {
  /** The account's id while it is connected. */
  connectedId: () => string | null
  isSelected: (accountId: string) => boolean
  /** The broker's id of the trade behind a position. */
  tradeIdOf: (positionId: string) => string
  /** Its positions and waiting orders. */
  entries: () => readonly AccountEntry[]
  /** Reads the account again; true when that worked. */
  refresh: () => Promise<boolean>
  setError: (text: string | null) => void
}

interface ActionTexts extends OutcomeTexts {
  log: string
}

const NEW_ORDER = 'new order'
const orderKey = (id: string) => `order ${id}`
const positionKey = (id: string) => `position ${id}`

const FIRST_PAUSE_MS = 1000
const LONGEST_PAUSE_MS = 15_000
/** A double click is one order, however fast the gateway answers. */
const DOUBLE_CLICK_MS = 500

const PLACED_TWICE =
  'The connection broke, and the order seems to have been placed twice. Check your positions.'

const pause = (duration: number) => new Promise((resume) => setTimeout(resume, duration))

/** What moves money on an account. Each action runs once at a time and tells how it ended. */
export function createTradeActions(account: TradedAccount) {
  const actions = createKeyedActions({
    async send(
      _key: string,
      accountId: string,
      request: (accountId: string) => Promise<OrderReply>,
      _texts: OutcomeTexts,
    ) {
      const reply = await request(accountId)
      await account.refresh()
      return reply
    },
    fallback: '',
    reread: (_key, accountId, _request, { unknown }) => rereadAfterSilence(accountId, unknown),
  })

  async function run(
    key: string,
    texts: ActionTexts,
    request: (accountId: string) => Promise<OrderReply>,
  ): Promise<OrderReply> {
    const accountId = account.connectedId()
    if (!accountId) throw new ActionError('Not connected to brokerage.', 'refused')
    if (actions.isBusy(key)) throw new ActionError(texts.busy, 'busy')
    account.setError(null)
    try {
      return await confirmedValue(actions.run(key, accountId, request, texts), texts)
    } catch (cause) {
      const { message } = cause as ActionError
      // Beside another account the text would speak of that one.
      if (account.isSelected(accountId)) account.setError(message)
      appLogger.error(texts.log, message)
      throw cause
    }
  }

  /** The button stays locked until the account shows what became of the request. */
  async function rereadAfterSilence(accountId: string, unknown: string): Promise<void> {
    const isSameSession = rememberSession()
    for (let wait = FIRST_PAUSE_MS; ; wait = Math.min(2 * wait, LONGEST_PAUSE_MS)) {
      if (await account.refresh()) return
      if (!isSameSession() || account.connectedId() !== accountId) return
      account.setError(unknown)
      await pause(wait)
    }
  }

  async function createOrder(order: OrderRequest): Promise<OrderReply> {
    const entriesBefore = account.entries()
    let requestMs = 0
    const reply = await run(
      NEW_ORDER,
      {
        failed: 'Failed to create order.',
        unknown:
          'No answer came, so the order may have been placed. Check your positions before you place it again.',
        busy: 'Another order is still being placed.',
        log: 'Order creation failed:',
      },
      async (accountId) => {
        const doubleClick = pause(DOUBLE_CLICK_MS)
        const sent = Date.now()
        try {
          return requirePlaced(await tradingService.createOrder(accountId, order))
        } finally {
          requestMs = Date.now() - sent
          await doubleClick
        }
      },
    )
    // A browser that lost the first answer may have sent the order again by itself.
    if (countArrivals(order, reply, requestMs, entriesBefore, account.entries()) > 1) {
      account.setError(PLACED_TWICE)
      throw new ActionError(PLACED_TWICE, 'unknown')
    }
    return reply
  }

  async function closeTrade(positionId: string): Promise<OrderReply> {
    const accountId = account.connectedId()
    const isOpen = () => account.entries().some(({ id }) => id === positionId)
    const wasOpen = isOpen()
    try {
      return await run(
        positionKey(positionId),
        {
          failed: `Failed to close trade ${positionId}.`,
          unknown: 'No answer came, so the position may still be open. Check your positions.',
          busy: 'The position is already being changed.',
          log: 'Closing the trade failed:',
        },
        async (id) => {
          const tradeId = account.tradeIdOf(positionId)
          appLogger.info(`Closing trade ${tradeId}`)
          return requirePlaced(await tradingService.closeTrade(id, tradeId))
        },
      )
    } catch (cause) {
      // Whatever became of the answer: a position that is gone is closed.
      const isGone =
        wasOpen &&
        (cause as ActionError).outcome !== 'busy' &&
        (await account.refresh()) &&
        account.connectedId() === accountId &&
        !isOpen()
      if (!isGone) throw cause
      account.setError(null)
      return {}
    }
  }

  return {
    reset: actions.reset,
    isPlacingOrder: () => actions.isBusy(NEW_ORDER),
    isChangingOrder: (orderId: string) => actions.isBusy(orderKey(orderId)),
    isChangingPosition: (positionId: string) => actions.isBusy(positionKey(positionId)),

    createOrder,
    closeTrade,

    cancelOrder: (orderId: string) =>
      run(
        orderKey(orderId),
        {
          failed: `Failed to cancel order ${orderId}.`,
          unknown: `No answer came, so order ${orderId} may still be waiting. Check your pending orders.`,
          busy: 'The order is already being cancelled.',
          log: 'Order cancellation failed:',
        },
        async (accountId) => {
          const reply = requireAccepted(await tradingService.cancelOrder(accountId, orderId))
          appLogger.info(`Order ${orderId} cancelled successfully.`)
          return reply
        },
      ),

    modifyTrade: (positionId: string, stopLoss?: number | null, takeProfit?: number | null) =>
      run(
        positionKey(positionId),
        {
          failed: `Failed to modify trade ${positionId}.`,
          unknown: 'No answer came, so the exits may have changed. Check your positions.',
          busy: 'The position is already being changed.',
          log: 'Modifying the trade failed:',
        },
        async (accountId) => {
          const tradeId = account.tradeIdOf(positionId)
          appLogger.info(`Modifying trade ${tradeId} with SL: ${stopLoss}, TP: ${takeProfit}`)
          const updates = { stop_loss: stopLoss, take_profit: takeProfit }
          return requireAccepted(await tradingService.modifyTrade(accountId, tradeId, updates))
        },
      ),
  }
}
