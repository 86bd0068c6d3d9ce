import { computed, reactive, shallowRef, watch } from 'vue'
import type { InstrumentCode } from '@/core/utils/pairs'
import { useAutoTradingStore } from '../stores/autoTradingStore'
import { fromRiskForm, isRiskConfigured, toRiskForm, type RiskForm } from '../utils/riskForm'
import {
  availableSymbols,
  availableTradingStyles,
  type TradingStyle,
} from '../utils/setupCatalogue'

const allStyles = availableTradingStyles.map(({ value }) => value)
const allSymbols = availableSymbols.map(({ value }) => value)

/** What the next session starts with, as the user puts it together on the page. */
export function useSessionSetup() {
  const trading = useAutoTradingStore()
  /** Empty for all styles; that is not the same as naming every one of them. */
  const selectedTradingTypes = shallowRef<TradingStyle[]>([...(trading.selectedTradingTypes ?? [])])
  /** Empty for all pairs. */
  const selectedSymbols = shallowRef<InstrumentCode[]>([])
  const pendingSessionName = shallowRef('')
  const riskSettings = reactive<RiskForm>(toRiskForm(trading.riskSettings))
  let isRiskTouched = false

  // The gateway's limits come after the page; what the user has typed by then stays.
  watch(
    () => trading.riskSettings,
    (settings) => {
      if (!isRiskTouched) Object.assign(riskSettings, toRiskForm(settings))
    },
  )

  /** The chosen ones, for controls that show them one by one. */
  const styles = computed({
    get: () => (selectedTradingTypes.value.length > 0 ? selectedTradingTypes.value : allStyles),
    set: (chosen) => (selectedTradingTypes.value = chosen),
  })
  const symbols = computed({
    get: () => (selectedSymbols.value.length > 0 ? selectedSymbols.value : allSymbols),
    set(chosen) {
      // Out of all pairs, a press picks the one that is meant.
      const isFirst = selectedSymbols.value.length === 0
      selectedSymbols.value = isFirst
        ? allSymbols.filter((symbol) => !chosen.includes(symbol))
        : chosen
    },
  })

  const isScalping = computed(() => styles.value.includes('scalping'))

  function start(): Promise<unknown> {
    trading.selectedTradingTypes =
      selectedTradingTypes.value.length > 0 ? [...selectedTradingTypes.value] : null
    // Defaults that nobody has chosen must not stand in for the account's limits: the start reads them.
    const isRiskMeant = isRiskTouched || trading.areLimitsKnown
    return trading.startAutoTrading(selectedSymbols.value, {
      risk_settings: isRiskMeant ? fromRiskForm(riskSettings) : undefined,
      session_name: pendingSessionName.value.trim() || undefined,
    })
  }

  async function saveRiskSettings(): Promise<void> {
    await trading.updateRiskSettings(fromRiskForm(riskSettings))
    isRiskTouched = false
  }

  return {
    selectedTradingTypes,
    selectedSymbols,
    styles,
    symbols,
    pendingSessionName,
    riskSettings,
    touchRiskSettings: () => (isRiskTouched = true),
    isScalping,
    canStartTrading: computed(() => isRiskConfigured(riskSettings)),
    start,
    saveRiskSettings,
  }
}

export type SessionSetup = ReturnType<typeof useSessionSetup>
