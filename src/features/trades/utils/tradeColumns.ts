/*
 * Describes the columns of two trade tables: a full one that can be sorted and a shorter one for
 * recent trades. A column's value gives what its cell shows, mostly through the shared formatters,
 * and sortValue gives the raw figure where the formatted text would sort wrongly. Columns without
 * a value, such as the actions, only have their place and heading set here.
 */
import type { TableColumn } from '@/core/components/common/tableRows'
import { timeOfTrade, type TradeRecord } from '@/features/auto-trading/utils/tradeRecord'
import {
  formatDateTime,
  formatInstrument,
  formatPrice,
  formatUnits,
} from '@/features/auto-trading/utils/tradeTexts'

/** A mark from the market is no price that the trade was closed at. */
const closingPrice = (trade: TradeRecord) => (trade.state === 'open' ? null : trade.closePrice)

/**
 * The keys follow the gateway's field names, while the values are read from the TradeRecord.
 */
export const tradeColumns: readonly TableColumn<TradeRecord>[] = [
  {
    key: 'open_time',
    label: 'Date/Time',
    value: ({ openTime }) => formatDateTime(openTime),
    // The time itself, because a formatted date needn't sort in the order of time.
    sortValue: ({ openTime }) => openTime,
    isSortable: true,
  },
  {
    key: 'instrument',
    label: 'Instrument',
    value: ({ instrument }) => formatInstrument(instrument),
    isSortable: true,
  },
  { key: 'direction', label: 'Direction', value: ({ side }) => side, isSortable: true },
  {
    key: 'units',
    label: 'Size',
    value: ({ units }) => formatUnits(units),
    // As numbers 900 comes before 1000; as texts it would come after.
    sortValue: ({ units }) => units,
    isSortable: true,
    align: 'end',
  },
  {
    key: 'open_price',
    label: 'Open Price',
    // The whole trade goes along with the price, since formatPrice takes both.
    value: (trade) => formatPrice(trade, trade.openPrice),
    align: 'end',
  },
  {
    key: 'close_price',
    label: 'Close Price',
    // Gives formatPrice null while the trade is open, even if the record has a closePrice.
    value: (trade) => formatPrice(trade, closingPrice(trade)),
    align: 'end',
  },
  { key: 'profit_loss', label: 'P&L', value: ({ pnl }) => pnl, isSortable: true, align: 'end' },
  { key: 'status', label: 'Status', value: ({ state }) => state, isSortable: true },
  { key: 'strategy', label: 'Strategy', value: ({ strategyId }) => strategyId },
  { key: 'actions', label: 'Actions', hidesLabel: true, align: 'end' },
]

/**
 * The date in the user's own time zone and locale; a trade without a time shows a dash.
 */
const dayOf = (time: number | null) => (time === null ? '—' : new Date(time).toLocaleDateString())

export const recentTradeColumns: readonly TableColumn<TradeRecord>[] = [
  { key: 'date', label: 'Date', value: (trade) => dayOf(timeOfTrade(trade)) },
  { key: 'pair', label: 'Pair', value: ({ instrument }) => formatInstrument(instrument) },
  { key: 'type', label: 'Type' },
  { key: 'size', label: 'Size', value: ({ units }) => formatUnits(units), align: 'end' },
  {
    key: 'entry',
    label: 'Entry',
    value: (trade) => formatPrice(trade, trade.openPrice),
    align: 'end',
  },
  {
    key: 'exit',
    label: 'Exit',
    value: (trade) => formatPrice(trade, trade.closePrice),
    align: 'end',
  },
  { key: 'pnl', label: 'P/L', align: 'end' },
]
