import { shallowRef } from 'vue'

/** One help text at a time is open in the whole editor. */
export function useHelp() {
  const showHelpTooltip = shallowRef('')

  function showHelp(topic: string): void {
    showHelpTooltip.value = showHelpTooltip.value === topic ? '' : topic
  }

  return { showHelpTooltip, showHelp }
}
