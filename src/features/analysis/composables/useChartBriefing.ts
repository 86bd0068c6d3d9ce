import { useIntervalFn } from '@vueuse/core'
import { onScopeDispose, toRef, watch } from 'vue'
import { useNotification } from '@/core/composables/useNotification'
import { useReading } from '@/core/composables/useReading'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import type { ChartAnalysis } from '../stores/chartAnalysis'
import { useTAAnalysisStore } from '../stores/taAnalysisStore'

export const BRIEFING_CANDLES = 300
const LIVE_CONTEXT_EVERY_MS = 300_000

/** Keeps the selected chart's briefing, its live prices and its candles up to date while a page shows them. */
export function useChartBriefing() {
  const store = useTAAnalysisStore()
  const market = useMarketStore()
  const { showError } = useNotification()
  /** Once per visit: the AI may be unable to write one. */
  const asked = new Set<ChartAnalysis>()
  let isOpen = true
  onScopeDispose(() => (isOpen = false))
  const isShown = (analysis: ChartAnalysis) => isOpen && analysis === store.selected

  /** What is stored comes first; the AI writes behind it when that is incomplete or old. */
  async function load({ pastCache = false } = {}): Promise<boolean> {
    const analysis = store.selected
    const isRead = (!pastCache && analysis.isFresh()) || (await analysis.briefing.refresh())
    if (isRead && isShown(analysis) && analysis.needsWriting() && !asked.has(analysis)) {
      asked.add(analysis)
      void writeAnew(analysis)
    }
    return isRead
  }

  /** The chart shows the same candles that the AI has read. */
  async function writeAnew(analysis: ChartAnalysis): Promise<boolean> {
    const isWritten = await analysis.write()
    if (isWritten && isShown(analysis)) await loadCandles(analysis, true)
    return isWritten
  }

  const loadCandles = ({ instrument, timeframe }: ChartAnalysis, pastCache: boolean) =>
    market.fetchCandles(instrument, timeframe, BRIEFING_CANDLES, { pastCache })

  async function refreshBriefing(): Promise<void> {
    const analysis = store.selected
    const isWritten = await writeAnew(analysis)
    const reason = analysis.briefing.error.value
    if (!isWritten && reason && isShown(analysis)) {
      showError(`The briefing was not refreshed: ${reason}`)
    }
  }

  useReading({
    isLoading: toRef(() => store.loading),
    error: toRef(() => store.error),
    refresh: load,
  })
  useReading({
    isLoading: toRef(() => store.selected.live.isLoading.value),
    error: toRef(() => store.selected.live.error.value),
    refresh: () => store.selected.refreshLive(),
  })
  useIntervalFn(() => {
    void store.selected.refreshLive()
    void loadCandles(store.selected, false)
  }, LIVE_CONTEXT_EVERY_MS)
  watch(
    () => store.selected,
    (analysis) => {
      void load({ pastCache: true })
      void analysis.refreshLive()
    },
  )

  return { load, refreshBriefing }
}
