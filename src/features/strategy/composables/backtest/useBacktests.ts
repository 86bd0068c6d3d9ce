/*
 * Joins the settings, the runs and the open state of the dialog for one page. The runs read the
 * same settings object that the dialog edits, so a run captures what is on show when it starts.
 * Testing a strategy and retesting a result both fill the settings first and then open the dialog;
 * a run that ends without an error closes it.
 */
import { computed, shallowRef } from 'vue'
import type { StrategyRecord } from '@/core/types/strategies'
import { notify } from '@/core/composables/useNotification'
import type { BacktestResultCard } from '@/features/strategy/utils/backtest/backtestResult'
import {
  readDisplaySettings,
  saveDisplaySettings,
  type DisplaySettings,
} from '@/features/metrics/utils/displaySettings'
import { DEFAULT_CARD_METRICS } from '@/features/strategy/utils/backtest/resultMetrics'
import { useBacktestRuns } from './useBacktestRuns'
import { useBacktestSettings } from './useBacktestSettings'

/** The strategy page's backtests: the dialog that starts them, their results and how these look. */
export function useBacktests() {
  const settings = useBacktestSettings()
  const runs = useBacktestRuns(settings)
  // Read from storage once; later choices arrive through `onDisplaySettingsChanged`.
  const displaySettings = shallowRef(readDisplaySettings(DEFAULT_CARD_METRICS))
  const isOpen = shallowRef(false)

  const showBacktestConfigModal = computed({
    get: () => isOpen.value,
    // During a run a request to close is turned into true, so the dialog stays open.
    set: (shows) => (isOpen.value = shows || runs.isBacktestRunning.value),
  })

  function openBacktestConfigModal(): void {
    const { startDate, endDate } = settings.backtestConfig
    // If either date is missing both are set anew; a complete range is left alone.
    if (!startDate || !endDate) settings.updateDateRangeForTimeframe()
    isOpen.value = true
  }

  /** Opens the dialog with a strategy and what it brings along. */
  function testStrategy(strategy: StrategyRecord): void {
    settings.onStrategySelected(strategy)
    openBacktestConfigModal()
  }

  function retestFromResult(card: BacktestResultCard): void {
    // The card carries the settings of its run. Restoring them before opening means that their
    // dates are already there and are not replaced.
    settings.restore(card)
    openBacktestConfigModal()
  }

  /** After a failure the dialog stays, so that the settings can be mended. */
  async function runBacktest(): Promise<void> {
    const card = await runs.runBacktest()
    // No card means that no run was started, and the dialog is left as it is. This sets `isOpen`
    // directly, past the setter above.
    if (card && !card.error) isOpen.value = false
  }

  function onDisplaySettingsChanged(chosen: DisplaySettings): void {
    displaySettings.value = chosen
    saveDisplaySettings(chosen)
    const count = chosen.visibleMetrics.length
    const text = `Display settings applied! ${count} metric${count === 1 ? '' : 's'} will be shown.`
    notify({ type: 'success', title: 'Settings Applied', text })
  }

  // The order matters: `runs` has a `runBacktest` too, and the one listed after the spread
  // replaces it, so that callers get the version that closes the dialog.
  return {
    settings,
    ...runs,
    displaySettings,
    showBacktestConfigModal,
    openBacktestConfigModal,
    testStrategy,
    retestFromResult,
    runBacktest,
    onDisplaySettingsChanged,
  }
}

export type Backtests = ReturnType<typeof useBacktests>
