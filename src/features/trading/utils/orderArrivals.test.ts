/*
 * Checks which entries count as arrivals of one sell order of 1,000 units. Every case holds one
 * sure arrival and a second entry that differs from it in one field, so 2 means that the
 * difference is tolerated and 1 that it rules the entry out.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { countArrivals, type AccountEntry } from './orderArrivals'
import { buildOrderRequest } from './orderRequest'

const order = buildOrderRequest({ instrument: 'EUR_USD', side: 'sell', units: 1000 })
const reply = { orderFillTransaction: { id: '9', time: '2027-01-04T10:00:05.000000000Z' } }
const sold: AccountEntry = {
  id: '10',
  instrument: 'EUR_USD',
  side: 'short',
  units: '1000',
  openTime: '2027-01-04T10:00:05Z',
}

afterEach(() => vi.unstubAllEnvs())

it.each<[string, Partial<AccountEntry>, number]>([
  ['an order that was carried out twice', { openTime: '2027-01-04T10:00:03Z' }, 2],
  ['one whose time names no zone', { openTime: '2027-01-04T10:00:03' }, 2],
  ['one that waits twice', { openTime: undefined }, 2],
  ['a position that nobody had read yet', { openTime: '2027-01-04T09:59:00Z' }, 1],
  ['the next order like it', { openTime: '2027-01-04T10:00:06Z' }, 1],
  ['a position that was there before', { id: '4' }, 1],
  ['a position the other way', { side: 'long' }, 1],
  ['a position in another pair', { instrument: 'GBP_USD' }, 1],
])('tells %s', (_case, other, count) => {
  // Read as Tokyo time, a zoneless 10:00:03 would lie nine hours too early and drop out of the
  // count.
  vi.stubEnv('TZ', 'Asia/Tokyo')
  const before = [{ ...sold, id: '4' }]
  const after = [sold, { ...sold, id: '8', ...other }]
  // The fill at 10:00:05 less 3,000 ms opens the window at 10:00:02; it closes 400 ms after the
  // fill, before 10:00:06.
  expect(countArrivals(order, reply, 3000, before, after)).toBe(count)
})
