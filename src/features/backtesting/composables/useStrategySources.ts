/*
 * Gathers the strategies of the library, of the user's own store and of the AI creation into one
 * record of lists by origin. Picks are kept apart from the lists, as ids and keys, and are looked
 * up again whenever a list changes. Two selections live side by side: an origin with an id for
 * each origin, and a single key for the folded panel. Reset clears both.
 */
import { computed, reactive, shallowRef } from 'vue'
import { useReading } from '@/core/composables/useReading'
import { sessionUserId } from '@/core/session'
import type { StrategyRecord } from '@/core/types/strategies'
import { useStrategies } from '@/features/strategy/composables/useStrategies'
import { useStrategyStore } from '@/features/strategy/stores/strategyStore'
import { strategyIdOf } from '@/features/strategy/utils/strategyRecord'
import { useAiCreation } from '../stores/aiCreationStore'
import type { StrategyOrigin } from '../utils/chartBacktestRun'

export interface StrategyChoice {
  strategy: StrategyRecord
  origin: StrategyOrigin
}

interface StrategyList {
  strategies: readonly StrategyRecord[]
  isLoading: boolean
  error: string | null
}

/**
 * Picked ids are held as strings, so those of the records are turned into strings before they are
 * compared.
 */
const idOf = (strategy: StrategyRecord | undefined) =>
  String((strategy && strategyIdOf(strategy)) ?? '')
/**
 * Without a session this message takes the place of whatever the lists report, even of no error.
 */
const errorUnlessVisitor = (error: string | null) =>
  sessionUserId.value ? error : 'User not logged in'
/**
 * The origin is part of the key, so that equal ids from two lists stay apart.
 */
const keyOf = ({ origin, strategy }: StrategyChoice) => `${origin}:${idOf(strategy)}`

/**
 * The strategies that can be tested on a chart, by where they come from. Nothing that the user has
 * picked changes because a list is read again.
 */
export function useStrategySources() {
  const library = useStrategies()
  const own = useStrategyStore().ownStrategies
  const creation = useAiCreation()
  /** By origin. Until the user picks one, it is the first of its list. */
  const pickedIds = reactive<Partial<Record<StrategyOrigin, string>>>({})
  const pickedOrigin = shallowRef<StrategyOrigin | null>(null)
  const pickedKey = shallowRef('')

  const { loading: isLoading, loadAllStrategies: load } = library
  const error = computed(() => errorUnlessVisitor(library.error.value))
  // The session is looked at once, when the composable is called.
  if (sessionUserId.value) useReading({ isLoading, error, refresh: load })

  const lists = computed<Record<StrategyOrigin, StrategyList>>(() => {
    // Shared by the custom and the user list.
    const ownState = {
      isLoading: own.isLoading.value,
      error: errorUnlessVisitor(own.error.value),
    }
    return {
      template: {
        strategies: library.templateStrategies.value,
        isLoading: isLoading.value,
        error: error.value,
      },
      custom: { strategies: library.userStrategies.value, ...ownState },
      user: { strategies: own.data.value ?? [], ...ownState },
      ai: {
        strategies: creation.generated ? [creation.generated] : [],
        isLoading: false,
        error: null,
      },
    }
  })

  const origin = computed<StrategyOrigin>({
    // Until an origin is picked this follows the lists: with no templates and two custom
    // strategies it is custom, and it turns to template as soon as a template arrives.
    get() {
      if (pickedOrigin.value) return pickedOrigin.value
      const { template, custom } = lists.value
      return !template.strategies.length && custom.strategies.length ? 'custom' : 'template'
    },
    set: (picked) => (pickedOrigin.value = picked),
  })
  const strategies = computed(() => lists.value[origin.value].strategies)
  const strategyId = computed({
    get: () => pickedIds[origin.value] ?? idOf(strategies.value[0]),
    // Stored under the current origin alone, so that going to another origin and back finds the
    // same strategy.
    set: (id) => (pickedIds[origin.value] = id),
  })
  const choice = computed<StrategyChoice | null>(() => {
    // A picked id that has left its list gives null; no other strategy takes its place.
    const strategy = strategies.value.find((entry) => idOf(entry) === strategyId.value)
    return strategy ? { strategy, origin: origin.value } : null
  })

  /** For the folded panel: all lists in one. */
  const quickChoices = computed(() =>
    (['template', 'custom', 'user'] as const).flatMap((from) =>
      lists.value[from].strategies.map((strategy) => ({ strategy, origin: from })),
    ),
  )
  // Unlike `choice`, a key that matches nothing falls back to the first entry, with templates
  // ahead of custom and user strategies.
  const quickChoice = computed<StrategyChoice | null>(
    () =>
      quickChoices.value.find((entry) => keyOf(entry) === pickedKey.value) ??
      quickChoices.value[0] ??
      null,
  )

  function reset(): void {
    Object.keys(pickedIds).forEach((from) => delete pickedIds[from as StrategyOrigin])
    pickedOrigin.value = null
    pickedKey.value = ''
    creation.resetType()
  }

  return {
    lists,
    origin,
    strategyId,
    choice,
    quickChoices,
    quickKey: computed({
      // Gives the key of the entry in effect, which after a fallback differs from the one that was
      // picked.
      get: () => (quickChoice.value ? keyOf(quickChoice.value) : ''),
      set: (key) => (pickedKey.value = key),
    }),
    quickChoice,
    keyOf,
    idOf,
    isLoading,
    error,
    load,
    reset,
  }
}

export type StrategySources = ReturnType<typeof useStrategySources>
