import { computed, shallowRef, watch, type Ref } from 'vue'
import { analysisService } from '@/core/services/api/analysis'
import { dashboardService } from '@/core/services/api/dashboard'
import { createReading } from '@/core/utils/reading'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import { readAudit, readBias } from '../utils/opportunityReplies'

const AI_TIMEOUT_MS = 120_000

/**
 * What speaks for and against a trade on the chart, asked for while `isOpen`. An answer about
 * another pair, timeframe or direction than the one on show never shows.
 */
export function useOpportunityEvaluator(isOpen: Ref<boolean>) {
  const market = useMarketStore()
  const opportunitySide = shallowRef<'BUY' | 'SELL'>('BUY')
  const chart = computed(() => `${market.selectedPair} ${market.selectedTimeframe}`)

  const briefing = createReading({
    subject: () => chart.value,
    read: async () =>
      readBias(
        await analysisService.getUnifiedAnalysis(market.selectedPair, {
          timeframe: market.selectedTimeframe,
          include_ai_summary: true,
          include_mtf: true,
        }),
      ),
    fallback: 'Failed to fetch insights',
    timeoutMs: AI_TIMEOUT_MS,
  })

  const opportunity = createReading({
    subject: () => `${chart.value} ${opportunitySide.value}`,
    read: async () =>
      readAudit(
        await dashboardService.analyzeMomTrade({
          instrument: market.selectedPair,
          timeframe: market.selectedTimeframe,
          side: opportunitySide.value,
          // An old price would be judged as if it could still be had.
          entry_price: market.isQuoteStale ? null : (market.data?.currentPrice ?? null),
        }),
      ),
    fallback: 'Opportunity analysis failed',
    timeoutMs: AI_TIMEOUT_MS,
  })

  const loadBriefing = () => void briefing.refreshAnew()
  const evaluateOpportunity = () => void opportunity.refreshAnew()

  watch([isOpen, chart], ([open]) => {
    if (!open) return
    loadBriefing()
    evaluateOpportunity()
  })
  watch(opportunitySide, () => {
    if (isOpen.value) evaluateOpportunity()
  })

  return { briefing, opportunity, opportunitySide, loadBriefing, evaluateOpportunity }
}
