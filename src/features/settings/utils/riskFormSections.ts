/*
 * Describes the risk form as data: sections with headings, each with the controls to draw and the
 * limit that each control edits. A view can go through the sections without knowing single fields.
 * The bounds here only guide the input; findRiskErrors() checks the values on its own.
 */
import type { AccountRiskLimits } from '@/core/utils/riskLimits'

/** A control of the risk form. Its bounds are the browser's to check. */
export interface RiskControl {
  /**
   * Tied to the keys of the limits, so a renamed limit fails to compile here.
   */
  field: keyof AccountRiskLimits
  label: string
  kind: 'number' | 'time' | 'checkbox'
  badge?: string
  min?: number
  max?: number
  step?: number
  /**
   * Without this function a control has no condition for being shown.
   */
  isShown?: (limits: AccountRiskLimits) => boolean
}

/**
 * The bounds are spread last, so a given step replaces the default of 1: the two percent fields
 * use 0.1, while counts, pips and sizes keep whole steps.
 */
const number = (
  field: RiskControl['field'],
  label: string,
  badge: string,
  bounds: Pick<RiskControl, 'min' | 'max' | 'step'>,
): RiskControl => ({ field, label, badge, kind: 'number', step: 1, ...bounds })

/**
 * These bounds are repeated in the checks of validateRiskSettings, so change both together, or the
 * form and the validation will disagree.
 */
export const riskFormSections: readonly { heading: string; controls: readonly RiskControl[] }[] = [
  {
    heading: 'Risk Parameters',
    controls: [
      number('max_risk_per_trade', 'Max Risk Per Trade (%)', '1-10%', {
        min: 0.1,
        max: 10,
        step: 0.1,
      }),
      number('max_daily_loss', 'Max Daily Loss (%)', '1-20%', { min: 1, max: 20, step: 0.1 }),
      number('max_open_trades', 'Max Open Trades', '1-10', { min: 1, max: 10 }),
    ],
  },
  {
    heading: 'Stop Loss & Take Profit',
    controls: [
      number('default_stop_loss_pips', 'Default Stop Loss (Pips)', '10-500', { min: 10, max: 500 }),
      number('default_take_profit_pips', 'Default Take Profit (Pips)', '10-1000', {
        min: 10,
        max: 1000,
      }),
      { field: 'trailing_stop_loss', label: 'Use Trailing Stop Loss', kind: 'checkbox' },
      {
        ...number('trailing_distance', 'Trailing Distance (Pips)', '1-200', { min: 1, max: 200 }),
        // Hidden while the trailing stop is off, in line with the validation, which then ignores
        // the distance as well.
        isShown: (limits) => limits.trailing_stop_loss,
      },
    ],
  },
  {
    heading: 'Position Sizing',
    controls: [
      number('max_position_size', 'Max Position Size', 'Min 100', { min: 100 }),
      number('min_position_size', 'Min Position Size', 'Min 100', { min: 100 }),
      number('leverage_limit', 'Leverage Limit', '1-500', { min: 1, max: 500 }),
    ],
  },
  {
    heading: 'Trading Hours',
    controls: [
      { field: 'trading_hours_start', label: 'Start Time', kind: 'time' },
      { field: 'trading_hours_end', label: 'End Time', kind: 'time' },
    ],
  },
]

export const tradingTimezones = ['UTC', 'EST', 'PST', 'GMT', 'CET'] as const
