import type { OrderRequest, OrderType } from '@/core/types/orders'
import { priceDecimals, toInstrumentCode } from '@/core/utils/pairs'
import { toOrderSide } from './tradeSide'
import { UNIT_DECIMALS } from './units'

export interface OrderDraft {
  /** In any written form, since users type it, too: "EUR/USD", "eurusd". */
  instrument: string
  /** In any written form: "buy", "SELL", "long". */
  side: string
  /** Above zero; the side alone gives the direction. */
  units: number
  type?: OrderType
  /** Where a limit or stop order waits; a market order has none. */
  price?: number | null
  takeProfit?: number | null
  stopLoss?: number | null
}

/** The one place where orders are written; every screen that places one hands its draft in here. */
export function buildOrderRequest(draft: OrderDraft): OrderRequest {
  const { type = 'MARKET', price, takeProfit, stopLoss } = draft
  const instrument = toInstrumentCode(draft.instrument)
  const units = plainDecimal(draft.units, UNIT_DECIMALS)
  if (!(Number(units) > 0)) throw new Error('Units must be greater than zero.')
  const isMarketOrder = type === 'MARKET'
  if (!isMarketOrder && !isPrice(price)) throw new Error('The order needs an entry price.')

  const toText = (value: number) => plainDecimal(value, priceDecimals(instrument))
  return {
    order: {
      instrument,
      units: toOrderSide(draft.side) === 'sell' ? `-${units}` : units,
      type,
      // Fill-or-kill would end a limit or stop order at once instead of letting it wait.
      timeInForce: isMarketOrder ? 'FOK' : 'GTC',
      ...(!isMarketOrder && isPrice(price) && { price: toText(price) }),
      ...(isPrice(takeProfit) && { takeProfitOnFill: { price: toText(takeProfit) } }),
      ...(isPrice(stopLoss) && { stopLossOnFill: { price: toText(stopLoss) } }),
    },
  }
}

function isPrice(value: number | null | undefined): value is number {
  return Number.isFinite(value) && value! > 0
}

/** 1.0970000000000002 is 1.097, and a small number never turns into 1e-7. */
function plainDecimal(value: number, decimals: number): string {
  const text = value.toFixed(decimals)
  return text.includes('.') ? text.replace(/\.?0+$/, '') : text
}
