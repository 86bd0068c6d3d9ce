/*
 * Feeds replies of many shapes to the three checks and looks at what they return or throw. A reply
 * that passes comes back as the same object, a refusal throws a readable reason, and a body that
 * tells nothing of an order has to leave the outcome open.
 */
import { describe, expect, it } from 'vitest'
import { isOutcomeUnknown } from '@/core/utils/requestError'
import { requireAccepted, requireClosed, requirePlaced } from './orderReply'

const created = { orderCreateTransaction: { id: '17' } }

describe('order reply', () => {
  it.each([
    [{ ...created, orderFillTransaction: { id: '18' } }],
    [created],
    [{ id: '17' }],
    [{ success: true }],
  ])('takes %o as placed', (reply) => {
    expect(requirePlaced(reply)).toBe(reply)
  })

  it.each([
    [
      { ...created, orderCancelTransaction: { reason: 'INSUFFICIENT_MARGIN' } },
      'Insufficient margin',
    ],
    [{ orderRejectTransaction: { rejectReason: 'UNITS_INVALID' } }, 'Units invalid'],
    [{ success: false, error: 'The market is closed' }, 'The market is closed'],
    [{ success: false }, 'The broker refused the order.'],
  ])('takes %o as refused', (reply, reason) => {
    expect(() => requirePlaced(reply)).toThrow(reason)
  })

  it('takes a position as closed only when nothing of it is left', () => {
    const reply = { orderFillTransaction: { units: '-1000' } }
    // Only sizes are compared, so a fill of -1000 closes a position of 1000.
    expect(requireClosed(reply, 1000)).toBe(reply)
    // Without a fill the position's own size stands in for the closed units, so nothing counts as
    // left.
    expect(requireClosed(created, 1000)).toBe(created)
    expect(() => requireClosed(reply, '2500')).toThrow('Only 1,000 of 2,500 units were closed.')
  })

  it.each(['<!doctype html>', {}, ''])(
    'does not know what became of the order after %j',
    (reply) => {
      // The error is caught because its kind matters here, not its text. An empty body passes
      // requireAccepted as {} and fails only in requirePlaced, which finds no sign of an order in
      // it.
      let failure: unknown
      try {
        requirePlaced(reply)
      } catch (error) {
        failure = error
      }
      expect(isOutcomeUnknown(failure)).toBe(true)
    },
  )

  it('takes a cancelled order as what a cancellation asked for', () => {
    // requirePlaced would throw on this reply, since it cancels without a fill.
    const reply = { orderCancelTransaction: { reason: 'CLIENT_REQUEST' } }
    expect(requireAccepted(reply)).toBe(reply)
    expect(requireAccepted('')).toEqual({})
    expect(() =>
      requireAccepted({ orderCancelRejectTransaction: { rejectReason: 'ORDER_DOESNT_EXIST' } }),
    ).toThrow('Order doesnt exist')
  })
})
