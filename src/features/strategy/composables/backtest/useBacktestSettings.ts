import { computed, reactive, shallowRef } from 'vue'
import type { StrategyRecord } from '@/core/types/strategies'
import { calculateDefaultDateRange } from '@/features/metrics/utils/testWindow'
import { useStrategyStore } from '@/features/strategy/stores/strategyStore'
import {
  BARS_PER_DAY,
  createBacktestConfig,
  isNegative,
  type BacktestConfig,
  type BacktestField,
} from '@/features/strategy/utils/backtest/backtestConfig'
import type { BacktestRunSnapshot } from '@/features/strategy/utils/backtest/backtestRequest'
import { engineExtrasFor } from '@/features/strategy/utils/backtest/engineExtras'
import { defaultsOf } from '@/features/strategy/utils/backtest/strategyDefaults'
import { strategyIdOf } from '@/features/strategy/utils/strategyRecord'

/** What the next backtest goes by: the strategy, and settings that it fills in and the user edits. */
export function useBacktestSettings() {
  const store = useStrategyStore()
  const backtestConfig = reactive(createBacktestConfig())
  /** Settings that still hold what the strategy brought. */
  const defaultFields = shallowRef<ReadonlySet<BacktestField>>(new Set())
  const availableInstruments = shallowRef<readonly string[]>([])
  const availableTimeframes = shallowRef<readonly string[]>([])
  const chosenStrategy = shallowRef<StrategyRecord | null>(null)
  /** What the strategy has put into the settings. */
  let brought: Partial<BacktestConfig> = {}

  /** As the library has it now; a strategy that was deleted stays as it was chosen. */
  const selectedStrategy = computed(() => {
    const id = chosenStrategy.value && strategyIdOf(chosenStrategy.value)
    return (id && store.strategyById(id)) || chosenStrategy.value
  })
  const selectedBacktestStrategy = computed(() =>
    String((selectedStrategy.value && strategyIdOf(selectedStrategy.value)) ?? ''),
  )
  const backtestParams = computed(() =>
    engineExtrasFor(
      backtestConfig.timeframe,
      backtestConfig.instrument,
      selectedBacktestStrategy.value,
    ),
  )
  const canRunBacktest = computed(() => {
    const { startDate, endDate, initialCapital } = backtestConfig
    const isUsable = Object.values(backtestConfig).every((value) => !isNegative(value))
    return Boolean(
      selectedBacktestStrategy.value &&
      startDate &&
      endDate &&
      (initialCapital ?? 0) > 0 &&
      isUsable,
    )
  })

  function onStrategySelected(strategy: StrategyRecord | null): void {
    chosenStrategy.value = strategy
    if (strategy) {
      takeBackDefaults()
      resetToDefaults()
      updateDateRangeForTimeframe()
    } else {
      defaultFields.value = new Set()
      availableInstruments.value = []
      availableTimeframes.value = []
    }
  }

  /** The next strategy must not be tested with the stops or the size of the one before. */
  function takeBackDefaults(): void {
    const own = createBacktestConfig()
    const untouched = Object.entries(brought).filter(
      ([field, value]) => backtestConfig[field as BacktestField] === value,
    )
    for (const [field] of untouched) {
      Object.assign(backtestConfig, { [field]: own[field as BacktestField] })
    }
  }

  function resetToDefaults(): void {
    if (!selectedStrategy.value) return
    const { settings, fields, instruments, timeframes } = defaultsOf(selectedStrategy.value)
    Object.assign(backtestConfig, settings)
    brought = settings
    defaultFields.value = new Set(fields)
    availableInstruments.value = instruments
    availableTimeframes.value = timeframes
  }

  function updateDateRangeForTimeframe(): void {
    const { startDate, endDate } = calculateDefaultDateRange(
      backtestConfig.timeframe,
      selectedStrategy.value,
      BARS_PER_DAY,
    )
    Object.assign(backtestConfig, { startDate, endDate })
  }

  /** A setting as the user wants it; others follow where they depend on it. */
  function change<F extends BacktestField>(field: F, value: BacktestConfig[F]): void {
    // The record's type forgets which field it is.
    Object.assign(backtestConfig, { [field]: value })
    defaultFields.value = new Set([...defaultFields.value].filter((name) => name !== field))
    if (field === 'timeframe') updateDateRangeForTimeframe()
    if (field === 'useAtrStops') onAtrToggleChange()
  }

  function onAtrToggleChange(): void {
    const kind = backtestConfig.useAtrStops ? 'atr' : 'percent'
    Object.assign(backtestConfig, { stopType: kind, targetType: kind })
    if (!backtestConfig.useAtrStops) backtestConfig.useTrailingStop = false
  }

  /** Back to what an earlier run went by, with the strategy as it is now. */
  function restore({ retestStrategyId, retestStrategy, retestConfig }: BacktestRunSnapshot): void {
    onStrategySelected(store.strategyById(retestStrategyId) ?? retestStrategy)
    Object.assign(backtestConfig, retestConfig)
    defaultFields.value = new Set(
      [...defaultFields.value].filter((field) => brought[field] === retestConfig[field]),
    )
  }

  /** Nothing that changes later reaches it: stored strategies are replaced, never edited. */
  function captureBacktestRunSettings(): BacktestRunSnapshot {
    return {
      retestStrategyId: selectedBacktestStrategy.value,
      retestStrategy: selectedStrategy.value,
      retestConfig: { ...backtestConfig },
      retestParams: backtestParams.value,
      retestedAt: new Date().toISOString(),
    }
  }

  return {
    backtestConfig,
    defaultFields,
    availableInstruments,
    availableTimeframes,
    selectedStrategy,
    selectedBacktestStrategy,
    canRunBacktest,
    onStrategySelected,
    resetToDefaults,
    updateDateRangeForTimeframe,
    change,
    restore,
    captureBacktestRunSettings,
  }
}

export type BacktestSettings = ReturnType<typeof useBacktestSettings>
