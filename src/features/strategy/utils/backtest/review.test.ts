/*
 * Follows a review from both ends: what the assistant is told about a finished run, and what
 * becomes of the suggestions in its reply. The strategy and the card below are shared by the later
 * groups, so a change to either shifts several expectations. Suggestions are first read out of
 * free text, then merged into the tested strategy as a new one.
 */
import { describe, expect, it, vi } from 'vitest'
import type { StrategyRecord } from '@/core/types/strategies'
import { createBacktestConfig } from './backtestConfig'
import { completedCard } from './backtestResult'
import { buildPrefillStrategy } from './improvedStrategy'
import { buildReviewContext } from './reviewContext'
import { getNavigateOptimizer, getStrategyPatch, patchHighlights } from './reviewSuggestion'

/**
 * The comma before the last brace is deliberate: JSON.parse alone would reject it, and the reader
 * has to cope.
 */
const OBJECT = '{"name":"Better","indicators":[{"name":"rsi","period":7}],}'

const trailing = { enabled: true, trigger_atr_multiple: 1 }
/**
 * The trailing stop sits both beside the risk record and inside it, so that replacing the stop has
 * two copies to clear.
 */
const strategy: StrategyRecord = {
  id: 's1',
  name: 'Trend Rider',
  parameters: {
    indicators: [{ name: 'ema', parameters: { period: 9 } }],
    entry_conditions: [{ action: 'BUY', logic: 'close > ema_value_0' }],
    trailing_stop: trailing,
    risk_management: {
      stop_method: 'trailing_atr',
      trailing_stop: trailing,
      stop_loss_atr_multiple: 1.5,
      max_risk_per_trade: 0.5,
    },
    ai_review_meta: { enhancement_generation: 1 },
  },
}
/**
 * No total is given, so completedCard counts the 45 trades. The win rate of 0 is there to be told
 * apart from an unknown one.
 */
const card = completedCard(
  {
    retestStrategyId: 's1',
    retestStrategy: strategy,
    retestConfig: createBacktestConfig(),
    retestParams: {},
    retestedAt: '',
  },
  {
    job_id: 'job 1',
    win_rate: 0,
    trades: Array.from({ length: 45 }, () => ({ side: 'BUY', profit: 0 })),
  },
)

describe('suggestions in a reply', () => {
  it.each([
    ['closed by a slash', `Fine. [STRATEGY_PATCH]${OBJECT}[/STRATEGY_PATCH] {"other": 1}`],
    ['closed by the same tag', `[strategy_patch]\n\`\`\`json\n${OBJECT}\n\`\`\`[STRATEGY_PATCH]`],
    ['never closed', `[STRATEGY_PATCH] ${OBJECT} and so on`],
    ['without tags', `You could apply this: ${OBJECT}`],
  ])('are found %s', (_, text) => {
    const patch = getStrategyPatch(text)
    expect(patch?.name).toBe('Better')
    expect(patchHighlights(patch!)).toEqual(['rsi'])
  })

  // Near misses: the word without an object, an object without tags or the word, an opening tag
  // with nothing to read, an object with no usable setting, and indicators that aren't a list.
  it.each([
    'Apply patience.',
    'No tags here: {"indicators": []}',
    '[STRATEGY_PATCH] later',
    'apply {"strategy": "none"}',
    '[STRATEGY_PATCH]{"parameters": {"indicators": 4}}[/STRATEGY_PATCH]',
  ])('are not seen in “%s”', (text) => {
    expect(getStrategyPatch(text)).toBeUndefined()
  })

  it('end with the object that a string with braces belongs to', () => {
    vi.spyOn(console, 'warn').mockImplementation(() => {})
    // The braces inside the string don't balance, so counting braces without regard to quotes
    // would cut the object short.
    const rule = { type: 'entry', action: 'BUY', logic: 'close > 1 } {' }
    const text = `[STRATEGY_PATCH]${JSON.stringify({ conditions: [rule] })} } {`
    expect(getStrategyPatch(text)?.parameters.conditions).toEqual([rule])
  })

  it('lead to the optimizer', () => {
    const inTags = (text: string) => `[NAVIGATE_OPTIMIZER]${text}[/NAVIGATE_OPTIMIZER]`
    expect(getNavigateOptimizer(inTags('{"strategy_id": "s2", "reason": "Many"}'))).toEqual({
      strategy_id: 's2',
      reason: 'Many',
    })
    // Text that isn't JSON becomes the reason itself, trimmed.
    expect(getNavigateOptimizer(inTags(' Search on. '))).toEqual({ reason: 'Search on.' })
    expect(getNavigateOptimizer('[NAVIGATE_OPTIMIZER]')).toBeUndefined()
  })
})

describe('an applied suggestion', () => {
  const apply = (parameters: object) =>
    buildPrefillStrategy(getStrategyPatch(`apply ${JSON.stringify(parameters)}`)!, card)

  it('changes only what it names', () => {
    // Without a stop_method in the patch the old risk settings stay and only the multiple goes
    // from 1.5 to 1. The id is cleared so that the result counts as a new strategy, and its
    // generation rises from 1 to 2.
    const { id, name, parameters } = apply({ risk_management: { stop_loss_atr_multiple: 1 } })
    expect({ id, name }).toEqual({ id: undefined, name: 'Trend Rider Improved' })
    expect(parameters).toMatchObject({
      indicators: strategy.parameters!.indicators,
      entry_conditions: strategy.parameters!.entry_conditions,
      risk_management: {
        stop_method: 'trailing_atr',
        stop_loss_atr_multiple: 1,
        max_risk_per_trade: 0.5,
      },
      ai_review_meta: { parent_strategy_id: 's1', enhancement_generation: 2 },
    })
  })

  it('replaces one way to stop by another', () => {
    // A different method drops the old stop settings, including the multiple of 1.5, while the
    // risk limit of 0.5 isn't one of them and stays.
    const { parameters } = apply({ risk_management: { stop_method: 'atr_multiplier' } })
    expect(parameters).not.toHaveProperty('trailing_stop')
    expect(parameters!.risk_management).toEqual({
      stop_method: 'atr_multiplier',
      max_risk_per_trade: 0.5,
    })
  })
})

it('tells the assistant what is known and what is not', () => {
  const context = buildReviewContext(card)
  // A known zero has to stay 0 and an unknown figure null, or the assistant couldn't tell them
  // apart.
  expect(context.metrics).toMatchObject({ win_rate: 0, net_profit: null, status: 'completed' })
  expect(context.review_lineage).toMatchObject({
    is_enhancement: false,
    source_backtest_id: 'job 1',
  })
  // The sample is capped: 30 of the 45 trades are passed on.
  expect(context.trade_sample).toHaveLength(30)
  // The engine's side and profit arrive under the names type and pnl.
  expect((context.trade_sample as object[])[0]).toMatchObject({ type: 'BUY', pnl: 0 })
})
