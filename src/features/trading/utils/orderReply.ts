import type { Decimal } from '@/core/types/market'
import type { OrderReply, OrderTransaction } from '@/core/types/orders'
import { isRecord } from '@/core/utils/records'
import { RequestError } from '@/core/utils/requestError'
import { unitsText } from './units'

/**
 * Passes the reply to an order or a close on when the broker filled it or let it rest. A reply of
 * success may also carry the broker's refusal, or come from a proxy that knows nothing of orders.
 */
export function requirePlaced(reply: unknown): OrderReply {
  const { orderFillTransaction, orderCreateTransaction, orderCancelTransaction, id, success } =
    requireAccepted(reply)
  if (orderCancelTransaction && !orderFillTransaction) {
    throw new Error(reasonText(orderCancelTransaction) || 'The broker cancelled the order.')
  }
  if (!orderFillTransaction && !orderCreateTransaction && !id && !success) throw unclearReply()
  return reply as OrderReply
}

/** Passes the reply to a close on unless a part of the position's units is left. */
export function requireClosed(reply: unknown, units: Decimal | null | undefined): OrderReply {
  const placed = requirePlaced(reply)
  const size = Math.abs(Number(units))
  const closed = Math.abs(Number(placed.orderFillTransaction?.units ?? size))
  if (closed < size) {
    throw new Error(`Only ${unitsText(closed)} of ${unitsText(size)} units were closed.`)
  }
  return placed
}

/** Passes the reply to a change on unless it tells of a refusal. */
export function requireAccepted(reply: unknown): OrderReply {
  // An empty body is how a gateway confirms that something is gone.
  if (reply === '' || reply === null || reply === undefined) return {}
  if (!isRecord(reply)) throw unclearReply()
  const [, rejection] =
    Object.entries(reply).find(([name, value]) => /RejectTransaction$/.test(name) && value) ?? []
  if (rejection) {
    throw new Error(reasonText(rejection as OrderTransaction) || 'The broker rejected the order.')
  }
  const { success, error, detail, message, ...transactions } = reply as OrderReply
  // What the broker has done counts more than what the gateway says of it.
  if (transactions.orderFillTransaction || transactions.orderCancelTransaction) return reply
  const complaint = [error, detail].find((text) => typeof text === 'string' && text !== '')
  if (success === false || complaint) {
    throw new Error((complaint as string) || message || 'The broker refused the order.')
  }
  return reply
}

/** Without a status it counts as no reply at all: the order may have been placed. */
const unclearReply = () => new RequestError({ message: 'The reply told nothing about the order.' })

/** "INSUFFICIENT_MARGIN" reads as "Insufficient margin". */
function reasonText({ rejectReason, reason }: OrderTransaction): string {
  const text = rejectReason || reason || ''
  if (!/^[A-Z0-9_]+$/.test(text)) return text
  return text.charAt(0) + text.slice(1).toLowerCase().replace(/_/g, ' ')
}
