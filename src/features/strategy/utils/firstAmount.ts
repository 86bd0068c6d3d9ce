import { toNumber } from '@/core/utils/numbers'

/** The first of the values that is a number and not 0. */
export const firstAmount = (fallback: number, ...values: unknown[]): number =>
  values.map(toNumber).find(Boolean) ?? fallback
