/*
 * Loads two Markdown reports about an account's trades, has them written anew on request, and
 * separately fetches a trade report over a number of days. `reportedAccount` names the account on
 * display; it must be set before the reading starts, since the request takes its account from
 * there. For the demo account or none it is null, and neither loading nor regenerating sends a
 * request. Errors of regenerating are kept apart from those of reading.
 */
import { computed, shallowRef, type Ref } from 'vue'
import { reportsService } from '@/core/services/api/reports'
import { tradingService } from '@/core/services/api/trading'
import { createReading } from '@/core/utils/reading'
import { isRecord } from '@/core/utils/records'
import { failureText, RequestError } from '@/core/utils/requestError'
import { refusalOf } from '../utils/replies'

/** The gateway answers before the new reports are written. */
const REGENERATION_MS = 1500
const NOT_CONFIGURED =
  'Report service not configured. Gateway may not proxy /reports/trades-gate-and-exit.'

export interface TradeReport {
  success?: boolean
  error?: string
  summary?: {
    total_trades?: number
    win_count?: number
    loss_count?: number
    net_pl?: number
    attributed?: number
  }
  /** Markdown. */
  report_md?: string
}

/**
 * Anything but a string becomes empty, so one report can be shown when the other is absent.
 */
const text = (value: unknown) => (typeof value === 'string' ? value : '')

/** What the gateway writes about the account's trades. */
export function useTradeReports(accountId: Ref<string>) {
  const reportedAccount = shallowRef<string | null>(null)
  const reports = createReading({
    async read() {
      try {
        // Never null here: each reading is started only after `chooseAccount` has returned true or
        // the account was found unchanged.
        const reply = await reportsService.getTradesGateAndExitReport(reportedAccount.value!)
        if (!isRecord(reply) || !reply.success) throw refusalOf(reply, 'Report failed')
        return { gate: text(reply.gate_report_md), exit: text(reply.exit_analysis_md) }
      } catch (cause) {
        const isMissing = cause instanceof RequestError && cause.status === 404
        throw isMissing ? new Error(NOT_CONFIGURED) : cause
      }
    },
    fallback: 'Could not load reports',
    subject: () => reportedAccount.value,
    timeoutMs: 95_000,
  })
  const reportsRegenerating = shallowRef(false)
  const regenerationError = shallowRef<string | null>(null)

  // Sets the account even when it returns false, which clears the one reported before.
  function chooseAccount(given?: string): boolean {
    const account = given || accountId.value
    reportedAccount.value = account && account !== 'demo' ? account : null
    return reportedAccount.value !== null
  }

  async function loadReports(account?: string): Promise<boolean> {
    // Nothing to load is no failure.
    if (!chooseAccount(account)) return true
    regenerationError.value = null
    return reports.refresh()
  }

  async function refreshReports(account?: string): Promise<void> {
    // The running check comes first, so a second call doesn't switch the account on display while
    // a regeneration is under way.
    if (reportsRegenerating.value || !chooseAccount(account)) return
    const regenerated = reportedAccount.value!
    // The account can change during the request or the pause after it. Then neither a new reading
    // nor an error of the former account may appear.
    const isShown = () => reportedAccount.value === regenerated
    reportsRegenerating.value = true
    regenerationError.value = null
    try {
      await reportsService.regenerateTradesReport(regenerated)
      await new Promise((resolve) => setTimeout(resolve, REGENERATION_MS))
      if (isShown()) await reports.refreshAnew()
    } catch (cause) {
      if (isShown()) regenerationError.value = failureText(cause, 'Regenerate failed')
    } finally {
      // Cleared whatever account is shown by now, or no further regeneration could start.
      reportsRegenerating.value = false
    }
  }

  return {
    gateReportMd: computed(() => reports.data.value?.gate ?? ''),
    exitAnalysisMd: computed(() => reports.data.value?.exit ?? ''),
    reportsLoading: reports.isLoading,
    reportsReadAt: reports.readAt,
    reportsRegenerating,
    reportsError: reports.error,
    regenerationError,
    loadReports,
    refreshReports,
    // Bypasses the reading: no state here changes, and a failure goes straight to the caller.
    async generateTradeReport(account?: string, days = 7): Promise<TradeReport> {
      return (await tradingService.getTradeReport(account || accountId.value, days)) as TradeReport
    },
    // A regeneration under way isn't cancelled. With the account null its outcome is no longer
    // shown, and it clears its own flag.
    resetReports() {
      reports.reset()
      reportedAccount.value = null
      regenerationError.value = null
    },
  }
}
