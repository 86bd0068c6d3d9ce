/*
 * Holds the account's risk limits and risk summary for the signed-in session. Loading and saving
 * limits both go through request(), which unwraps the reply, merges it into the settings and keeps
 * status and error in step; only the latest request may change that state. Failures are recorded
 * and then thrown on, so callers must handle the rejection. The summary is loaded apart from this
 * and leaves status and error alone.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { forexApi } from '@/core/services/api'
import { bindToSession } from '@/core/session'
import type { LoadStatus } from '@/core/types/loadStatus'
import { envelopeData } from '@/core/utils/envelopeData'
import { LatestRequest } from '@/core/utils/latestRequest'
import { appLogger } from '@/core/utils/logger'
import { failureDetail, isOutcomeUnknown } from '@/core/utils/requestError'
import {
  DEFAULT_RISK_SETTINGS,
  readRiskLimits,
  type AccountRiskLimits,
} from '@/core/utils/riskLimits'
import { findRiskErrors } from '../utils/validateRiskSettings'

/** The account's risk as the gateway works it out; percents but for the result and the count. */
export interface AccountRiskSummary {
  current_risk: number
  daily_pnl: number
  open_positions: number
  max_drawdown: number
  risk_utilization: number
}

/**
 * A deep copy each time, so nested values of the shared defaults can't be changed through the
 * store's settings.
 */
const freshDefaults = (): AccountRiskLimits => structuredClone({ ...DEFAULT_RISK_SETTINGS })

export const useRiskManagementStore = defineStore('riskManagement', () => {
  /** As the gateway last returned them; null until they were read once. */
  const settings = shallowRef<AccountRiskLimits | null>(null)
  const summary = shallowRef<AccountRiskSummary | null>(null)
  const status = shallowRef<LoadStatus>('idle')
  const error = shallowRef<string | null>(null)
  const requests = new LatestRequest()

  // Resolves once the reply is stored, or without storing it if a newer request has begun
  // meanwhile. Rejects on every failure, even that of an outdated request.
  async function request(
    send: () => Promise<unknown>,
    texts: { done: string; failed: string },
  ): Promise<void> {
    const isLatest = requests.begin()
    status.value = 'loading'
    error.value = null
    try {
      // Saving reads the reply as loading does, so what ends up in the store is what the gateway
      // confirmed, not what was sent.
      const limits = readRiskLimits(envelopeData(await send(), texts.failed))
      if (!isLatest()) return
      // Later spreads win: the reply over the known limits, and those over the defaults. A reply
      // with only max_risk_per_trade thus leaves the other limits as they were.
      settings.value = { ...freshDefaults(), ...settings.value, ...limits }
      status.value = 'success'
      appLogger.info(texts.done)
    } catch (cause) {
      // An outdated failure must not put its error over the state of a newer request.
      if (isLatest()) {
        error.value = failureDetail(cause) ?? texts.failed
        status.value = 'error'
        // Turns the closing full stop into a colon, as the detail follows in the log.
        appLogger.error(texts.failed.replace(/\.$/, ':'), error.value)
      }
      throw cause
    }
  }

  function loadRiskSettings(): Promise<void> {
    return request(() => forexApi.getRiskSettings(), {
      done: 'Risk settings loaded successfully.',
      failed: 'Failed to load risk settings.',
    })
  }

  /** Storing the same limits twice does no harm, so silence only means: save them again. */
  async function updateRiskSettings(limits: AccountRiskLimits): Promise<void> {
    try {
      await request(() => forexApi.updateRiskSettings(limits), {
        done: 'Risk settings updated successfully.',
        failed: 'Failed to update risk settings.',
      })
    } catch (cause) {
      // The status is checked too, because an outdated save leaves it to the newer request: while
      // that one is loading, this text must not appear.
      if (isOutcomeUnknown(cause) && status.value === 'error') {
        error.value = 'No answer came: your limits may not be in force. Please save them again.'
      }
      throw cause
    }
  }

  // Never rejects. After a failure the former summary stays and only the log tells of it.
  async function loadRiskSummary(): Promise<void> {
    try {
      const reply = envelopeData(await forexApi.dashboard.getRiskSummary(), 'No risk summary.')
      summary.value = reply as unknown as AccountRiskSummary
      appLogger.info('Risk summary loaded successfully.')
    } catch (cause) {
      appLogger.error('Failed to load risk summary:', cause)
    }
  }

  // Changes the store alone. Nothing is sent, so the gateway keeps its own limits until
  // updateRiskSettings() is called.
  function resetToDefaults(): void {
    settings.value = freshDefaults()
    error.value = null
    appLogger.info('Risk settings reset to defaults.')
  }

  function clearError(): void {
    error.value = null
    status.value = 'idle'
  }

  bindToSession('riskManagement', {
    clear() {
      // Cancelling goes first, so that a reply still under way no longer counts as the latest.
      // Such a request won't settle the status either, which is why clearError() sets it back to
      // idle.
      requests.cancel()
      settings.value = null
      summary.value = null
      clearError()
    },
  })

  return {
    settings,
    summary,
    status,
    error,
    isLoading: computed(() => status.value === 'loading'),
    hasError: computed(() => status.value === 'error'),
    errorMessage: computed(() => error.value),
    currentSettings: computed(() => settings.value ?? DEFAULT_RISK_SETTINGS),
    currentSummary: computed(() => summary.value),
    loadRiskSettings,
    updateRiskSettings,
    loadRiskSummary,
    // Checks the limits passed in, not the stored ones, so a form can test a draft before saving.
    // updateRiskSettings() doesn't call it.
    validateRiskSettings(limits: AccountRiskLimits) {
      const errors = findRiskErrors(limits).map(({ message }) => message)
      return { isValid: errors.length === 0, errors }
    },
    resetToDefaults,
    clearError,
  }
})
