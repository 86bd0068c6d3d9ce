import { useEventListener } from '@vueuse/core'
import { shallowReactive, shallowRef, toRaw, watch } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { useConfirm } from '@/core/composables/useConfirm'
import { useNotification } from '@/core/composables/useNotification'
import { sessionUserId } from '@/core/session'
import type { StrategyRecord, StrategySaveBody } from '@/core/types/strategies'
import type { ActionError } from '@/core/utils/actionError'
import { useStrategyStore } from '@/features/strategy/stores/strategyStore'
import { isStrategyActive, marketOf, strategyIdOf } from '@/features/strategy/utils/strategyRecord'
import { useStrategies } from './useStrategies'

interface OpenWizard {
  mode: 'create' | 'edit'
  /** Under edit, or what a new strategy starts from. */
  strategy: StrategyRecord | null
}

/** Saving again makes what was said before out of date. */
const ONE_NOTICE = { actionKey: 'strategy saved' }

/** The form works on a record of its own. */
const copyOf = (strategy: StrategyRecord) => structuredClone(toRaw(strategy))

/**
 * The host's side of the strategy wizard: opens it and saves what it hands over. A host that has an
 * answer of its own to a new strategy gives it with `onCreated`, in place of the notice.
 */
export function useStrategyWizard(onCreated?: (strategy: StrategyRecord) => void) {
  const store = useStrategyStore()
  const { loadUserStrategies } = useStrategies()
  const { showSuccess, showError, showWarning, removeByActionKey } = useNotification()
  const { confirm } = useConfirm()
  const wizard = shallowRef<OpenWizard | null>(null)

  const wouldLoseEntries = () => wizard.value !== null && sessionUserId.value !== null

  /** The browser's back button is easily pressed in a dialog that fills the screen. */
  onBeforeRouteLeave(() => {
    if (!wouldLoseEntries()) return true
    return confirm({
      text: 'Leave the strategy editor? What you entered since your last draft is lost.',
      action: 'Leave',
      decline: 'Stay',
    })
  })

  /** The same for a reload, where the browser asks in its own words. */
  useEventListener(window, 'beforeunload', (event) => {
    if (wouldLoseEntries()) event.preventDefault()
  })

  /** Another tab or an accepted result may change the strategy while the wizard is open. */
  watch(
    () => {
      const id = wizard.value?.mode === 'edit' && strategyIdOf(wizard.value.strategy ?? {})
      return id ? store.strategyById(id) : undefined
    },
    (strategy) => {
      if (wizard.value && strategy) wizard.value.strategy = copyOf(strategy)
    },
  )

  function open(mode: OpenWizard['mode'], strategy: StrategyRecord | null): void {
    wizard.value = shallowReactive({ mode, strategy: strategy && copyOf(strategy) })
    // Names are made unique against the list, by the time the form is filled.
    void loadUserStrategies()
  }

  function openCustomStrategyModal(prefill?: StrategyRecord): void {
    open('create', prefill?.parameters || prefill?.name ? prefill : null)
  }

  function closeCustomStrategyModal(): void {
    wizard.value = null
  }

  async function handleCustomStrategySave(body: StrategySaveBody): Promise<void> {
    const saved = wizard.value
    if (!saved || store.isSaving) return
    const [success, failure] =
      saved.mode === 'create'
        ? ['Strategy created', 'Create failed']
        : ['Strategy updated', 'Save failed']
    try {
      const strategy = await save(saved, body)
      if (wizard.value === saved) closeCustomStrategyModal()
      if (saved.mode === 'create' && onCreated) {
        removeByActionKey(ONE_NOTICE.actionKey)
        return onCreated(strategy)
      }
      const state = isStrategyActive(strategy) ? 'active' : 'inactive'
      showSuccess(`${strategy.name} is saved and ${state}.`, success, undefined, ONE_NOTICE)
    } catch (cause) {
      const { message, outcome } = cause as ActionError
      if (outcome === 'unknown') showWarning(message, 'Outcome Unknown', 0, ONE_NOTICE)
      else showError(message || 'Could not save strategy', failure, undefined, ONE_NOTICE)
    }
  }

  function save({ mode, strategy }: OpenWizard, body: StrategySaveBody): Promise<StrategyRecord> {
    const id = strategy && strategyIdOf(strategy)
    if (mode === 'edit' && id) return store.updateStrategy(id, body)
    // The form knows no market; a strategy that was suggested for one has to stay there.
    return store.createStrategy({ ...body, ...(strategy && marketOf(strategy)) })
  }

  return {
    wizard,
    openCustomStrategyModal,
    openStrategyEditor: (strategy: StrategyRecord) => open('edit', strategy),
    closeCustomStrategyModal,
    handleCustomStrategySave,
  }
}
