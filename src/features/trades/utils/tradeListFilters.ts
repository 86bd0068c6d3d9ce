/*
 * Offers the quick filters of a trade list and applies the chosen one. The type of the choice is
 * derived from the list, so a new entry extends both.
 */
import { timeOfTrade, type TradeRecord } from '@/features/auto-trading/utils/tradeRecord'

/**
 * Counts from local midnight; a trade without a time is never today's.
 */
const isToday = (trade: TradeRecord) =>
  (timeOfTrade(trade) ?? -Infinity) >= new Date().setHours(0, 0, 0, 0)

export const tradeFilters = [
  { value: 'all', label: 'All', passes: () => true },
  { value: 'open', label: 'Open', passes: ({ state }: TradeRecord) => state === 'open' },
  { value: 'closed', label: 'Closed', passes: ({ state }: TradeRecord) => state !== 'open' },
  { value: 'buy', label: 'Buy', passes: ({ side }: TradeRecord) => side === 'long' },
  { value: 'sell', label: 'Sell', passes: ({ side }: TradeRecord) => side === 'short' },
  { value: 'today', label: 'Today', passes: isToday },
] as const

export type TradeFilter = (typeof tradeFilters)[number]['value']

/**
 * The lookup can't miss, as TradeFilter allows only values of the list.
 */
export const filterTrades = (trades: readonly TradeRecord[], filter: TradeFilter) =>
  trades.filter(tradeFilters.find(({ value }) => value === filter)!.passes)
