/*
 * Turns a backtest's result card into plain records for a review. buildReviewContext assembles
 * what describes the run, its strategy and its past, while reviewMeta makes the record of origin
 * for a strategy that follows from it. The two meet in the lineage: reviewMeta writes keys that
 * buildReviewLineage reads back through lineageOf, so a key renamed on one side has to be renamed
 * on the other. No function here writes to the card.
 */
import type { StrategyRecord } from '@/core/types/strategies'
import { isRecord } from '@/core/utils/records'
import { readBacktestTrades } from '@/features/metrics/utils/backtestFigures'
import { strategyIdOf, strategyTypeOf } from '@/features/strategy/utils/strategyRecord'
import type { BacktestResultCard } from './backtestResult'

type Fields = Record<string, unknown>

/**
 * The cut is made from the front: of 100 trades, the first 30 go out, in the order
 * readBacktestTrades gives them.
 */
const TRADES_SENT = 30
const PROFITABILITY_BAR = {
  min_profit_factor: 1.3,
  min_trades_for_confidence: 30,
  max_acceptable_drawdown_pct: 20,
}

/** What the assistant is told of a run. It reads the figures under several names. */
export function buildReviewContext(card: BacktestResultCard): Fields {
  const { retestStrategy: strategy, retestConfig: config, strategyName } = card
  // Metrics and trades are built once and then placed under several keys, so the repeated figures
  // can't disagree.
  const metrics = buildMetrics(card)
  const trades = buildTradeSample(card)
  const settings = {
    start_date: config.startDate,
    end_date: config.endDate,
    initial_balance: config.initialCapital,
  }
  // The card may hold no strategy. Then the description is empty, the parameters are an empty
  // record and the type falls back to TECHNICAL, as it also does when strategyTypeOf yields
  // nothing.
  return {
    context_type: 'backtest_results_review',
    symbol: config.instrument,
    instrument: config.instrument,
    timeframe: config.timeframe,
    strategy_name: strategyName,
    strategy_id: card.retestStrategyId,
    metrics,
    review_lineage: buildReviewLineage(card),
    run_config: { ...config, ...settings },
    strategy_settings: settings,
    strategy_config: {
      name: strategyName,
      description: strategy?.description ?? '',
      type: (strategy && strategyTypeOf(strategy)) || 'TECHNICAL',
      id: card.retestStrategyId,
      parameters: strategy?.parameters ?? {},
    },
    backtest_results: {
      ...metrics,
      summary: metrics,
      trade_sample: trades,
      trade_history: trades,
    },
    trade_sample: trades,
    profitability_bar: PROFITABILITY_BAR,
  }
}

function buildMetrics(card: BacktestResultCard): Fields {
  const { winRate, netProfit, profitFactor, maxDrawdown, totalTrades, status } = card
  // The main figures go out twice, as win_rate and winRate for example. The status has its
  // camelCase name alone, and figures such as expectancy have just the snake_case one.
  return {
    win_rate: winRate,
    net_profit: netProfit,
    profit_factor: profitFactor,
    max_drawdown: maxDrawdown,
    sharpe_ratio: card.sharpeRatio,
    total_trades: totalTrades,
    expectancy: card.expectancy,
    wins: card.wins,
    losses: card.losses,
    average_trade: card.averageTrade,
    longest_loss_streak: card.longestLossStreak,
    kelly_pct: card.kellyPct,
    ...{ winRate, netProfit, profitFactor, maxDrawdown, totalTrades, status },
  }
}

function buildTradeSample({ rawResult }: BacktestResultCard): Fields[] {
  // Empty texts are passed over by ||, but pnl uses ?? so that a break-even trade keeps its 0: pnl
  // 0 with profit 5 gives 0.
  return readBacktestTrades(rawResult)
    .slice(0, TRADES_SENT)
    .map((trade) => ({
      type: trade.type || trade.direction || trade.side,
      entry_time: trade.entryDate || trade.entry_time,
      exit_time: trade.exitDate || trade.exit_time,
      pnl: trade.pnl ?? trade.profit ?? trade.profitLoss,
      exit_reason: trade.exit_reason || trade.exitReason || '',
    }))
}

const lineageOf = (strategy: StrategyRecord | null): Fields => {
  // The copy in the parameters wins over the one on the record. Anything that isn't a record
  // counts as no lineage, so callers can read keys without a check.
  const lineage = strategy?.parameters?.ai_review_meta ?? strategy?.ai_review_meta
  return isRecord(lineage) ? lineage : {}
}

/**
 * A missing generation becomes NaN and then 0; a stored "2" gives 2.
 */
const generationOf = (lineage: Fields) => Number(lineage.enhancement_generation) || 0

/** Whether the strategy came out of an earlier review, and out of which. */
function buildReviewLineage({ retestStrategy, strategyName, id }: BacktestResultCard): Fields {
  const lineage = lineageOf(retestStrategy)
  const { is_enhancement, source_backtest_id, parent_strategy_id } = lineage
  // One sign is enough: the flag, an id of a source run or parent, or the name. "RSI Improved"
  // counts without any stored lineage.
  const isEnhancement =
    is_enhancement === true ||
    Boolean(source_backtest_id || parent_strategy_id) ||
    /enhanced|improved/i.test(strategyName)
  // Without a stored source, this run's own id is given. An enhancement with no stored generation
  // is reported as 1, another strategy as 0, and a stored 3 stays 3.
  return {
    is_enhancement: isEnhancement,
    parent_strategy_id: parent_strategy_id ?? null,
    parent_strategy_name: lineage.parent_strategy_name ?? null,
    prior_metrics: lineage.prior_metrics ?? null,
    source_backtest_id: source_backtest_id ?? id,
    enhancement_generation: generationOf(lineage) || Number(isEnhancement),
  }
}

/** What a strategy that came out of this review will know of its origin. */
export function reviewMeta(card: BacktestResultCard): Fields {
  const { retestStrategy, retestStrategyId, strategyName } = card
  // The reviewed strategy becomes the parent, and its figures are what the next review compares
  // with. The generation goes up by one from the stored value: none gives 1, and 2 gives 3.
  return {
    is_enhancement: true,
    parent_strategy_id:
      (retestStrategy && strategyIdOf(retestStrategy)) || retestStrategyId || null,
    parent_strategy_name: strategyName,
    source_backtest_id: card.id,
    prior_metrics: {
      total_trades: card.totalTrades,
      profit_factor: card.profitFactor,
      win_rate: card.winRate,
      net_profit: card.netProfit,
      max_drawdown: card.maxDrawdown,
    },
    enhancement_generation: generationOf(lineageOf(retestStrategy)) + 1,
    suggested_at: new Date().toISOString(),
  }
}
