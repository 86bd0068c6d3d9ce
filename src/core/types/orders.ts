import type { InstrumentCode } from '@/core/utils/pairs'

export type OrderType = 'MARKET' | 'LIMIT' | 'STOP'

/** An order in the broker's form: numbers travel as plain decimal texts. */
export interface OrderRequest {
  order: {
    instrument: InstrumentCode
    /** Negative for a sell. */
    units: string
    type: OrderType
    /** Fill at once or not at all, or rest until the price comes. */
    timeInForce: 'FOK' | 'GTC'
    /** Where a limit or stop order waits. */
    price?: string
    takeProfitOnFill?: { price: string }
    stopLossOnFill?: { price: string }
  }
}

/** A step that the broker took for an order. */
export interface OrderTransaction {
  id?: string
  reason?: string
  rejectReason?: string
  price?: string
  /** Signed like those of the order. */
  units?: string
  /** ISO 8601. */
  time?: string
  [field: string]: unknown
}

/** A reply can report success and still hold the broker's refusal of the order. */
export interface OrderReply {
  id?: string
  success?: boolean
  error?: string
  message?: string
  orderCreateTransaction?: OrderTransaction
  orderFillTransaction?: OrderTransaction
  orderCancelTransaction?: OrderTransaction
  orderRejectTransaction?: OrderTransaction
  [field: string]: unknown
}
