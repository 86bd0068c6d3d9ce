/*
 * Checks that `route` percent-encodes each value into a single path segment and throws for an id
 * that is blank, missing, "." or "..".
 */
import { describe, expect, it } from 'vitest'
import { route } from './gateway'

describe('route', () => {
  it('keeps a value within its segment', () => {
    expect(route`/accounts/${'oanda_101-001'}/data`).toBe('/accounts/oanda_101-001/data')
    expect(route`/orders/${'1/../../accounts?x#y'}`).toBe('/orders/1%2F..%2F..%2Faccounts%3Fx%23y')
  })

  it.each(['', ' ', '.', '..', undefined as unknown as string])('refuses the id "%s"', (id) => {
    expect(() => route`/orders/${id}`).toThrow('id')
  })
})
