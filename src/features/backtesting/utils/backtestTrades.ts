import { toNumber } from '@/core/utils/numbers'
import { readBacktestTrades } from '@/features/metrics/utils/backtestFigures'

/** One trade of a test. What the engine didn't tell is null. */
export interface BacktestTrade {
  id: string
  type: 'BUY' | 'SELL'
  direction: 'long' | 'short'
  /** As the engine wrote it, like the exit's; `toChartTime` reads both. */
  entry_time: unknown
  exit_time: unknown
  entry_price: number | null
  exit_price: number | null
  stop_loss_price: number | null
  take_profit_price: number | null
  pnl: number | null
  exit_reason: string
}

/** The trades of an engine's reply, without the price histories that some replies bring along. */
export function readTradeRows(reply: unknown): readonly BacktestTrade[] {
  return readBacktestTrades(reply).map((trade, index) => {
    const first = (...names: string[]) =>
      names.map((name) => trade[name]).find((value) => value !== undefined && value !== null)
    const text = (...names: string[]) => {
      const value = names.map((name) => trade[name]).find(Boolean)
      return typeof value === 'string' || typeof value === 'number' ? String(value) : ''
    }
    const isLong = ['long', 'buy'].includes(text('direction', 'side', 'type').toLowerCase())
    return {
      id: text('id') || `bt-${index}`,
      type: isLong ? 'BUY' : 'SELL',
      direction: isLong ? 'long' : 'short',
      entry_time: first('entry_time', 'entryDate', 'entry_timestamp') ?? null,
      exit_time: first('exit_time', 'exitDate', 'exit_timestamp') ?? null,
      entry_price: toNumber(first('entry_price', 'entryPrice')),
      exit_price: toNumber(first('exit_price', 'exitPrice')),
      stop_loss_price: toNumber(first('stop_loss_price', 'stopLoss', 'stop_loss')),
      take_profit_price: toNumber(first('take_profit_price', 'takeProfit', 'take_profit')),
      pnl: toNumber(first('pnl', 'profit')),
      exit_reason: text('exit_reason', 'exitReason'),
    }
  })
}
