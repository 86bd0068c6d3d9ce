/*
 * Words the monitoring and closing steps of a strategy's exit from its exit style and the stop
 * method in force. The method picks the wording for the stop, the style decides whether exit
 * conditions are mentioned.
 */
import type { StrategyEditorForm } from './editorForm'
import { stopMethodInForce } from './stopMethods'

/** What watches an open position, and what closes it. */
export function exitFlowTexts({
  exit_strategy: exitStyle,
  risk_management: risk,
}: StrategyEditorForm['parameters']): { monitoring: string; trigger: string } {
  const method = stopMethodInForce(risk)
  // The filled entries end in a space because they are put straight before "stop"; the empty ones
  // leave no gap.
  const kind = {
    trailing_atr: 'ATR trailing ',
    atr_multiplier: 'ATR-based ',
    fixed_pips: '',
    '': '',
  }[method]
  // Every style except 'stop_target' gets this text, including one that isn't known here.
  if (exitStyle !== 'stop_target') {
    return {
      monitoring: `Checking exit conditions AND ${kind}stop/take profit every bar`,
      trigger: `Exit condition OR ${kind}stop/take profit hit (whichever first)`,
    }
  }
  const triggers = {
    trailing_atr: 'ATR trailing stop or take profit hit',
    atr_multiplier: 'Stop loss or take profit hit (ATR-based)',
    fixed_pips: 'Stop loss or take profit hit',
    '': 'Stop loss or take profit hit',
  }
  return {
    monitoring: `Checking ${kind}stop/take profit every bar`,
    trigger: triggers[method],
  }
}
