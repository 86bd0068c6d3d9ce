import type { AccountPosition } from '@/core/types/accounts'
import type { Decimal } from '@/core/types/market'
import { isRecord } from '@/core/utils/records'

/** An open position whose fields bear both of their names, whichever of them the broker used. */
export interface BrokerPosition extends AccountPosition {
  id: string
  unrealizedPL: Decimal
  unrealized_pnl: Decimal
  averagePrice?: Decimal
  currentPrice?: Decimal
  marginUsed?: Decimal
  stopLoss?: Decimal | null
  takeProfit?: Decimal | null
  openTime?: string
  entry_time?: string
}

/** The first two names are the ones to fill; a value may come under any of them. */
const FIELD_NAMES = [
  ['unrealizedPL', 'unrealized_pnl'],
  ['averagePrice', 'average_price', 'avg_price', 'price'],
  ['currentPrice', 'current_price'],
  ['marginUsed', 'margin_used'],
  ['stopLoss', 'stop_loss'],
  ['takeProfit', 'take_profit'],
  ['openTime', 'entry_time', 'open_time'],
] as const

export function normalizePosition(entry: AccountPosition): BrokerPosition {
  if (!isRecord(entry)) return entry
  const position: Record<string, unknown> = {
    ...entry,
    id: entry.id || entry.trade_id || `${entry.instrument}_${entry.side ?? ''}`,
    trade_id: entry.trade_id || entry.id,
  }
  for (const names of FIELD_NAMES) {
    const value = names.map((name) => entry[name]).find((found) => found != null)
    position[names[0]] = position[names[1]] = value
  }
  position.unrealizedPL = position.unrealized_pnl ??= 0
  return position as unknown as BrokerPosition
}
