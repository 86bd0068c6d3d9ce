/*
 * Fills the gaps of a strategy draft and renames its members to those the gateway expects. One
 * pair and one timeframe are settled first, then used both at the top level and as fallbacks
 * inside the parameters.
 */
import type { StrategyDraft } from '@/core/types/strategies'
import { DEFAULT_INSTRUMENT } from '@/core/utils/pairs'
import { isRecord } from '@/core/utils/records'

/**
 * What the gateway saves of a new strategy. Pair and timeframe stand twice, because its strategy
 * registry reads them from the parameters.
 */
export function toStrategyBody(draft: StrategyDraft) {
  // An empty string falls through like a missing value. Without a single pair, ['GBP_USD',
  // 'USD_JPY'] gives GBP_USD, and an empty list gives the default.
  const instrument = draft.instrument || draft.instruments?.[0] || DEFAULT_INSTRUMENT
  const timeframe = draft.timeframe || draft.timeframes?.[0] || 'H1'
  const parameters = isRecord(draft.parameters) ? draft.parameters : {}
  const isAiGenerated = draft.strategySource === 'ai_generated'
  // The parameters are spread first, so the members after them decide. A pair inside the
  // parameters beats the draft's: A_B outside and C_D inside both stay. For lists the draft's own
  // wins, even an empty one, and `is_active` keeps an explicit false.
  return {
    name: draft.name || '',
    description: draft.description || '',
    strategy_type: draft.strategy_type || draft.type || (isAiGenerated ? 'ai_generated' : 'manual'),
    parameters: {
      ...parameters,
      instrument: parameters.instrument || instrument,
      timeframe: parameters.timeframe || timeframe,
      instruments: draft.instruments ?? parameters.instruments ?? [instrument],
      timeframes: draft.timeframes ?? parameters.timeframes ?? [timeframe],
    },
    is_active: draft.is_active ?? draft.isActive ?? true,
    instrument,
    timeframe,
    instruments: draft.instruments ?? [instrument],
    timeframes: draft.timeframes ?? [timeframe],
    rules: draft.rules || undefined,
    risk_management: draft.risk_management || undefined,
    strategy_source: draft.strategySource || undefined,
    ai_metadata: draft.aiMetadata || undefined,
  }
}
