import { defineStore } from 'pinia'
import { computed, shallowRef, toRef } from 'vue'
import { dashboardService } from '@/core/services/api/dashboard'
import { tradingService } from '@/core/services/api/trading'
import { bindToSession } from '@/core/session'
import { ActionError } from '@/core/utils/actionError'
import { createLogger } from '@/core/utils/logger'
import { isRecord } from '@/core/utils/records'
import { isOutcomeUnknown } from '@/core/utils/requestError'
import { readRiskLimits } from '@/core/utils/riskLimits'
import { onAccountReplaced } from '@/features/accounts/composables/onAccountReplaced'
import { useAccountManagementStore } from '@/features/accounts/stores/accountManagementStore'
import type { Fields } from '../utils/fields'
import { dataOf, isConfirmed, reasonOf, refusalOf } from '../utils/replies'
import { readRiskSettings, type RiskSettings } from '../utils/riskSettings'
import { useBrokerPairings } from './brokerPairings'
import { useSessionStart } from './sessionStart'
import { useTradeHistory } from './tradeHistory'
import { useTradeReports } from './tradeReports'
import { useTradingSessions } from './tradingSessions'
import { useTradingSetup } from './tradingSetup'

const log = createLogger('autoTradingStore')
const LIMITS_UNKNOWN = 'No answer came: your limits may not be in force. Please save them again.'

/**
 * The user's automated trading. Whoever starts, pauses, resumes or stops it calls this store and
 * shows what it says.
 */
export const useAutoTradingStore = defineStore('autoTrading', () => {
  const accounts = useAccountManagementStore()
  const setup = useTradingSetup()
  const sessions = useTradingSessions()
  const { startAutoTrading } = useSessionStart(setup, sessions)
  /** A start needs more than a resume: nothing may run unseen, and the money has to be real. */
  const canStart = computed(
    () => sessions.canResume.value && sessions.areSessionsKnown.value && !accounts.isDemoAccount,
  )
  const pairings = useBrokerPairings(() => history.rereadTrades())
  const history = useTradeHistory({
    brokerTrades: computed(() => [
      ...pairings.pairings.value.positions,
      ...pairings.pairings.value.closed_trades,
    ]),
    currentSessionId: sessions.currentSessionId,
    sessionCount: toRef(() => sessions.activeSessions.value.length),
  })
  const reports = useTradeReports(setup.currentAccountId)

  onAccountReplaced(() => {
    history.resetHistory()
    void history.loadRecentTrades()
    void history.loadTradingStats()
  })

  /** The risk settings hold the account's own limits, not only what was saved on this device. */
  const areLimitsKnown = shallowRef(false)

  async function readLimits(): Promise<Fields> {
    const reply = await dashboardService.getRiskSettings()
    const record = dataOf(reply)
    if (!isConfirmed(reply) || !isRecord(record)) throw refusalOf(reply, 'No risk settings')
    return record
  }

  /** The gateway's limits over the held settings; what it doesn't send stays. */
  async function loadRiskSettings(): Promise<boolean> {
    try {
      const limits = readRiskSettings(await readLimits())
      setup.riskSettings.value = { ...setup.riskSettings.value, ...limits }
      areLimitsKnown.value = true
      return true
    } catch (cause) {
      log.warning('Risk settings could not be read:', cause)
      return false
    }
  }

  /** Some of them are the account's own limits, which are read back at the next opening. */
  async function saveLimits(settings: RiskSettings): Promise<void> {
    const { maxRiskPerTrade, maxDailyLoss, maxOpenPositions: maxOpenTrades } = settings
    const changed = readRiskLimits({ maxRiskPerTrade, maxDailyLoss, maxOpenTrades })
    const limits = { ...readRiskLimits(await readLimits()), ...changed }
    const reply = await dashboardService.updateRiskSettings(limits)
    if (!isConfirmed(reply)) throw refusalOf(reply, 'The limits were not changed')
  }

  /** Kept for the next start in any case; fails when running sessions go on with the old ones. */
  async function updateRiskSettings(settings: Partial<RiskSettings>): Promise<unknown> {
    setup.riskSettings.value = { ...setup.riskSettings.value, ...settings }
    const failed = 'Failed to save risk settings'
    return sessions.once(`risk ${JSON.stringify(settings)}`, async () => {
      try {
        await saveLimits(setup.riskSettings.value)
        const reply = await tradingService.updateConfig({
          risk_settings: setup.riskSettings.value,
          user_id: setup.currentUserId.value,
        })
        if (!isConfirmed(reply)) throw refusalOf(reply, failed)
        return dataOf(reply)
      } catch (cause) {
        throw isOutcomeUnknown(cause)
          ? new ActionError(LIMITS_UNKNOWN, 'unknown')
          : new ActionError(reasonOf(cause, failed), 'refused')
      }
    })
  }

  /** Reads everything that the screens show; true when all of it could be read. */
  async function initialize(): Promise<boolean> {
    const outcomes = await Promise.all([
      sessions.refreshSessions(),
      history.loadTradingStats(),
      history.loadRecentTrades(),
      loadRiskSettings(),
    ])
    return outcomes.every(Boolean)
  }

  bindToSession('autoTrading', {
    stop() {
      sessions.forgetChange()
      pairings.stopPairings()
    },
    clear() {
      areLimitsKnown.value = false
      sessions.resetSessions()
      pairings.resetPairings()
      history.resetHistory()
      reports.resetReports()
    },
  })

  return {
    ...setup,
    ...sessions,
    ...pairings,
    ...history,
    ...reports,
    canStart,
    startAutoTrading,
    initialize,
    areLimitsKnown,
    loadRiskSettings,
    async getRiskSettings() {
      await loadRiskSettings()
      return setup.riskSettings.value
    },
    updateRiskSettings,
  }
})
