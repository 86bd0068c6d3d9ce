/*
 * Translates the user's choices in the optimize and create forms into the request the optimizer
 * receives. Optimizing an existing strategy uses fixed targets and leaves the strategy untouched.
 * Creating one scales the targets by risk level, accepts the result at once and adds a category,
 * indicators and instructions only where the user gave them. Both share the minimum number of
 * trades, and the iteration limit set here also becomes the budget of the new job.
 */
import type { InstrumentCode } from '@/core/utils/pairs'

/** What the optimizer is asked to do. */
export interface OptimizerDirective {
  run_trigger: 'ui'
  directive_profile: 'optimize_existing' | 'create_strategy'
  optimizer_control_mode: 'deterministic'
  strategy_id?: string
  instrument: InstrumentCode
  timeframe: string
  update_strategy: boolean
  /**
   * Left out when an existing strategy is optimized, which then counts as not creation-only.
   */
  creation_only?: boolean
  /** Fractions, but for the factor and the ratio. */
  objectives: {
    target_win_rate: number
    max_drawdown: number
    min_profit_factor: number
    min_sharpe_ratio: number
  }
  constraints: { max_iterations: number; min_trades: number }
  indicator_policy: string
  /**
   * Lets a directive carry further fields such as `date_ranges`. The price is that the compiler
   * accepts a misspelled optional field too.
   */
  [field: string]: unknown
}

export interface OptimizationChoice {
  strategyId: string
  instrument: InstrumentCode
  timeframe: string
  /** YYYY-MM-DD. */
  startDate: string
  endDate: string
  maxIterations: number
  indicatorPolicy: string
}

export interface CreationChoice {
  symbol: InstrumentCode
  timeframe: string
  /** A template's key; "auto" leaves the choice to the optimizer. */
  strategyType: string
  riskLevel: string
  userPrompt?: string
  /** Labels as the user reads them. */
  preferredIndicators?: readonly string[]
  autoOptimize?: boolean
}

/**
 * Also used for a new job whose directive asks for no positive number of iterations.
 */
export const DEFAULT_MAX_ITERATIONS = 11
const MIN_TRADES = 4

/** Where the optimizer's code isn't the label itself. */
const INDICATOR_CODES: Record<string, string> = {
  'parabolic sar': 'psar',
  parabolic: 'psar',
  stochastics: 'stoch',
  stochastic: 'stoch',
  'bollinger bands': 'bbands',
  bollinger: 'bbands',
  'williams r': 'willr',
  williams: 'willr',
  'keltner channel': 'kc',
  keltner: 'kc',
  volume: 'obv',
}

/** The strategy stays as it is until the user accepts the result. */
export function optimizeDirective(choice: OptimizationChoice): OptimizerDirective {
  // `||` replaces a zero iteration limit or an empty policy with the default, so 0 iterations are
  // sent as 11.
  return {
    run_trigger: 'ui',
    directive_profile: 'optimize_existing',
    optimizer_control_mode: 'deterministic',
    strategy_id: choice.strategyId,
    instrument: choice.instrument,
    timeframe: choice.timeframe,
    update_strategy: false,
    objectives: {
      target_win_rate: 0.55,
      max_drawdown: 0.15,
      min_profit_factor: 2,
      min_sharpe_ratio: 1,
    },
    constraints: {
      max_iterations: choice.maxIterations || DEFAULT_MAX_ITERATIONS,
      min_trades: MIN_TRADES,
    },
    indicator_policy: choice.indicatorPolicy || 'allow_iss_additions',
    date_ranges: [{ start: choice.startDate, end: choice.endDate }],
  }
}

/** A strategy from nothing; it is saved as soon as it is found. */
export function createDirective(choice: CreationChoice): OptimizerDirective {
  const { strategyType, riskLevel, userPrompt } = choice
  // Only an explicit false turns optimizing off; a missing value leaves it on.
  const isCreationOnly = choice.autoOptimize === false
  // Labels that normalize to nothing are dropped, so a list of blanks counts as no choice.
  const indicators = (choice.preferredIndicators ?? [])
    .map(normalizePreferredIndicator)
    .filter(Boolean)
  // Spreading false or an empty text adds no field, so "auto" sends no category and a missing
  // prompt no instructions.
  return {
    run_trigger: 'ui',
    directive_profile: 'create_strategy',
    optimizer_control_mode: 'deterministic',
    optimization_mode: 'balanced',
    creation_mode: true,
    creation_only: isCreationOnly,
    creation_max_attempts: 3,
    instrument: choice.symbol,
    timeframe: choice.timeframe,
    auto_accept: true,
    update_strategy: true,
    objectives: {
      target_win_rate: byRisk(riskLevel, 0.6, 0.55, 0.5),
      max_drawdown: byRisk(riskLevel, 0.1, 0.15, 0.25),
      min_profit_factor: byRisk(riskLevel, 1.5, 1.2, 1.2),
      min_sharpe_ratio: 1,
    },
    constraints: { max_iterations: isCreationOnly ? 0 : 15, min_trades: MIN_TRADES },
    creation_objectives: {
      min_trades: MIN_TRADES,
      target_win_rate: 0.5,
      max_drawdown: 0.25,
      min_profit_factor: 1,
    },
    ...(strategyType !== 'auto' && { strategy_category: categoryOf(strategyType) }),
    ...indicatorPolicy(indicators, strategyType),
    ...(userPrompt && { user_instructions: userPrompt }),
  }
}

/** The optimizer's code for an indicator's label. */
export function normalizePreferredIndicator(label: string): string {
  // Case, percent signs and repeated spaces go first, since the table's keys are written without
  // them.
  const name = label.trim().toLowerCase().replaceAll('%', '').replace(/\s+/g, ' ')
  // A label outside the table becomes its own code: "heikin ashi" is sent as "heikin_ashi".
  return INDICATOR_CODES[name] ?? name.replaceAll(' ', '_')
}

/**
 * Low risk asks for more wins and less loss, such as a win rate of 0.6 against 0.5 for high. An
 * unfamiliar level gets the medium figure.
 */
function byRisk(level: string, low: number, medium: number, high: number): number {
  if (level === 'low') return low
  return level === 'high' ? high : medium
}

function categoryOf(strategyType: string): string {
  if (strategyType === 'trend_following') return 'trend'
  // Every type but the two named ones is sent as a breakout. "auto" doesn't get here, as the
  // caller leaves the category out.
  return strategyType === 'mean_reversion' ? strategyType : 'breakout'
}

function indicatorPolicy(indicators: string[], strategyType: string) {
  // Naming even one indicator fixes the set. The first is repeated in a field of its own, so the
  // order of the choice matters.
  if (indicators.length) {
    return {
      indicator_policy: 'fixed',
      indicator_policy_reason: 'user_locked_indicators',
      preferred_indicators: indicators,
      preferred_indicator: indicators[0],
    }
  }
  // The policy is the same with or without a template; only the reason tells whether the type was
  // left open.
  return {
    indicator_policy: 'allow_iss_additions',
    indicator_policy_reason:
      strategyType === 'auto' ? 'ml_template_prior_autonomy' : 'ai_creation_autonomy',
  }
}
