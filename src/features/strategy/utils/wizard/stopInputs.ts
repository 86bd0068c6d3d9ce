/*
 * Describes the number inputs that belong to each stop method, in the order they are listed. Three
 * small builders supply the limits and steps that inputs of one kind share, and every input names
 * the risk setting it edits through `field`. The record is typed by `StopMethod`, so a new method
 * doesn't compile until its inputs are given.
 */
import type { RiskAmount, StopMethod } from './stopMethods'

export interface StopInput {
  /**
   * Not derivable from `field`: `stop-loss-atr` and `trail-initial-stop` both edit
   * `stop_loss_atr_multiple`, each under its own method.
   */
  id: string
  field: RiskAmount
  label: string
  help: string
  min: number
  max?: number
  step: number
}

/**
 * The minimum is passed in because the methods differ: 5 for ATR multipliers, 1 for the trailing
 * stop.
 */
const atrPeriod = (id: string, min: number): StopInput => ({
  id,
  field: 'atr_period',
  label: 'ATR Period',
  help: 'How many candles the average true range looks back on. 14 is the usual choice.',
  min,
  max: 50,
  step: 1,
})

/**
 * 0 has to be allowed, as it means "no take profit" for the trailing stop. That the other
 * multiples must be above 0 is checked by `isRiskComplete`, not by this limit.
 */
const multiple = (id: string, field: RiskAmount, label: string, help: string): StopInput => ({
  id,
  field,
  label,
  help,
  min: 0,
  step: 0.1,
})

/**
 * Whole pips from 1 upwards, with no upper limit.
 */
const pips = (id: string, field: RiskAmount, label: string, help: string): StopInput => ({
  id,
  field,
  label,
  help,
  min: 1,
  step: 1,
})

export const stopInputs: Record<StopMethod, readonly StopInput[]> = {
  fixed_pips: [
    pips(
      'stop-loss-pips',
      'stop_loss_pips',
      'Stop Loss (pips)',
      'How far the price may go against the trade before it is closed.',
    ),
    pips(
      'take-profit-pips',
      'take_profit_pips',
      'Take Profit (pips)',
      'How far the price has to go in favor of the trade to take the profit.',
    ),
  ],
  atr_multiplier: [
    atrPeriod('atr-period', 5),
    multiple(
      'stop-loss-atr',
      'stop_loss_atr_multiple',
      'Stop Loss (× ATR)',
      'Distance of the stop from the entry price. 2 means twice the average range of a candle.',
    ),
    multiple(
      'take-profit-atr',
      'take_profit_atr_multiple',
      'Take Profit (× ATR)',
      'Distance of the target from the entry price.',
    ),
  ],
  trailing_atr: [
    atrPeriod('trail-atr-period', 1),
    multiple(
      'trail-initial-stop',
      'stop_loss_atr_multiple',
      'Initial Stop (× ATR)',
      'Where the stop stands until it begins to follow the price.',
    ),
    multiple(
      'trail-trigger',
      'trailing_trigger_atr_multiple',
      'Trail Activation (× ATR)',
      'The profit after which the stop begins to follow the price.',
    ),
    multiple(
      'trail-distance',
      'trailing_distance_atr_multiple',
      'Trail Distance (× ATR)',
      'How far the stop stays behind the best price.',
    ),
    multiple(
      'trail-take-profit',
      'take_profit_atr_multiple',
      'Take Profit (× ATR, optional)',
      'Closes the trade at a fixed profit. 0 leaves the exit to the trailing stop.',
    ),
  ],
}
