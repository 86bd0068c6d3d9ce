/*
 * Copies the captured logs to the clipboard or sends a selection of them to the gateway, and
 * reports each outcome as a notification. Both ways ask currentLogs once when called and work on
 * that answer to the end. The copy state drives the text and title of the button; saving has only
 * a flag. Failed writes and requests are caught here and do not reach the caller.
 */
import { notify } from '@/core/composables/useNotification'
import { useTimeoutFn } from '@vueuse/core'
import { computed, shallowRef } from 'vue'
import type { LogEntry } from '@/core/utils/logger'
import { toLogLine } from '../utils/logLine'
import { selectLogs, sendLogs, splitFilter } from '../utils/sendLogs'

const COPIED_SHOWN_MS = 2000

type CopyState = 'idle' | 'copying' | 'copied' | 'failed'

const copyTexts: Record<CopyState, { text: string; title: string }> = {
  idle: { text: 'Copy All Logs', title: 'Copy all captured logs to clipboard' },
  copying: { text: 'Copying...', title: 'Copy all captured logs to clipboard' },
  copied: { text: 'Copied!', title: 'Logs copied to clipboard!' },
  failed: { text: 'Copy Failed', title: 'Could not copy logs. See console for details.' },
}

/** Takes the log out of the viewer: to the clipboard or to the gateway. */
export function useLogExport(currentLogs: () => readonly LogEntry[]) {
  const copyState = shallowRef<CopyState>('idle')
  const isSaving = shallowRef(false)
  const moduleFilterForSave = shallowRef('')
  const keywordFilterForSave = shallowRef('')
  // Not started on creation, only after a successful copy; starting it again restarts the two
  // seconds.
  const copyReset = useTimeoutFn(() => (copyState.value = 'idle'), COPIED_SHOWN_MS, {
    immediate: false,
  })

  async function copyLogs(): Promise<void> {
    const logs = currentLogs()
    if (logs.length === 0) {
      notify({ type: 'warn', title: 'No Logs', text: 'There are no logs to copy.' })
      return
    }
    copyState.value = 'copying'
    try {
      // The clipboard can refuse, for example without permission or outside a secure context,
      // where navigator.clipboard is undefined; both land in the catch.
      await navigator.clipboard.writeText(logs.map((entry) => toLogLine(entry).text).join('\n'))
      copyState.value = 'copied'
      copyReset.start()
      notify({ type: 'success', title: 'Logs Copied', text: `${logs.length} log entries copied.` })
    } catch (failure) {
      console.error('Failed to copy logs:', failure)
      // No reset is started here, so the failure stays on the button until the next attempt.
      copyState.value = 'failed'
      const text = 'Could not copy logs to clipboard. Check console.'
      notify({ type: 'error', title: 'Copy Failed', text })
    }
  }

  async function saveLogs(): Promise<void> {
    const filters = {
      modules: splitFilter(moduleFilterForSave.value),
      keywords: splitFilter(keywordFilterForSave.value),
    }
    // An entry in either field is enough: one module and no keyword gives 1 + 0 > 0.
    const isFiltered = filters.modules.length + filters.keywords.length > 0
    const logs = selectLogs(currentLogs(), filters)
    if (logs.length === 0) {
      const text = isFiltered
        ? 'No logs matched the specified filters.'
        : 'There are no logs to save.'
      notify({ type: 'warn', title: 'No Logs to Save', text })
      return
    }
    // Raised only after the empty case has returned, so the finally below lowers it on every path
    // that raised it.
    isSaving.value = true
    const chosen = isFiltered ? `${logs.length} filtered log(s)` : `all ${logs.length} logs`
    const text = `Attempting to save ${chosen} to backend...`
    notify({ type: 'info', title: 'Saving Logs', text })
    try {
      await sendLogs(logs, filters)
      const text = `Successfully sent ${logs.length} log(s) to the backend.`
      notify({ type: 'success', title: 'Logs Saved', text })
    } catch (failure) {
      console.error('Failed to save logs:', failure)
      // Anything can be thrown in JavaScript, so a value that is no Error is shown as text.
      const reason = failure instanceof Error ? failure.message : String(failure)
      const text = `Could not save logs to backend. ${reason}`
      notify({ type: 'error', title: 'Save Failed', text })
    } finally {
      isSaving.value = false
    }
  }

  return {
    copyText: computed(() => copyTexts[copyState.value].text),
    copyTitle: computed(() => copyTexts[copyState.value].title),
    isCopying: computed(() => copyState.value === 'copying' || copyState.value === 'copied'),
    isSaving,
    moduleFilterForSave,
    keywordFilterForSave,
    copyLogs,
    saveLogs,
  }
}
