/*
 * Gathers the request for an automated trading session and sends it once a fresh list shows that
 * no unexpected session runs. The request is built first, from the setup, the signal settings and
 * the risk settings; then the list is reread, and user and account are checked again. All of this
 * happens inside `sessions.once`, so a second start joins the one under way. The new session is
 * recognised by an id that wasn't listed before, and becomes the current one.
 */
import { dashboardService } from '@/core/services/api/dashboard'
import { tradingService, type SessionStartRequest } from '@/core/services/api/trading'
import { rememberSession } from '@/core/session'
import { ActionError } from '@/core/utils/actionError'
import { createLogger } from '@/core/utils/logger'
import type { InstrumentCode } from '@/core/utils/pairs'
import { isRecord } from '@/core/utils/records'
import type { Fields } from '../utils/fields'
import { dataOf } from '../utils/replies'
import { readRiskSettings, riskSettingsFor, type RiskSettings } from '../utils/riskSettings'
import { SCALP_V2_PRESET } from '../utils/scalpPreset'
import { closestTier, configsOf, type SignalConfigs } from '../utils/volumeTiers'
import type { TradingSetup } from './tradingSetup'
import type { TradingSessions } from './tradingSessions'

export interface StartOptions {
  risk_settings?: Partial<RiskSettings>
  session_name?: string
}

const log = createLogger('autoTradingStore')

/** Starts a session with the user's setup, and never a second one by accident. */
export function useSessionStart(setup: TradingSetup, sessions: TradingSessions) {
  /** `symbols`: none for all pairs. */
  function startAutoTrading(
    symbols?: readonly InstrumentCode[] | null,
    options: StartOptions = {},
  ): Promise<unknown> {
    // Must be taken before the list is reread. Whoever already sees a session may start another;
    // if none was on display and the reread finds one, the start is refused.
    const hasSeenSessions = sessions.isEnabled.value
    return sessions.once('start', async () => {
      const isSameSession = rememberSession()
      const accountId = setup.currentAccountId.value
      // Building can wait for several replies, so it comes before the reread; the list is then as
      // recent as possible when it is judged.
      const request = await buildRequest(accountId, symbols, options)
      const isListRead = await sessions.rereadSessions()
      // This promise never settles, so a user who has left hears neither of a success nor of a
      // failure.
      if (!isSameSession()) return new Promise(() => {})
      makeSureNothingRuns(isListRead, hasSeenSessions)
      // The request still carries the account from the beginning. If A was selected then and B is
      // now, a session on A would surprise the user.
      if (setup.currentAccountId.value !== accountId) {
        throw new ActionError(
          'Another account was selected meanwhile. None was started.',
          'refused',
        )
      }
      // Ids are compared, not counts: if `a` ends while `c` begins, the list goes from a, b to b,
      // c. It still has two entries, but `c` is new.
      const before = new Set(sessions.activeSessions.value.map(({ id }) => id))
      const reply = await sessions.apply({
        send: () => tradingService.startSession(request),
        isDone: (list) => list.some(({ id }) => !before.has(id)),
        failed: 'Failed to start auto trading',
        consequence: 'No session has started.',
        startsTrading: true,
      })
      const started = sessions.activeSessions.value.find(({ id }) => !before.has(id))
      // `apply` also succeeds on a confirmed reply when the list can't be read. Then no new id is
      // found and the current session stays as it was.
      if (started) sessions.currentSessionId.value = started.id
      return reply
    })
  }

  /** Another tab or device may have started one that this user hasn't seen yet. */
  function makeSureNothingRuns(isListRead: boolean, hasSeenSessions: boolean): void {
    if (!isListRead) {
      const text = 'Your running sessions could not be read, so none was started. Please try again.'
      throw new ActionError(text, 'refused')
    }
    if (!hasSeenSessions && sessions.isEnabled.value) {
      throw new ActionError('A session is already running on your account.', 'refused')
    }
  }

  async function buildRequest(
    accountId: string,
    symbols: readonly InstrumentCode[] | null | undefined,
    options: StartOptions,
  ): Promise<SessionStartRequest> {
    const styles = setup.selectedTradingTypes.value
    // No choice and an empty choice are both sent as null.
    const tradeTypes = styles && styles.length > 0 ? [...styles] : null
    const signalConfigs = setup.selectedSignalConfigs.value ?? (await savedSignalConfigs())
    const riskSettings = await chooseRiskSettings(options.risk_settings)
    // Spreading undefined, null or false adds no field. `symbols` is therefore left out if the
    // caller left it out, whereas null and an empty list are both sent as null. The preset goes
    // along only if scalping was chosen explicitly, not when `tradeTypes` is null.
    return {
      account_id: accountId,
      strategy_id: setup.selectedStrategyId.value || 'default',
      trade_types: tradeTypes,
      ...(symbols !== undefined && { symbols: symbols?.length ? [...symbols] : null }),
      risk_settings: riskSettingsFor(riskSettings, tradeTypes),
      ...(options.session_name && { session_name: options.session_name }),
      user_id: setup.currentUserId.value,
      ...(signalConfigs && { signal_configs: signalConfigs }),
      ...(tradeTypes?.includes('scalping') && {
        preset_id: 'scalp_v2',
        preset_config: SCALP_V2_PRESET,
      }),
    }
  }

  /** The caller's settings become the user's own; without any, the gateway's limits come first. */
  async function chooseRiskSettings(given?: Partial<RiskSettings>): Promise<RiskSettings> {
    // Even an empty object counts as given and skips the gateway. Fields the caller leaves out
    // keep their value from the setup, and the merged result stays there after this start.
    if (given) {
      setup.riskSettings.value = { ...setup.riskSettings.value, ...given }
      return setup.riskSettings.value
    }
    try {
      const reply = dataOf(await dashboardService.getRiskSettings())
      // The settings may be nested under `settings` or be the reply's data itself.
      const record = isRecord(reply) && isRecord(reply.settings) ? reply.settings : reply
      // The gateway's values win over the setup's, but for this request only: the setup isn't
      // changed.
      return { ...setup.riskSettings.value, ...readRiskSettings(record as Fields) }
    } catch (cause) {
      log.warning('Risk settings could not be read, starting with the saved ones:', cause)
      return setup.riskSettings.value
    }
  }

  /** Without a saved choice the middle one is on show, so it is also the one that counts. */
  async function savedSignalConfigs(): Promise<SignalConfigs | null> {
    try {
      const reply = await tradingService.getConfig()
      const configs = isRecord(reply) ? reply.signal_configs : null
      // A reply without usable configs leads to the default tier, whereas a failed request returns
      // null, and the session is then requested without `signal_configs`.
      return isRecord(configs) ? configs : configsOf(closestTier(null))
    } catch (cause) {
      log.warning('Saved signal settings could not be read:', cause)
      return null
    }
  }

  return { startAutoTrading }
}
