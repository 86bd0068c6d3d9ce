import type { Decimal } from '@/core/types/market'

export type OrderSide = 'buy' | 'sell'

/** The direction in any of its written forms; the sign of the units decides where there is none. */
export function toOrderSide(side: string | null | undefined, units: Decimal = 0): OrderSide {
  const form = side?.toLowerCase()
  if (form === 'buy' || form === 'long') return 'buy'
  if (form === 'sell' || form === 'short') return 'sell'
  return Number(units) < 0 ? 'sell' : 'buy'
}

/** Units with the sign of their direction, however the gateway wrote the two. */
export function signedUnits(side: string | null | undefined, units: Decimal): number {
  const size = Math.abs(Number(units)) || 0
  return toOrderSide(side, units) === 'sell' ? 0 - size : size
}
