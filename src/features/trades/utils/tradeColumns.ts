import type { TableColumn } from '@/core/components/common/tableRows'
import type { TradeRecord } from '@/features/auto-trading/utils/tradeRecord'
import {
  formatDateTime,
  formatInstrument,
  formatPrice,
  formatUnits,
} from '@/features/auto-trading/utils/tradeTexts'

/** A mark from the market is no price that the trade was closed at. */
const closingPrice = (trade: TradeRecord) => (trade.state === 'open' ? null : trade.closePrice)

export const tradeColumns: readonly TableColumn<TradeRecord>[] = [
  {
    key: 'open_time',
    label: 'Date/Time',
    value: ({ openTime }) => formatDateTime(openTime),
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
    sortValue: ({ units }) => units,
    isSortable: true,
    align: 'end',
  },
  {
    key: 'open_price',
    label: 'Open Price',
    value: (trade) => formatPrice(trade, trade.openPrice),
    align: 'end',
  },
  {
    key: 'close_price',
    label: 'Close Price',
    value: (trade) => formatPrice(trade, closingPrice(trade)),
    align: 'end',
  },
  { key: 'profit_loss', label: 'P&L', value: ({ pnl }) => pnl, isSortable: true, align: 'end' },
  { key: 'status', label: 'Status', value: ({ state }) => state, isSortable: true },
  { key: 'strategy', label: 'Strategy', value: ({ strategyId }) => strategyId },
  { key: 'actions', label: 'Actions', hidesLabel: true, align: 'end' },
]
