/*
 * Applies indicator changes to the market store and records how each one ended. A change passes
 * through a check of the chart, the store call and a log line, all wrapped by the recorder, which
 * turns an exception into false. Callers therefore look at the boolean and find the reason in the
 * history. The store is changed during the call itself, before the returned promise settles, which
 * batches and updates rely on.
 */
import { computed, shallowRef, watch, type Ref } from 'vue'
import type { IndicatorConfig } from '@/core/types/chartLayout'
import { createLogger } from '@/core/utils/logger'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import { availableIndicators, findIndicator } from '../utils/indicatorCatalogue'

type OperationType = 'add' | 'remove' | 'update' | 'toggle'

/**
 * The id is the indicator's, so several entries can share it. An entry can have the status error
 * without an error value, as when a toggle's inner change was refused.
 */
export interface IndicatorOperation {
  readonly id: string
  readonly type: OperationType
  readonly config: IndicatorConfig
  readonly status: 'pending' | 'success' | 'error'
  readonly timestamp: Date
  readonly error?: unknown
}

export interface IndicatorManagerOptions {
  /**
   * When off, the caller has to call initialize; changes to indicators do not wait for it.
   */
  autoInitialize?: boolean
  /** Refuses changes while there is no chart to show them. */
  enableValidation?: boolean
}

const log = createLogger('useIndicatorManager')
const line = (text: string) => `[useIndicatorManager] ${text}`

/**
 * Toggle has no word here because it only delegates to add or remove, which log their own success.
 */
const doneWords = { add: 'added', remove: 'removed', update: 'updated' }

/**
 * Changes the indicators of the chart on show. The list itself is the market store's, which saves
 * it with the chart's layout; what became of each change is kept here.
 */
export function useIndicatorManager(
  chart: Readonly<Ref<unknown>>,
  mainSeries: Readonly<Ref<unknown>>,
  { autoInitialize = true, enableValidation = true }: IndicatorManagerOptions = {},
) {
  const market = useMarketStore()
  const activeIndicatorConfigs = computed(() => market.indicators)
  const isInitialized = shallowRef(false)
  const isProcessing = shallowRef(false)
  // A shallow ref notices only a new array, so entries are added and ended by replacing the list.
  const operations = shallowRef<readonly IndicatorOperation[]>([])

  const getIndicatorById = (id: string) =>
    activeIndicatorConfigs.value.find((config) => config.id === id)
  const hasIndicator = (id: string) => getIndicatorById(id) !== undefined

  function validateChartState(): boolean {
    if (!enableValidation || (chart.value && mainSeries.value)) return true
    log.warning(line('Chart not ready for indicator operations'), {
      hasChart: !!chart.value,
      hasMainSeries: !!mainSeries.value,
    })
    return false
  }

  // An id that is already in the list is refused too, so this suits additions but not updates.
  function validateIndicatorConfig(config: IndicatorConfig): boolean {
    if (!config.id || !config.name) {
      log.error(line('Invalid indicator config'), config)
      return false
    }
    const existingConfig = getIndicatorById(config.id)
    if (!existingConfig) return true
    log.warning(line('Indicator already exists'), { configId: config.id, existingConfig })
    return false
  }

  /** Keeps the record of one operation; it never fails. */
  async function record(
    type: OperationType,
    config: IndicatorConfig,
    run: () => boolean | Promise<boolean>,
  ): Promise<boolean> {
    let operation: IndicatorOperation = {
      id: config.id,
      type,
      config,
      status: 'pending',
      timestamp: new Date(),
    }
    operations.value = [...operations.value, operation]
    isProcessing.value = true

    // Finds the entry by identity, since id and type may repeat. If the history was cleared
    // meanwhile, nothing matches and the entry does not come back.
    function end(outcome: Pick<IndicatorOperation, 'status' | 'error'>): void {
      const ended = { ...operation, ...outcome }
      operations.value = operations.value.map((entry) => (entry === operation ? ended : entry))
      operation = ended
      isProcessing.value = false
    }

    try {
      // Awaiting inside the try covers a plain boolean, a promise and an exception alike.
      const isDone = await run()
      end({ status: isDone ? 'success' : 'error' })
      return isDone
    } catch (error) {
      log.error(line(`Failed to ${type} indicator`), { configId: config.id, error })
      end({ status: 'error', error })
      return false
    }
  }

  function change(
    type: keyof typeof doneWords,
    config: IndicatorConfig,
    apply: () => void,
  ): Promise<boolean> {
    return record(type, config, () => {
      // Thrown rather than returned as false, so that the record keeps the reason.
      if (!validateChartState()) throw new Error('Chart not ready for indicator operations')
      apply()
      log.info(line(`Indicator ${doneWords[type]} successfully`), { configId: config.id })
      return true
    })
  }

  function addIndicator(config: IndicatorConfig): Promise<boolean> {
    return change('add', config, () => {
      if (!validateIndicatorConfig(config)) throw new Error('Invalid indicator configuration')
      log.info(line('Adding indicator to store'), { configId: config.id, configName: config.name })
      market.addIndicator(config)
    })
  }

  function removeIndicator(config: IndicatorConfig): Promise<boolean> {
    return change('remove', config, () => {
      log.info(line('Removing indicator'), { configId: config.id })
      market.removeIndicator(config.id)
    })
  }

  /** In one go: a pause in the middle could end on another pair's layout. */
  function updateIndicator(config: IndicatorConfig): Promise<boolean> {
    return change('update', config, () => {
      log.info(line('Updating indicator settings'), { configId: config.id })
      // Removing first keeps the id unique, and adding puts the indicator at the end: with rsi_14
      // and sma_20 in the list, an update of rsi_14 leaves sma_20, rsi_14. The duplicate check of
      // addIndicator is not used here.
      market.removeIndicator(config.id)
      market.addIndicator(config)
    })
  }

  function toggleIndicator(config: IndicatorConfig): Promise<boolean> {
    // The direction is chosen when the toggle runs, so a second toggle right after the first sees
    // its effect. The inner change makes an entry of its own and its result becomes the toggle's.
    return record('toggle', config, () =>
      hasIndicator(config.id) ? removeIndicator(config) : addIndicator(config),
    )
  }

  async function changeSeveral(
    configs: readonly IndicatorConfig[],
    [doing, done]: [string, string],
    change: (config: IndicatorConfig) => Promise<boolean>,
  ): Promise<boolean[]> {
    const total = configs.length
    log.info(line(`${doing} multiple indicators`), {
      count: total,
      configIds: configs.map(({ id }) => id),
    })
    // The calls start in list order, and each has changed the store before the next begins. None
    // rejects, so one refusal does not hide the other results: true and false give a total of 2,
    // success 1 and failed 1.
    const results = await Promise.all(configs.map(change))
    const success = results.filter(Boolean).length
    log.info(line(`Multiple indicators ${done}`), { total, success, failed: total - success })
    return results
  }

  const addMultipleIndicators = (configs: readonly IndicatorConfig[]) =>
    changeSeveral(configs, ['Adding', 'added'], addIndicator)

  const removeMultipleIndicators = (configs: readonly IndicatorConfig[]) =>
    changeSeveral(configs, ['Removing', 'removed'], removeIndicator)

  async function clearAllIndicators(): Promise<boolean> {
    log.info(line('Clearing all indicators'))
    const results = await removeMultipleIndicators(activeIndicatorConfigs.value)
    // An empty list counts as cleared, because every is true for no results.
    const isCleared = results.every(Boolean)
    if (isCleared) log.info(line('All indicators cleared successfully'))
    else log.warning(line('Some indicators failed to clear'))
    return isCleared
  }

  // The configs are computed straight from the store, so there is nothing to copy.
  function syncWithStore(): void {
    log.info(line('Synced with store'), { configCount: activeIndicatorConfigs.value.length })
  }

  function initialize(): void {
    if (isInitialized.value) {
      log.info(line('Already initialized'))
      return
    }
    log.info(line('Initializing indicator manager'))
    syncWithStore()
    isInitialized.value = true
    log.info(line('Initialized successfully'))
  }

  if (autoInitialize) {
    // Once initialized, the condition stays false, so another chart does not start it again.
    // Immediate, because chart and series may already be there.
    watch(
      () => !!chart.value && !!mainSeries.value && !isInitialized.value,
      (isWanted) => isWanted && initialize(),
      { immediate: true },
    )
  }

  // Matches by the identity of the catalogue item. An unknown category has no items and gives an
  // empty list.
  function getIndicatorsByCategory(category: string): IndicatorConfig[] {
    const { items = [] } = availableIndicators.find((entry) => entry.category === category) ?? {}
    return activeIndicatorConfigs.value.filter((config) =>
      items.some((item) => item === findIndicator(config)),
    )
  }

  function clearOperationHistory(): void {
    operations.value = []
    log.info(line('Operation history cleared'))
  }

  return {
    activeIndicatorConfigs,
    isInitialized,
    isProcessing,
    operations,
    lastOperation: computed(() => operations.value.at(-1)),
    getIndicatorCount: computed(() => activeIndicatorConfigs.value.length),
    getActiveIndicatorIds: computed(() => activeIndicatorConfigs.value.map(({ id }) => id)),
    addIndicator,
    removeIndicator,
    updateIndicator,
    toggleIndicator,
    addMultipleIndicators,
    removeMultipleIndicators,
    clearAllIndicators,
    syncWithStore,
    initialize,
    validateChartState,
    validateIndicatorConfig,
    getIndicatorById,
    getIndicatorsByType: (name: string) =>
      activeIndicatorConfigs.value.filter((config) => config.name === name),
    getIndicatorsByCategory,
    hasIndicator,
    clearOperationHistory,
    // A limit of 0 gives the whole history, since slice(-0) starts at the front; 2 gives the last
    // two entries.
    getOperationHistory: (limit = 0) => operations.value.slice(-limit),
    // A refused toggle appears twice, once for itself and once for its inner change.
    getFailedOperations: () => operations.value.filter(({ status }) => status === 'error'),
  }
}
