import { watchIgnorable } from '@vueuse/core'
import { computed, ref, shallowRef, watch } from 'vue'
import { sessionUserId } from '@/core/session'
import { createLogger } from '@/core/utils/logger'
import { savedStorage } from '@/core/utils/storage'
import { useAccountManagementStore } from '@/features/accounts/stores/accountManagementStore'
import { defaultRiskSettings, isSavedSettings, type RiskSettings } from '../utils/riskSettings'
import type { TradingStyle } from '../utils/setupCatalogue'
import type { SignalConfigs } from '../utils/volumeTiers'

const log = createLogger('autoTradingStore')

/** What the next session starts with. Part of it is kept for each user on this device. */
export function useTradingSetup() {
  const accounts = useAccountManagementStore()
  /** The account on display, so that nobody trades on another one than he sees. */
  const selectedAccountId = shallowRef('')
  /** Empty for all strategies of the registry. */
  const selectedStrategyId = shallowRef('')
  /** None, or an empty list, for all styles. */
  const selectedTradingTypes = shallowRef<TradingStyle[] | null>(null)
  const selectedSignalConfigs = shallowRef<SignalConfigs | null>(null)
  const riskSettings = ref<RiskSettings>({ ...defaultRiskSettings })

  const currentUserId = computed(() => sessionUserId.value ?? '')
  const currentAccountId = computed(
    () => selectedAccountId.value || accounts.selectedAccount || 'default',
  )

  watch(
    () => accounts.selectedAccount,
    (account) => {
      if (account) selectedAccountId.value = account
    },
    { immediate: true, flush: 'sync' },
  )

  const getUserSettingsKey = () => `autoTradingSettings_${currentUserId.value}`

  function saveUserSettings(): void {
    if (!currentUserId.value) return
    savedStorage.write(getUserSettingsKey(), {
      riskSettings: riskSettings.value,
      selectedAccountId: selectedAccountId.value,
      selectedStrategyId: selectedStrategyId.value,
      lastUpdated: new Date().toISOString(),
    })
  }

  // Callers also write single risk settings; reading them back in is no change of theirs.
  const { ignoreUpdates } = watchIgnorable(
    [riskSettings, selectedAccountId, selectedStrategyId],
    saveUserSettings,
    { deep: true },
  )

  function loadUserSettings(): void {
    if (!currentUserId.value) return
    const saved = savedStorage.read(getUserSettingsKey(), isSavedSettings)
    if (!saved) return
    ignoreUpdates(() => {
      riskSettings.value = { ...defaultRiskSettings, ...saved.riskSettings }
      selectedStrategyId.value = saved.selectedStrategyId || selectedStrategyId.value
    })
    log.debug('Saved settings loaded')
  }

  function reset(): void {
    ignoreUpdates(() => {
      riskSettings.value = { ...defaultRiskSettings }
      selectedStrategyId.value = ''
      selectedTradingTypes.value = null
      selectedSignalConfigs.value = null
    })
  }

  // Before anything can be saved for a user, his own record is read.
  watch(
    currentUserId,
    () => {
      reset()
      loadUserSettings()
    },
    { immediate: true, flush: 'sync' },
  )

  return {
    selectedAccountId,
    selectedStrategyId,
    selectedTradingTypes,
    selectedSignalConfigs,
    riskSettings,
    currentUserId,
    currentAccountId,
    getUserSettingsKey,
    loadUserSettings,
    saveUserSettings,
    setSelectedAccount(accountId: string) {
      selectedAccountId.value = accountId
    },
    setSelectedStrategy(strategyId?: string | null) {
      selectedStrategyId.value = !strategyId || strategyId === 'default' ? '' : strategyId
    },
    setSelectedSignalConfigs(configs: SignalConfigs | null) {
      selectedSignalConfigs.value = configs && { ...configs }
    },
  }
}

export type TradingSetup = ReturnType<typeof useTradingSetup>
