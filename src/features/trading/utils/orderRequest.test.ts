/*
 * Compares drafts with the orders written from them. Each case names only what differs from a
 * market buy of 1,000 EUR_USD, once in the draft and once in the expected order. The comparison
 * covers the whole request, so a price or an exit that slips in where none belongs fails the case
 * as well.
 */
import { describe, expect, it } from 'vitest'
import type { OrderRequest } from '@/core/types/orders'
import { buildOrderRequest, type OrderDraft } from './orderRequest'

describe('order request', () => {
  // For the yen pair, 157.20349 is written with three decimals as 157.203, while 150.000 loses its
  // trailing zeros and becomes 150.
  it.each<[string, Partial<OrderDraft>, Partial<OrderRequest['order']>]>([
    ['a market buy', {}, {}],
    ['a market sell', { side: 'SELL' }, { units: '-1000' }],
    ['a pair as a user types it', { instrument: 'gbp/usd' }, { instrument: 'GBP_USD' }],
    ['a fraction of a unit', { units: 1000.5 }, { units: '1000.5' }],
    ['a market order without a price', { price: 1.1 }, {}],
    [
      'a limit order, which has to rest',
      { side: 'short', type: 'LIMIT', price: 1.1 },
      { units: '-1000', type: 'LIMIT', timeInForce: 'GTC', price: '1.1' },
    ],
    [
      'exits computed in floating point',
      { takeProfit: 1.0970000000000002, stopLoss: 1.1024999999999998 },
      { takeProfitOnFill: { price: '1.097' }, stopLossOnFill: { price: '1.1025' } },
    ],
    [
      'the prices of a yen pair',
      { instrument: 'USD_JPY', type: 'STOP', price: 157.20349, stopLoss: 150 },
      {
        instrument: 'USD_JPY',
        type: 'STOP',
        timeInForce: 'GTC',
        price: '157.203',
        stopLossOnFill: { price: '150' },
      },
    ],
    ['no exits that are off', { takeProfit: 0, stopLoss: null }, {}],
  ])('writes %s', (_case, draft, expected) => {
    const marketBuy = { instrument: 'EUR_USD', units: '1000', type: 'MARKET', timeInForce: 'FOK' }
    const request = buildOrderRequest({
      instrument: 'EUR_USD',
      side: 'buy',
      units: 1000,
      ...draft,
    })
    expect(request).toEqual({ order: { ...marketBuy, ...expected } })
  })

  // 1e-9 is above zero, but at six decimals it becomes 0.000000, is shortened to 0 and then
  // refused like a plain zero. NaN fails the same comparison.
  it.each<Partial<OrderDraft>>([
    { units: 0 },
    { units: -5 },
    { units: Number.NaN },
    { units: 1e-9 },
    { type: 'LIMIT' },
    { type: 'STOP', price: Number.NaN },
  ])('refuses %o', (draft) => {
    // Drafts without a type are market orders, which need no price, so the first four can fail on
    // their units alone.
    const order = { instrument: 'EUR_USD', side: 'buy', units: 1000, ...draft }
    expect(() => buildOrderRequest(order)).toThrow()
  })
})
