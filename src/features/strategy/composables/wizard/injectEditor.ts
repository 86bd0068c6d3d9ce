import { inject } from 'vue'
import { strategyEditorKey, type StrategyEditor } from './useStrategyEditor'

/** The editor of the dialog that a step stands in. */
export function injectEditor(): StrategyEditor {
  const editor = inject(strategyEditorKey)
  if (!editor) throw new Error('The steps of the strategy editor only work inside its dialog')
  return editor
}
