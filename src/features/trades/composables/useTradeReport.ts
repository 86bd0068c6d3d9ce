/*
 * Requests a trade report for the current account, holds it for display and offers it as a
 * Markdown download. An answer counts only while the session and the account are still those of
 * the request, and a change of account clears the report on show.
 */
import { shallowRef, watch } from 'vue'
import { useNotification } from '@/core/composables/useNotification'
import { rememberSession } from '@/core/session'
import { downloadFile } from '@/core/utils/downloadFile'
import { failureText } from '@/core/utils/requestError'
import { useAutoTradingStore } from '@/features/auto-trading/stores/autoTradingStore'
import type { TradeReport } from '@/features/auto-trading/stores/tradeReports'

const DAYS = 7
const FAILURE = 'Failed to generate report'

/** A report on the last days' trades, written by the gateway, to read and to keep. */
export function useTradeReport() {
  const trading = useAutoTradingStore()
  const { showSuccess, showError } = useNotification()
  const tradeReport = shallowRef<TradeReport | null>(null)
  const isReportLoading = shallowRef(false)

  async function generateReport(): Promise<void> {
    // Allows one request at a time.
    if (isReportLoading.value) return
    // Session and account are noted before the wait. If either differs afterwards, both the report
    // and any error are dropped silently.
    const isSameSession = rememberSession()
    const account = trading.currentAccountId
    const isWanted = () => isSameSession() && trading.currentAccountId === account
    isReportLoading.value = true
    tradeReport.value = null
    try {
      const report = await trading.generateTradeReport(account, DAYS)
      if (!isWanted()) return
      // A refusal inside a successful response is thrown, so that it reaches the user the same way
      // as a failed request.
      if (!report.success) throw new Error(report.error || FAILURE)
      tradeReport.value = report
      showSuccess('Trade report generated')
    } catch (cause) {
      if (isWanted()) showError(failureText(cause, FAILURE))
    } finally {
      // Runs for unwanted answers too; otherwise the check at the top would block every later
      // report.
      isReportLoading.value = false
    }
  }

  function downloadReport(): void {
    const text = tradeReport.value?.report_md
    if (!text) return
    // The first ten characters of the ISO form are the date in UTC, which can differ from the
    // local day.
    const date = new Date().toISOString().slice(0, 10)
    downloadFile(`trade_report_${date}.md`, text, 'text/markdown')
  }

  const clearReport = () => (tradeReport.value = null)
  watch(() => trading.currentAccountId, clearReport)

  return { tradeReport, isReportLoading, generateReport, downloadReport, clearReport }
}
