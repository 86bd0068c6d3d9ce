/*
 * Derives flat figures from the nested cards of a summary, for the dashboard store to spread into
 * its own state. Every figure is a computed value over the one ref passed in, so a new summary, or
 * its loss, reaches them all without further calls.
 */
import { computed, type Ref } from 'vue'
import type { DashboardSummary } from '../utils/dashboardSummary'

/** The figures of the summary's cards, each with what stands in its place while it is unknown. */
export function createSummaryFigures(summary: Readonly<Ref<DashboardSummary | null>>) {
  // A null summary is read as one without cards, so the optional chaining in each reader ends in
  // the same placeholder for no summary, no card and no figure.
  const figure = <Value>(read: (cards: DashboardSummary) => Value) =>
    computed(() => read(summary.value ?? {}))

  // Only the signal quality accuracy uses ??, so a real 0 shows as '0' and 85 as '85', and N/A is
  // left for a missing one. The others use ||, which also puts the placeholder in place of 0 and
  // empty text; for counts and scores that changes nothing, as their placeholder is 0.
  return {
    signalQualityAccuracy: figure((cards) => String(cards.signal_quality?.accuracy ?? 'N/A')),
    signalQualityTrend: figure((cards) => cards.signal_quality?.trend || '+0.0%'),
    signalQualityStatus: figure((cards) => cards.signal_quality?.status || 'loading'),
    riskLevel: figure((cards) => cards.risk_level?.level || 'Unknown'),
    riskPositions: figure((cards) => cards.risk_level?.positions || 0),
    riskMargin: figure((cards) => cards.risk_level?.margin || '0%'),
    riskStatus: figure((cards) => cards.risk_level?.status || 'loading'),
    economicEventsTotal: figure((cards) => cards.economic_events?.total || 0),
    economicEventsHighImpact: figure((cards) => cards.economic_events?.high_impact || 0),
    economicEventsList: figure((cards) => cards.economic_events?.events || []),
    economicEventsStatus: figure((cards) => cards.economic_events?.status || 'loading'),
    marketSentimentScore: figure((cards) => cards.market_sentiment?.score || 0),
    marketSentimentTrend: figure((cards) => cards.market_sentiment?.trend || '+0.0%'),
    marketSentimentBullish: figure((cards) => cards.market_sentiment?.bullish || 0),
    marketSentimentBearish: figure((cards) => cards.market_sentiment?.bearish || 0),
    marketSentimentStatus: figure((cards) => cards.market_sentiment?.status || 'loading'),
    activeStrategiesCount: figure((cards) => cards.active_strategies?.count || 0),
    activeStrategiesWinRate: figure((cards) => cards.active_strategies?.win_rate || '0%'),
    activeStrategiesPnL: figure((cards) => cards.active_strategies?.pnl || '$0'),
    activeStrategiesStatus: figure((cards) => cards.active_strategies?.status || 'loading'),
    signalStrength: figure((cards) => cards.signal_strength?.strength || 'Unknown'),
    signalStrengthAccuracy: figure((cards) => cards.signal_strength?.accuracy || '0%'),
    signalStrengthCount: figure((cards) => cards.signal_strength?.signals || 0),
    signalStrengthStatus: figure((cards) => cards.signal_strength?.status || 'loading'),
  }
}
