import { priceDecimals } from '@/core/utils/pairs'

/** A price text as dealers read it: what rarely changes, the two pip digits, the fraction. */
export function splitPrice(price: string, instrument: string): [string, string, string] {
  const point = price.indexOf('.')
  if (point < 0) return [price, '', '']
  const pipsEnd = point + priceDecimals(instrument)
  return [price.slice(0, pipsEnd - 2), price.slice(pipsEnd - 2, pipsEnd), price.slice(pipsEnd)]
}
