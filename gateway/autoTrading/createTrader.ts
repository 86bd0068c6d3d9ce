/*
 * Turns trade signals into trades for each user's running sessions, on a timer or by a direct call
 * of trade. A pass picks the sessions of the connected account, filters the signals that each one
 * wants, and fills them through the broker. Two pieces of stored state tie the passes together:
 * session.seen keeps a signal from being used twice, and the attributions tell which trades belong
 * to which session.
 */
import type { Account } from '../broker/account'
import { createUserBroker } from '../broker/userBroker'
import type { GatewayContext } from '../context'
import { findInstrument } from '../market/instruments'
import { riskSettings } from '../riskSettings'
import { createSignalDesk, type TradeSignal } from '../signals/createSignalDesk'
import type { User } from '../users'
import { autoTradingOf, type Session } from './sessions'

/** A new session also acts on what was signalled before it: some hours bring next to nothing. */
const LOOK_BACK_HOURS = 12
const PERIOD_MS = 2000

/** Trades the running sessions of all users on their accounts, by the signals as they come. */
export function createTrader(context: GatewayContext) {
  const { now, users } = context
  const broker = createUserBroker(context)
  const signalsSince = createSignalDesk(context)

  // The comparison with seen is strict, so the signal that set the mark isn't taken again.
  const isWanted = (session: Session) => (signal: TradeSignal) =>
    signal.time > session.seen &&
    signal.isExecutable &&
    signal.confidence >= session.leastConfidence &&
    [signal.source.strategyId, 'default'].includes(session.strategyId) &&
    (session.instruments?.includes(signal.source.instrument) ?? true)

  function tradeSession(user: User, account: Account, session: Session): void {
    const { attributions } = autoTradingOf(user)
    const isOwn = ({ id }: { id: string }) => attributions[id]?.sessionId === session.id
    // The end of the list is read as the newest signal below, so it has to run from old to new.
    // filter has made a copy, which reverse may reorder.
    const signals = signalsSince(LOOK_BACK_HOURS).filter(isWanted(session)).reverse()
    const limit = Math.min(session.mostPositions, Number(riskSettings(user).max_open_trades))
    for (const signal of signals) {
      // Counted anew for every signal, because open may have added a trade and its attribution in
      // the round before.
      if (account.trades.filter(isOwn).length >= limit) break
      const { instrument } = signal.source
      // One trade per instrument on the whole account, whoever opened the first.
      if (account.trades.some((trade) => trade.instrument === instrument)) continue
      open(user, account, session, signal)
    }
    // The mark also passes signals that the limit or an existing trade held back, so they aren't
    // tried later. Without signals it stays where it was.
    session.seen = Math.max(session.seen, signals.at(-1)?.time ?? 0)
  }

  function open(user: User, account: Account, session: Session, signal: TradeSignal): void {
    const { source, side, entry } = signal
    const { digits } = findInstrument(source.instrument)!
    const price = broker.quote(source.instrument, now()).mid
    // The exits keep their distance from the price at which the trade really begins.
    const moved = (exit: number) => Number((exit + price - entry).toFixed(digits))
    // With an entry of 1.1000, a take profit of 1.1050 and a price of 1.1010, the exit sent is
    // 1.1060.
    const outcome = broker.fill(
      account,
      {
        instrument: source.instrument,
        units: session.unitsPerTrade * (side === 'BUY' ? 1 : -1),
        takeProfit: moved(signal.takeProfit),
        stopLoss: moved(signal.stopLoss),
      },
      now(),
      broker.idsOf(user),
    )
    // A text or a fill that opened nothing leaves no attribution.
    if (typeof outcome === 'string' || !outcome.opened) return
    autoTradingOf(user).attributions[outcome.opened.id] = {
      sessionId: session.id,
      strategyId: source.strategyId,
      signalId: signal.id,
    }
  }

  function trade(user: User): void {
    const running = autoTradingOf(user).sessions.filter(({ status }) => status === 'running')
    if (running.length === 0) return
    const account = broker.connectedAccount(user)
    for (const session of running) {
      // Without a connected account no number matches, and the sessions keep their marks.
      if (account?.number === session.accountNumber) tradeSession(user, account, session)
    }
    users.changed()
  }

  return {
    trade,
    /** Until the answer is called. */
    tradeByItself(): () => void {
      const timer = setInterval(() => users.all().forEach(trade), PERIOD_MS)
      // The timer alone doesn't keep the Node process running.
      timer.unref()
      return () => clearInterval(timer)
    },
  }
}

export const SESSION_LOOK_BACK_MS = LOOK_BACK_HOURS * 3_600_000
