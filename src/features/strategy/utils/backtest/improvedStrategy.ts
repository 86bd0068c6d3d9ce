import type { StrategyParameters, StrategyRecord } from '@/core/types/strategies'
import { isRecord } from '@/core/utils/records'
import { strategyTypeOf } from '@/features/strategy/utils/strategyRecord'
import type { BacktestResultCard } from './backtestResult'
import { reviewMeta } from './reviewContext'
import type { StrategyPatch } from './reviewSuggestion'

type Fields = Record<string, unknown>

/** Copies of stop settings beside the risk record, which would outvote a suggested one. */
const STOP_COPIES = [
  'trailing_stop',
  'stop_loss_atr_multiple',
  'take_profit_atr_multiple',
  'atr_period',
]
const STOP_SETTINGS = /^(?:use_atr_stops|stop_|take_profit_|atr_period|trailing_)/

/** The tested strategy with what the assistant suggests, as a new one for the wizard. */
export function buildPrefillStrategy(
  patch: StrategyPatch,
  card: BacktestResultCard,
): StrategyRecord {
  const base = card.retestStrategy ?? { name: card.strategyName }
  const parameters = mergeParameters(base.parameters ?? {}, patch.parameters)
  return {
    ...base,
    id: undefined,
    strategy_id: undefined,
    name: patch.name ?? `${base.name || 'Strategy'} Improved`,
    description: patch.description ?? base.description ?? '',
    type: patch.type ?? (strategyTypeOf(base) || 'TECHNICAL'),
    parameters: { ...parameters, ai_review_meta: reviewMeta(card) },
  }
}

function mergeParameters(base: StrategyParameters, patch: StrategyParameters): StrategyParameters {
  const merged: StrategyParameters = { ...base, ...patch }
  if (patch.risk_management) {
    merged.risk_management = mergeRisk(base, patch.risk_management)
    for (const name of STOP_COPIES) if (!(name in patch)) delete merged[name]
  }
  if (patch.indicators) {
    merged.indicators = patch.indicators.map(({ name, parameters, ...flat }) => ({
      name,
      parameters: isRecord(parameters) ? parameters : flat,
    }))
  }
  const { conditions } = patch
  if (conditions) {
    const rulesOf = (kind: 'entry' | 'exit') =>
      conditions.filter(({ type }) => type === kind).map(({ action, logic }) => ({ action, logic }))
    return { ...merged, entry_conditions: rulesOf('entry'), exit_conditions: rulesOf('exit') }
  }
  // Rules in the older form would hide the suggested ones.
  if (patch.entry_conditions || patch.exit_conditions) delete merged.conditions
  return merged
}

/** Another way to stop replaces the old one whole; anything less is laid over it. */
function mergeRisk({ risk_management, trailing_stop }: StrategyParameters, patch: Fields): Fields {
  const base: Fields = { ...(trailing_stop !== undefined && { trailing_stop }), ...risk_management }
  const isOtherStop = patch.stop_method !== undefined && patch.stop_method !== base.stop_method
  const kept = Object.entries(base).filter(([name]) => !isOtherStop || !STOP_SETTINGS.test(name))
  return { ...Object.fromEntries(kept), ...patch }
}
