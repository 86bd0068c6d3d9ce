import type { OrderReply, OrderRequest } from '@/core/types/orders'
import type { Decimal } from '@/core/types/market'
import { toMilliseconds } from '@/core/utils/chartTime'
import { signedUnits } from './tradeSide'

/** An open position or a waiting order. */
export interface AccountEntry {
  id: string
  instrument: string
  side?: string
  units: Decimal
  openTime?: string
}

/** Another order can't follow its predecessor any sooner. */
const SPACING_MS = 400

/**
 * How often an order has arrived at the account: what is new there, looks like it and began while
 * the request was under way. `requestMs` is how long the answer took.
 */
export function countArrivals(
  { order }: OrderRequest,
  { orderFillTransaction }: OrderReply,
  requestMs: number,
  before: readonly AccountEntry[],
  after: readonly AccountEntry[],
): number {
  const known = new Set(before.map(({ id }) => id))
  const filled = momentOf(orderFillTransaction?.time)
  return after.filter(
    ({ id, instrument, side, units, openTime }) =>
      !known.has(id) &&
      instrument === order.instrument &&
      signedUnits(side, units) === Number(order.units) &&
      !(momentOf(openTime) < filled - requestMs) &&
      !(momentOf(openTime) > filled + SPACING_MS),
  ).length
}

/** No number where the account doesn't tell, so that no comparison rules the entry out. */
const momentOf = (time: string | undefined) => toMilliseconds(time) ?? NaN
