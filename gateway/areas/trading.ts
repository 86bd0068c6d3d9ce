/*
 * Takes a user's orders, cancellations, closings and changes of exits, and carries them out on the
 * broker's account. Each route finds the user, then the account, and works on its orders and
 * trades in place. Texts from the request are read and checked before the account changes.
 * Transaction ids are drawn in the order of events, so an order's id comes before that of its fill
 * or cancellation.
 */
import type { Exits, Order, Trade } from '../broker/account'
import type { Fill } from '../broker/createBroker'
import { money } from '../broker/reports'
import { createUserBroker } from '../broker/userBroker'
import type { Area } from '../context'
import { GatewayError } from '../errors'
import { findInstrument, type Instrument } from '../market/instruments'

/** Prices and units travel as texts, as the broker writes them. */
interface OrderBody {
  order: {
    instrument: string
    units: string
    type: 'MARKET' | 'LIMIT' | 'STOP'
    timeInForce?: string
    price?: string
    takeProfitOnFill?: { price: string }
    stopLossOnFill?: { price: string }
  }
}

/**
 * The price is optional because a market order has none, and the exits are checked only for having
 * one. `readPrice` does the rest.
 */
const orderBody = {
  type: 'object',
  required: ['order'],
  properties: {
    order: {
      type: 'object',
      required: ['instrument', 'units', 'type'],
      properties: {
        instrument: { type: 'string' },
        units: { type: 'string' },
        type: { enum: ['MARKET', 'LIMIT', 'STOP'] },
        timeInForce: { type: 'string' },
        price: { type: 'string' },
        takeProfitOnFill: { type: 'object', required: ['price'] },
        stopLossOnFill: { type: 'object', required: ['price'] },
      },
    },
  },
}

const MOST_UNITS = 100_000_000

function readPrice({ code, digits }: Instrument, value: unknown, name: string): number {
  const price = Number(value)
  // Written as a negation so that NaN fails too: a missing price or the text `abc` is refused
  // along with zero and negatives.
  if (!(price > 0)) throw new GatewayError(400, `The ${name} is not a price`)
  // Counts the decimals as written, so with 5 digits `1.10005` passes and `1.100050` is refused,
  // although the values are equal.
  if ((String(value).split('.')[1]?.length ?? 0) > digits) {
    throw new GatewayError(400, `The ${name} has more than the ${digits} decimals of ${code}`)
  }
  return price
}

function readOrder({ order }: OrderBody) {
  const instrument = findInstrument(order.instrument)
  if (!instrument) throw new GatewayError(400, `${order.instrument} cannot be traded`)
  const units = Number(order.units)
  // Catches zero and NaN as well. The sign gives the direction, so the limit applies to the
  // absolute size and `-1000` is valid.
  if (!units || Math.abs(units) > MOST_UNITS) throw new GatewayError(400, 'Invalid number of units')
  const exit = (name: string, value?: { price: string }) =>
    value && readPrice(instrument, value.price, name)
  // Only FOK, fill or kill, keeps an order from waiting; with no timeInForce it rests. A price
  // sent with a market order is ignored.
  return {
    instrument: instrument.code,
    units,
    type: order.type,
    rests: order.timeInForce !== 'FOK',
    price: order.type === 'MARKET' ? undefined : readPrice(instrument, order.price, 'price'),
    takeProfit: exit('take profit', order.takeProfitOnFill),
    stopLoss: exit('stop loss', order.stopLossOnFill),
  }
}

export const trading: Area = (app, gateway) => {
  const { now, requireUser } = gateway
  const broker = createUserBroker(gateway)
  const time = () => new Date(now()).toISOString()

  // Closed parts are reported with the opposite sign, as the units that closed them: a trade of
  // 1000 shows -1000. The parts on opened and closed trades are left out when there are none.
  const fillReply = (
    id: string,
    orderID: string,
    units: number,
    { price, profit, opened, closed }: Fill,
  ) => ({
    orderFillTransaction: {
      id,
      type: 'ORDER_FILL',
      orderID,
      units: String(units),
      price: String(price),
      pl: String(money(profit)),
      time: time(),
      ...(opened && { tradeOpened: { tradeID: opened.id, units: String(opened.units) } }),
      ...(closed.length && {
        tradesClosed: closed.map((part) => ({ tradeID: part.id, units: String(-part.units) })),
      }),
    },
  })
  const cancelReply = (id: string, orderID: string, reason: string) => ({
    orderCancelTransaction: { id, type: 'ORDER_CANCEL', orderID, reason, time: time() },
  })

  app.post<{ Params: { id: string }; Body: OrderBody }>(
    '/api/v1/user/accounts/:id/orders',
    { schema: { body: orderBody } },
    (request, reply) => {
      const user = requireUser(request)
      const account = broker.requireAccount(user, request.params.id)
      const nextId = broker.idsOf(user)
      // Reading comes before the first id is drawn, so an invalid order uses none up. What remains
      // in `deal` is the part that a resting order and a fill both need.
      const { type, rests, price, ...deal } = readOrder(request.body)
      const id = nextId()
      const orderCreateTransaction = {
        ...request.body.order,
        id,
        type: `${type}_ORDER`,
        time: time(),
      }
      void reply.code(201)

      // A limit or stop order whose price is already reached skips this block and fills at once,
      // like a market order. Otherwise it is cancelled or rests. `readOrder` gives every such
      // order a price, hence the assertions.
      if (type !== 'MARKET' && !broker.isReached({ ...deal, type, price: price! }, now())) {
        if (!rests) {
          return { orderCreateTransaction, ...cancelReply(nextId(), id, 'TIME_IN_FORCE_EXPIRED') }
        }
        account.orders.push({ id, type, price: price!, placed: now(), ...deal })
        return { orderCreateTransaction }
      }
      // A string is the broker's reason for not filling, and it becomes the reason of the
      // cancellation. The order is created either way, so the reply starts with the same
      // transaction.
      const outcome = broker.fill(account, deal, now(), nextId)
      return {
        orderCreateTransaction,
        ...(typeof outcome === 'string'
          ? cancelReply(nextId(), id, outcome)
          : fillReply(nextId(), id, deal.units, outcome)),
      }
    },
  )

  app.delete<{ Params: { id: string } }>('/api/v1/trading/orders/:id', (request) => {
    const user = requireUser(request)
    const { orders } = broker.requireAccount(user)
    const index = orders.findIndex(({ id }) => id === request.params.id)
    // This has to come before the splice, which would take -1 as the last order and cancel that
    // one.
    if (index < 0) throw new GatewayError(404, `Order ${request.params.id} is not pending`)
    const [order] = orders.splice(index, 1) as [Order]
    return cancelReply(broker.idsOf(user)(), order.id, 'CLIENT_REQUEST')
  })

  function requireTrade(trades: Trade[], id: string): Trade {
    const trade = trades.find((candidate) => candidate.id === id)
    if (!trade) throw new GatewayError(404, `Trade ${id} is not open`)
    return trade
  }

  app.post<{ Params: { id: string } }>('/api/v1/trading/positions/:id/close', (request) => {
    const user = requireUser(request)
    const account = broker.requireAccount(user)
    const trade = requireTrade(account.trades, request.params.id)
    const nextId = broker.idsOf(user)
    const orderId = nextId()
    // Taken before the broker closes the trade, so the reply doesn't depend on what closing does
    // to it. A long trade of 1000 closes with -1000.
    const units = -trade.units
    return fillReply(nextId(), orderId, units, broker.close(account, trade, now()))
  })

  app.put<{ Params: { id: string }; Body: Record<string, unknown> | undefined }>(
    '/api/v1/trading/trades/:id',
    (request) => {
      const account = broker.requireAccount(requireUser(request))
      const trade = requireTrade(account.trades, request.params.id)
      const instrument = findInstrument(trade.instrument)!
      const { take_profit: takeProfit, stop_loss: stopLoss } = request.body ?? {}
      // Null takes an exit away; one that isn't named stays.
      const read = (value: unknown, name: string, current?: number) =>
        value === undefined ? current : value ? readPrice(instrument, value, name) : undefined
      // For a trade with exits at 1.2 and 1.1, a body of `{ stop_loss: null }` keeps the take
      // profit at 1.2 and leaves the stop loss undefined. Zero and an empty text act like null.
      const exits: Exits = {
        takeProfit: read(takeProfit, 'take profit', trade.takeProfit),
        stopLoss: read(stopLoss, 'stop loss', trade.stopLoss),
      }
      // Judged on a copy that holds both exits, the kept one included, so a refusal leaves the
      // trade untouched.
      const refusal = broker.refusedExit({ ...trade, ...exits }, now())
      if (refusal) throw new GatewayError(400, 'The exits would close the trade at once')
      // Also copies undefined values, which is how an exit is taken away.
      Object.assign(trade, exits)
      // An undefined field would vanish from the JSON, so an absent exit is sent as null.
      return {
        success: true,
        trade_id: trade.id,
        take_profit: exits.takeProfit ?? null,
        stop_loss: exits.stopLoss ?? null,
      }
    },
  )
}
