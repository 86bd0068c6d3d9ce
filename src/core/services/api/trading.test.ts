// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createGateway, type Gateway } from '../../../../gateway/createGateway'
import type { OrderRequest } from '@/core/types/orders'
import { accountsService } from './accounts'
import { brokersService } from './brokers'
import { apiClient, brokerApiClient } from './client'
import { dashboardService } from './dashboard'
import { tradingService } from './trading'

const NUMBER = '101-001-1234567-001'
/**
 * The gateway names an account by this prefixed id, while the credentials below are saved with the
 * bare number.
 */
const ACCOUNT = `oanda_${NUMBER}`
const MINUTE = 60_000

describe('trading through the gateway', () => {
  let gateway: Gateway
  // The gateway reads its clock through a function over this variable, so a test lets hours pass
  // by assigning to it.
  let now: number

  beforeEach(async () => {
    vi.spyOn(console, 'log').mockImplementation(() => {})
    // Months count from zero: this is Thursday 12 March 2026, 09:30 UTC. Each test starts again
    // from this moment with a gateway of its own.
    now = Date.UTC(2026, 2, 12, 9, 30)
    gateway = await createGateway({ now: () => now })
    const user = await gateway.users.add({ email: 'a@b', first_name: '', last_name: '' }, 'secret')
    const token = gateway.users.issueToken('access', user!, 86_400_000, 'test')
    // The stub answers every key with the token. It and the base URLs must be in place before the
    // credentials are saved, which is the first request through the clients.
    vi.stubGlobal('localStorage', { getItem: () => token })
    apiClient.defaults.baseURL = brokerApiClient.defaults.baseURL = gateway.url
    await brokersService.saveBrokerCredentials({
      access_token: '0123456789abcdef',
      default_account_id: NUMBER,
    })
  })
  afterEach(() => gateway.close())

  // The overrides come last, so a case can replace any default. Units are text, and a minus sign
  // sells.
  const place = (units: string, order: Partial<OrderRequest['order']> = {}) =>
    tradingService.createOrder(ACCOUNT, {
      order: { instrument: 'EUR_USD', units, type: 'MARKET', timeInForce: 'FOK', ...order },
    })
  const account = async () => (await accountsService.getAccountData(ACCOUNT)).data!

  /** Lets time pass until the mid price is so many pips away from where it was. */
  function waitForMove(pips: number): void {
    // Measured from the mid at the time of the call, not from the start of the test. With 5 pips
    // the target is 0.0005 higher; a negative number waits for a fall.
    const start = gateway.market.quote('EUR_USD').mid
    const target = start + pips * 0.0001
    const isThere = (mid: number) => (pips > 0 ? mid >= target : mid <= target)
    // Each step is 15 seconds of the gateway's clock. The loop ends only when the price gets
    // there.
    while (!isThere(gateway.market.quote('EUR_USD').mid)) now += MINUTE / 4
  }

  it('fills a market order at the ask, follows the price and closes at the bid', async () => {
    // The clock stands still until waitForMove, so the order meets this same quote.
    const { ask } = gateway.market.quote('EUR_USD')
    const reply = await place('10000')
    expect(reply.orderFillTransaction).toMatchObject({ price: String(ask) })

    waitForMove(5)
    const { bid } = gateway.market.quote('EUR_USD')
    // The result for 10000 units, rounded to cents. Bought at 1.10000 with a bid of 1.10040:
    // 0.0004 times 1,000,000 is 400, and divided by 100 that is 4.00.
    const profit = Math.round((bid - ask) * 1_000_000) / 100
    const { summary, positions } = await account()
    expect(positions).toMatchObject([
      { instrument: 'EUR_USD', side: 'long', units: 10000, average_price: ask, current_price: bid },
    ])
    expect(positions[0]!.unrealized_pnl).toBeCloseTo(profit, 2)
    expect(summary.equity).toBeCloseTo(100_000 + profit, 2)
    expect(summary.margin_used + summary.margin_available).toBeCloseTo(summary.equity, 2)
    // Despite its name, getOrders lists open trades, so the filled order shows up here.
    expect(await tradingService.getOrders(ACCOUNT)).toMatchObject([{ current_units: 10000 }])

    await tradingService.closeTrade(ACCOUNT, positions[0]!.trade_id!)
    expect(await account()).toMatchObject({
      summary: { unrealized_pnl: 0, margin_used: 0 },
      positions: [],
      trades: [{ averageClosePrice: bid }],
    })
    // A trade can be closed once; the second attempt no longer finds it.
    await expect(tradingService.closeTrade(ACCOUNT, positions[0]!.trade_id!)).rejects.toMatchObject(
      { status: 404 },
    )
  })

  it('sets an opposite order off against what is open', async () => {
    await place('3000')
    await place('2000')
    await place('-4000')
    // 3000 + 2000 - 4000 leaves 1000 long. The next 4000 sold use that up and open 3000 short.
    expect((await account()).positions).toMatchObject([{ units: 1000 }])
    await place('-4000')
    expect((await account()).positions).toMatchObject([{ units: -3000, side: 'short' }])
  })

  it.each([
    ['the margin', '9000000', {}, 'INSUFFICIENT_MARGIN'],
    [
      'a stop loss above the price',
      '1000',
      { stopLossOnFill: { price: '2' } },
      'STOP_LOSS_ON_FILL_LOSS',
    ],
    ['a price that is not there', '1000', { type: 'LIMIT', price: '0.5' }, 'TIME_IN_FORCE_EXPIRED'],
  ] as const)('cancels an order for %s', async (_, units, order, reason) => {
    // A cancelled order is an ordinary reply with a reason, not a failed request. The limit order
    // ends this way because the default FOK doesn't let it rest.
    expect(await place(units, order)).toMatchObject({ orderCancelTransaction: { reason } })
    expect(await account()).toMatchObject({ positions: [], orders: [] })
  })

  it.each([
    ['1000', { takeProfitOnFill: { price: '1.0970000000000002' } }],
    ['0', {}],
    ['1000', { instrument: 'EUR_XXX' }],
  ])('refuses %s units with %o', async (units, order) => {
    // Unlike the cancellations above, malformed orders fail as requests: a price with too many
    // decimals, zero units or an unknown pair.
    await expect(place(units, order)).rejects.toMatchObject({ status: 400 })
  })

  it('lets a limit order rest until the price comes by, and then its exit', async () => {
    const { mid } = gateway.market.quote('EUR_USD')
    // Rounded to five decimals, because a sum of floating-point numbers can grow a long tail,
    // which the gateway refuses.
    const price = (pips: number) => (mid + pips * 0.0001).toFixed(5)
    const { orderCreateTransaction: order } = await place('1000', {
      type: 'LIMIT',
      timeInForce: 'GTC',
      price: price(-5),
      takeProfitOnFill: { price: price(25) },
    })
    // Far below the market, this order has to stay untouched while the other one fills and closes.
    const other = await place('1000', { type: 'LIMIT', timeInForce: 'GTC', price: '0.5' })
    expect((await account()).orders).toMatchObject([{ id: order!.id }, { price: 0.5 }])

    // A buy fills at the ask, which lies above the mid. The mid therefore falls 7 pips to bring
    // the ask down to the limit at 5.
    waitForMove(-7)
    expect(await account()).toMatchObject({
      positions: [{ units: 1000 }],
      orders: [{ price: 0.5 }],
    })
    // Counted from the low just reached: about 7 below the first mid plus 35 gives about 28 above
    // it, enough for the bid to pass the exit at 25.
    waitForMove(35)
    const { positions, trades } = await account()
    expect(positions).toEqual([])
    // A limit is a bound, not an exact price: the purchase may be cheaper and the exit higher.
    expect(Number(trades[0]!.price)).toBeLessThanOrEqual(Number(price(-5)))
    expect(Number(trades[0]!.averageClosePrice)).toBeGreaterThanOrEqual(Number(price(25)))

    await tradingService.cancelOrder(ACCOUNT, other.orderCreateTransaction!.id!)
    expect((await account()).orders).toEqual([])
  })

  it('changes and removes the exits of a trade', async () => {
    await place('1000', { stopLossOnFill: { price: '0.9' } })
    const { trade_id: id } = (await account()).positions[0]!
    // Null removes the stop loss, and a number sets the take profit. For this long trade a take
    // profit of 0.9 is then refused.
    await tradingService.modifyTrade(ACCOUNT, id!, { stop_loss: null, take_profit: 1.9 })
    expect((await account()).positions).toMatchObject([{ stop_loss: null, take_profit: 1.9 }])
    await expect(
      tradingService.modifyTrade(ACCOUNT, id!, { take_profit: 0.9 }),
    ).rejects.toMatchObject({ status: 400 })
  })

  it('keeps accounts to their users and credentials', async () => {
    await expect(accountsService.getAccountData('oanda_1')).rejects.toMatchObject({ status: 404 })
    await brokersService.deleteBrokerCredentials()
    expect(await brokersService.getBrokerCredentials()).toMatchObject({ exists: false })
    expect(await accountsService.getUserAccounts()).toMatchObject({ success: true, accounts: [] })
    // Without its credentials, the account that the other tests use is answered like an unknown
    // one.
    await expect(account()).rejects.toMatchObject({ status: 404 })
    await expect(
      brokersService.saveBrokerCredentials({ access_token: 'short', account_id: '12' }),
    ).rejects.toMatchObject({ status: 422 })
  })

  it('stores the risk limits or fails', async () => {
    const { data } = await dashboardService.getRiskSettings()
    // The stored settings are sent back whole with one change, since an incomplete set such as the
    // empty object is refused.
    await dashboardService.updateRiskSettings({ ...(data as object), max_open_trades: 7 })
    expect(await dashboardService.getRiskSettings()).toMatchObject({ data: { max_open_trades: 7 } })
    await expect(dashboardService.updateRiskSettings({})).rejects.toMatchObject({ status: 422 })
  })
})
