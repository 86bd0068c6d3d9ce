/*
 * Loads the strategies from the registry, keeps the active ones and gives them names to show. Each
 * new list is also held against the strategy selected in the trading store, which is reset with a
 * warning if it is no longer there.
 */
import { watch } from 'vue'
import { useNotification } from '@/core/composables/useNotification'
import { useReading } from '@/core/composables/useReading'
import { issStrategyService } from '@/core/services/api/issStrategyService'
import { createReading } from '@/core/utils/reading'
import {
  registryStrategiesIn,
  type RegistryStrategy,
} from '@/features/signals/utils/registryStrategy'
import { useAutoTradingStore } from '../stores/autoTradingStore'

const LONGEST_NAME = 30

/**
 * A strategy without a status counts as active, and is_active set to true overrides any other
 * status.
 */
const isActive = ({ status, is_active: mark }: RegistryStrategy & { is_active?: unknown }) =>
  !status || status.toLowerCase() === 'active' || mark === true

/**
 * An empty id falls through to strategy_id.
 */
export const idOf = (strategy: RegistryStrategy) =>
  (strategy as { id?: string }).id || strategy.strategy_id

/** "macd_ai_gbp_usd" reads as "MACD AI". */
export function getStrategyDisplayName({ name, strategy_id: id }: RegistryStrategy): string {
  const text = name || id
  const [first = '', second] = text.split('_')
  if (second === 'ai') return `${first.toUpperCase()} AI`
  // A name of 31 characters is cut to 30 and gets three dots; one of exactly 30 stays whole.
  return text.length > LONGEST_NAME ? `${text.slice(0, LONGEST_NAME)}...` : text
}

/** The strategies that automated trading can run. */
export function useRegistryStrategies() {
  const trading = useAutoTradingStore()
  const { showWarning } = useNotification()
  const strategies = useReading(
    createReading({
      read: async () =>
        registryStrategiesIn(await issStrategyService.getStrategies({ status: 'active' })).filter(
          isActive,
        ),
      fallback: 'Failed to load strategies',
    }),
  )

  // An empty list says nothing about a single strategy.
  watch(strategies.data, (list) => {
    const id = trading.selectedStrategyId
    if (!id || !list?.length || list.some((strategy) => idOf(strategy) === id)) return
    trading.setSelectedStrategy(null)
    showWarning('Previously selected strategy was removed. Reset to "All Strategies".')
  })

  function getStrategyName(id: string | null): string {
    if (!id || id === 'default') return 'All Strategies'
    const strategy = strategies.data.value?.find((candidate) => idOf(candidate) === id)
    // While the list isn't loaded, or doesn't hold the strategy, the id itself is shown.
    return strategy?.name || strategy?.strategy_id || id
  }

  return { strategies, getStrategyName }
}
