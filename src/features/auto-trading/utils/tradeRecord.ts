import { toMilliseconds } from '@/core/utils/chartTime'
import { toNumber } from '@/core/utils/numbers'
import { pipSize } from '@/core/utils/pairs'
import { firstFilled, firstPresent, type Fields } from './fields'

export type TradeState = 'open' | 'pending' | 'closed' | 'cancelled'
export type TradeSide = 'long' | 'short'

/**
 * One trade, whichever list it came in: the history, the broker's positions and closed trades, a
 * report. What the gateway doesn't tell is null, and nothing is made up for it.
 */
export interface TradeRecord {
  /** What the broker knows the trade by; null when only its pair and side are known. */
  tradeId: string | null
  /** Tells rows of one list apart. */
  key: string
  instrument: string
  side: TradeSide | null
  units: number | null
  openPrice: number | null
  /** Where it was closed or, while it is open, where the market stands. */
  closePrice: number | null
  /** The result: floating while it is open. */
  pnl: number | null
  state: TradeState
  /** In milliseconds. */
  openTime: number | null
  closeTime: number | null
  strategyId: string | null
  signalId: string | null
  sessionId: string | null
  stopLoss: number | null
  takeProfit: number | null
  marginUsed: number | null
}

const IDS = ['broker_trade_id', 'trade_id', 'position_id', 'id']
const CLOSE_TIMES = ['exit_time', 'exitTime', 'close_time', 'closeTime']
const OPEN_TIMES = ['execution_time', 'entry_time', 'entryTime', 'open_time', 'openTime']
const OTHER_TIMES = ['time', 'timestamp', 'updated_at']
const RESULTS = ['realized_pl', 'realizedPL', 'profit_loss', 'realized_pnl']

const states: Record<string, TradeState> = {
  open: 'open',
  active: 'open',
  running: 'open',
  pending: 'pending',
  cancelled: 'cancelled',
  canceled: 'cancelled',
  rejected: 'cancelled',
  closed: 'closed',
  filled: 'closed',
  completed: 'closed',
}

const sides: Record<string, TradeSide> = {
  buy: 'long',
  long: 'long',
  sell: 'short',
  short: 'short',
}

const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() || null : null

const timeOf = (row: Fields, names: readonly string[]) => toMilliseconds(firstFilled(row, ...names))

function stateOf(row: Fields): TradeState {
  const named = states[(textOf(firstFilled(row, 'state', 'status')) ?? '').toLowerCase()]
  if (named) return named
  const isOver = timeOf(row, CLOSE_TIMES) !== null || firstPresent(row, ...RESULTS) !== null
  return isOver ? 'closed' : 'open'
}

/** `known` is what the list itself says about all of its rows. */
export function readTrade(
  row: Fields,
  index: number,
  known: Partial<Pick<TradeRecord, 'state'>> = {},
): TradeRecord {
  const amount = (...names: string[]) => toNumber(firstPresent(row, ...names))
  const state = known.state ?? stateOf(row)
  const isOpen = state === 'open'
  const instrument = textOf(row.instrument)?.replace('/', '_').toUpperCase() ?? ''
  const units = amount('units', 'current_units', 'size', 'executed_size', 'quantity')
  const namedSide = (textOf(firstFilled(row, 'side', 'direction', 'type')) ?? '').toLowerCase()
  // Some lists tell a short trade by its sign alone.
  const side = sides[namedSide] ?? (units ? (units < 0 ? 'short' : null) : null)
  const tradeId = IDS.map((name) => textOf(row[name])).find(Boolean) ?? null
  const closeTime = timeOf(row, CLOSE_TIMES)
  const openTime = timeOf(row, OPEN_TIMES)
  const otherTime = timeOf(row, OTHER_TIMES)
  return {
    tradeId,
    key: tradeId ?? [instrument, side, index].join('-'),
    instrument,
    side,
    units: units === null ? null : Math.abs(units),
    openPrice: amount(
      'open_price',
      'openPrice',
      'entry_price',
      'entryPrice',
      'average_price',
      'avg_price',
      'price',
    ),
    closePrice: isOpen
      ? amount('current_price', 'currentPrice', 'mark_price')
      : amount('close_price', 'closePrice', 'exit_price', 'exitPrice', 'averageClosePrice'),
    pnl: isOpen
      ? amount('unrealized_pnl', 'unrealizedPL', 'unrealized_pl', 'pnl')
      : amount('pnl', ...RESULTS),
    state,
    openTime: openTime ?? (isOpen ? otherTime : null),
    closeTime: closeTime ?? (state === 'closed' ? otherTime : null),
    strategyId: textOf(firstFilled(row, 'strategy_id', 'strategy')),
    signalId: textOf(row.signal_id),
    sessionId: textOf(row.session_id),
    stopLoss: amount('stop_loss', 'stopLoss'),
    takeProfit: amount('take_profit', 'takeProfit'),
    marginUsed: amount('margin_used', 'marginUsed'),
  }
}

export const timeOfTrade = ({ closeTime, openTime }: TradeRecord) => closeTime ?? openTime

/** What the trade has moved in its own favour; null unless both prices are known. */
export function pipsOf({ instrument, side, openPrice, closePrice }: TradeRecord): number | null {
  if (side === null || openPrice === null || closePrice === null) return null
  return ((closePrice - openPrice) * (side === 'long' ? 1 : -1)) / pipSize(instrument)
}
