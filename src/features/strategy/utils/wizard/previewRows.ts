/*
 * Turns the form into the texts of a preview, one set of rows for the indicators and one for the
 * stops. Parameters are filled with their defaults first, by the same function that saving uses,
 * so an emptied input shows the value that will be stored. Which stop rows appear depends on the
 * exit style and then on the method in force.
 */
import type { StrategyEditorForm } from './editorForm'
import { usesStops } from './exitStyles'
import { formatIndicatorName } from './indicatorCatalogue'
import { filledParameters } from './indicatorParameters'
import { riskRewardRatio, stopMethodInForce } from './stopMethods'

export interface LabelledValue {
  label: string
  value: string
}

/**
 * `{ fast: 12, slow: 26 }` reads "fast: 12, slow: 26". A missing or empty record leaves an empty
 * text, which `||` replaces.
 */
function formatParamSummary(params: Record<string, unknown> | undefined): string {
  const texts = Object.entries(params ?? {}).map(([key, value]) => `${key}: ${String(value)}`)
  return texts.join(', ') || 'Default parameters'
}

export function previewIndicatorRows({ parameters }: StrategyEditorForm) {
  // The number in the title is the position counted from 0, the same one that ends the indicator's
  // variables: "RSI #0" goes with `rsi_value_0`.
  return parameters.indicators.map((indicator, position) => ({
    key: indicator.key,
    title: `${formatIndicatorName(indicator.name)} #${position}`,
    detail: formatParamSummary(filledParameters(indicator.name, indicator.parameters)),
  }))
}

/** Strategies of elsewhere may go without a value that new ones need. */
export const amountText = (value: number | null, unit = ''): string =>
  value ? `${value}${unit}` : 'Not set'

export function previewStopRows({ parameters }: StrategyEditorForm): LabelledValue[] {
  const { risk_management: risk, exit_strategy: exitStyle } = parameters
  // Amounts may still be in the form here, but they have no effect under such an exit style and
  // aren't listed.
  if (!usesStops(exitStyle)) return [{ label: 'Stops', value: 'Not used for this exit style' }]
  const inAtr = (multiple: number | null) => amountText(multiple, '× ATR')
  // A stop of 50 pips with a target of 100 gives "1:2.00"; without a stop it reads "1:0.00".
  const ratio = { label: 'Risk:Reward', value: `1:${riskRewardRatio(risk).toFixed(2)}` }
  switch (stopMethodInForce(risk)) {
    // No ratio is shown here because the target is optional; its row appears only for a multiple
    // above 0.
    case 'trailing_atr':
      return [
        { label: 'Method', value: 'ATR trailing stop' },
        { label: 'Initial stop', value: inAtr(risk.stop_loss_atr_multiple) },
        {
          label: 'Activate after',
          value: `${inAtr(risk.trailing_trigger_atr_multiple)} profit`,
        },
        { label: 'Trail distance', value: inAtr(risk.trailing_distance_atr_multiple) },
        ...(Number(risk.take_profit_atr_multiple) > 0
          ? [{ label: 'Hard take profit', value: inAtr(risk.take_profit_atr_multiple) }]
          : []),
      ]
    case 'atr_multiplier':
      return [
        { label: 'Method', value: 'ATR multipliers' },
        { label: 'Stop loss', value: inAtr(risk.stop_loss_atr_multiple) },
        { label: 'Take profit', value: inAtr(risk.take_profit_atr_multiple) },
        { label: 'ATR period', value: amountText(risk.atr_period) },
        ratio,
      ]
    case 'fixed_pips':
      return [
        { label: 'Method', value: 'Fixed pips' },
        { label: 'Stop loss', value: amountText(risk.stop_loss_pips, ' pips') },
        { label: 'Take profit', value: amountText(risk.take_profit_pips, ' pips') },
        ratio,
      ]
    default:
      // A method name that isn't recognized is shown as it is stored.
      return [{ label: 'Stops', value: risk.stop_method || 'Method not selected' }]
  }
}
