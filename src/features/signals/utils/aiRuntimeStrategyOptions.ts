/*
 * Unfolds a compact table into one option per model when the module loads, and picks the options
 * that match the user's chips. Both lookups read that one list but differ when no chip is set:
 * aiOptionsInScope gives the whole list, matchingAiStrategyIds gives nothing.
 */
import { pairLetters, toPairName, type InstrumentCode } from '@/core/utils/pairs'

export interface AiRuntimeStrategyOption {
  strategy_id: string
  category: 'ai'
  family: 'reversion' | 'momentum'
  name: string
  timeframe: string
  instrument: InstrumentCode
}

/** The family, pair and timeframe that the user has narrowed the signals to. */
export interface AiChipFilters {
  family?: string | null
  symbol?: string | null
  timeframe?: string | null
}

/**
 * The order of rows, and of pairs within a row, becomes the order of the options. Pairs are split
 * at single spaces, so a text that runs over two lines needs the space before its closing quote;
 * without it two pairs would merge into one.
 */
const ENSEMBLES: [AiRuntimeStrategyOption['family'], timeframe: string, pairs: string][] = [
  [
    'reversion',
    'H1',
    'AUD_CAD AUD_JPY AUD_NZD AUD_USD EUR_AUD EUR_CAD EUR_JPY EUR_NZD ' +
      'EUR_USD GBP_USD NZD_CAD NZD_JPY NZD_USD USD_CAD USD_CHF USD_JPY',
  ],
  [
    'reversion',
    'M15',
    'EUR_NZD EUR_CAD USD_CHF EUR_JPY EUR_AUD AUD_CAD AUD_USD GBP_USD ' +
      'EUR_USD USD_JPY NZD_USD NZD_JPY AUD_JPY AUD_NZD NZD_CAD USD_CAD',
  ],
  ['reversion', 'M5', 'USD_CHF AUD_USD GBP_USD EUR_USD USD_JPY NZD_USD USD_CAD'],
  ['momentum', 'M5', 'EUR_USD GBP_USD AUD_USD NZD_USD USD_CAD USD_CHF USD_JPY'],
  ['momentum', 'M15', 'EUR_USD GBP_USD AUD_USD NZD_USD USD_CAD USD_CHF USD_JPY'],
]

/** Every model that the gateway's AI runtime runs, in the order in which users see them. */
export const AI_RUNTIME_STRATEGY_OPTIONS: readonly AiRuntimeStrategyOption[] = ENSEMBLES.flatMap(
  ([family, timeframe, pairs]) =>
    pairs.split(' ').map((instrument) => ({
      strategy_id: strategyIdOf(family, timeframe, instrument),
      category: 'ai' as const,
      family,
      name: `${toPairName(instrument)} ${family === 'reversion' ? 'Reversion' : 'Momentum'} · ${timeframe}`,
      timeframe,
      instrument,
    })),
)

/**
 * Reversion, H1 and EUR_USD give "ml_driver_h1_eur_usd_ensemble". Reversion models carry "driver"
 * in their ids, which parseAiFamily reads back as reversion.
 */
function strategyIdOf(family: string, timeframe: string, instrument: string): string {
  const prefix = family === 'reversion' ? 'ml_driver' : 'ml_momentum'
  return `${prefix}_${timeframe}_${instrument}_ensemble`.toLowerCase()
}

/**
 * Only null and undefined turn into "ALL" here; callers add || 'ALL' to cover an empty text as
 * well.
 */
const upper = (value: string | null | undefined) => (value ?? 'ALL').toUpperCase()

export function hasAiChipScope({ family, symbol, timeframe }: AiChipFilters): boolean {
  return [family, symbol, timeframe].some((value) => upper(value || 'ALL') !== 'ALL')
}

/** Every option while no chip narrows anything. */
export function aiOptionsInScope(filters: AiChipFilters): readonly AiRuntimeStrategyOption[] {
  if (!hasAiChipScope(filters)) return AI_RUNTIME_STRATEGY_OPTIONS
  // A chip may use the word from the ids, "driver", while the options say "reversion".
  const family = upper(filters.family || 'ALL').replace(/^DRIVER$/, 'REVERSION')
  // Both sides of the comparison go through pairLetters, so "eur/usd" finds EUR_USD.
  const symbol = pairLetters(filters.symbol || 'ALL')
  const timeframe = upper(filters.timeframe || 'ALL')
  return AI_RUNTIME_STRATEGY_OPTIONS.filter(
    (option) =>
      (family === 'ALL' || family === option.family.toUpperCase()) &&
      (symbol === 'ALL' || symbol === pairLetters(option.instrument)) &&
      (timeframe === 'ALL' || timeframe === option.timeframe),
  )
}

/** The ids that the chips stand for; none while no chip narrows anything. */
export function matchingAiStrategyIds(filters: AiChipFilters): string[] {
  // Without this check, no chips at all would come out as every model's id.
  if (!hasAiChipScope(filters)) return []
  return aiOptionsInScope(filters).map(({ strategy_id: id }) => id)
}
