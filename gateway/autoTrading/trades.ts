/*
 * Shapes an account's open and closed trades for two readers that use different field names. Each
 * trade is joined with its origin, which comes from the stored attributions or, failing that, from
 * a strategy derived from its id. Open trades are turned round with a copy, so the account's own
 * order stays, while closed ones keep the order they have.
 */
import type { Account, ClosedTrade, Trade } from '../broker/account'
import { money, positionOf } from '../broker/reports'
import type { createUserBroker } from '../broker/userBroker'
import { hash } from '../market/random'
import { REGISTRY } from '../strategies/registry'
import type { AutoTrading } from './sessions'

type Broker = ReturnType<typeof createUserBroker>

const iso = (time: number) => new Date(time).toISOString()

/** Trades from before the first session were strategies' work as well. */
export function originOf({ attributions }: AutoTrading, { id }: Trade | ClosedTrade) {
  // Without an attribution the id's hash picks the strategy: a hash of 17 with 5 entries takes
  // index 2. The same id keeps its strategy as long as REGISTRY doesn't change, while signal and
  // session stay null.
  const own = attributions[id]
  return {
    strategy_id: own?.strategyId ?? REGISTRY[hash(id) % REGISTRY.length]!.strategy_id,
    signal_id: own?.signalId ?? null,
    session_id: own?.sessionId ?? null,
  }
}

/**
 * The sign of units is the side, which is why the size is given separately through Math.abs.
 */
const sideOf = ({ units }: Trade | ClosedTrade) => (units > 0 ? 'long' : 'short')

export function pairingsOf(
  broker: Broker,
  account: Account,
  trading: AutoTrading,
  limit: number,
  now: number,
) {
  // The later fields replace those of positionOf with the same name, so units has to follow the
  // spread to come out positive. The limit applies to closed trades and leaves open ones uncut.
  return {
    success: true,
    positions: account.trades.toReversed().map((trade) => ({
      ...positionOf(broker, trade, now),
      units: Math.abs(trade.units),
      entry_time: iso(trade.opened),
      ...originOf(trading, trade),
    })),
    closed_trades: account.closed.slice(0, limit).map((trade) => ({
      broker_trade_id: trade.id,
      instrument: trade.instrument,
      side: sideOf(trade),
      units: Math.abs(trade.units),
      open_price: trade.price,
      close_price: trade.closePrice,
      realized_pl: money(trade.profit),
      open_time: iso(trade.opened),
      close_time: iso(trade.closed),
      ...originOf(trading, trade),
    })),
  }
}

/** The platform's own history names everything in its own way. */
export function historyOf(account: Account, trading: AutoTrading) {
  const row = (trade: Trade | ClosedTrade) => {
    const origin = originOf(trading, trade)
    return {
      id: trade.id,
      instrument: trade.instrument,
      direction: trade.units > 0 ? 'BUY' : 'SELL',
      units: Math.abs(trade.units),
      open_price: trade.price,
      open_time: iso(trade.opened),
      strategy: origin.strategy_id,
      session_id: origin.session_id,
    }
  }
  // Open trades come first. Their profit_loss is undefined, so JSON leaves the field out.
  return [
    ...account.trades
      .toReversed()
      .map((trade) => ({ ...row(trade), status: 'open', profit_loss: undefined })),
    ...account.closed.map((trade) => ({
      ...row(trade),
      status: 'closed',
      close_price: trade.closePrice,
      close_time: iso(trade.closed),
      profit_loss: money(trade.profit),
    })),
  ]
}
