/*
 * Checks what the user is told about a finished job, from single metric rows through the summary
 * to whether a result is offered for acceptance. Each case builds a small result, wraps it in a
 * completed job where one is needed, and compares only the fields at stake.
 */
import { describe, expect, it } from 'vitest'
import { awaitsDecision } from './acceptance'
import { metricRows } from './metricRows'
import type { OptimizationJob, OptimizationResult } from './optimizationJob'
import { buildOptSummary } from './optimizationSummary'

/**
 * The rest is spread last, so a case can turn the completed job into a failed one or add
 * persistence.
 */
const finished = (result: OptimizationResult, rest: Partial<OptimizationJob> = {}) =>
  ({ status: 'completed', job_id: 'job', error: null, result, ...rest }) as OptimizationJob

describe('metrics before and after', () => {
  // A win rate of 50 marks the whole result as percent numbers, so it prints as 50.00 and not as a
  // fraction. A change from zero has no percentage, hence the dash, yet the trend still shows the
  // rise.
  it.each([
    ['win_rate', 0.5, 0.6, '50.0%', '60.0%', '+20.0%', 'better'],
    ['win_rate', 50, 60, '50.00', '60.00', '+20.0%', 'better'],
    ['max_drawdown', 0.1, 0.2, '10.0%', '20.0%', '+100.0%', 'worse'],
    ['max_drawdown', -0.2, -0.1, '-20.0%', '-10.0%', '+50.0%', 'better'],
    ['total_return', 1.5, 1.6, '1.500', '1.600', '+6.7%', 'better'],
    ['max_drawdown_pct', 0.85, 1.2, '0.850%', '1.200%', '+41.2%', 'worse'],
    ['profit_factor', 0, 1.5, '0.000', '1.500', '—', 'better'],
    ['total_trades', 42, 63, '42', '63', '+50.0%', 'same'],
    ['sharpe_ratio', null, 1.2, '—', '1.200', '—', 'same'],
  ])('%s from %s to %s', (key, old, now, before, after, delta, trend) => {
    const result = { original_metrics: { [key]: old }, best_metrics: { [key]: now } }
    expect(metricRows(result)[0]).toMatchObject({ before, after, delta, trend })
  })

  it('never makes a ruin of a small drawdown in percent', () => {
    // The win rate of 55 decides how the drawdown is read. Without it, 0.85 would count as a
    // fraction and print as 85.0%.
    const result = { best_metrics: { max_drawdown: 0.85, win_rate: 55 } }
    expect(metricRows(result)[0]).toMatchObject({ after: '0.850' })
  })
})

describe('summary of a job', () => {
  it('calls a run that only raised the drawdown no improvement', () => {
    const summary = buildOptSummary(
      finished({ original_metrics: { drawdown: 0.1 }, best_metrics: { drawdown: 0.2 } }),
    )
    expect(summary).toMatchObject({
      improved: false,
      headline: 'Optimization finished — no clear metric improvement vs baseline.',
    })
  })

  it('names the parameters that changed', () => {
    // The mode and the first period, 12, are equal in both strategies, so neither may appear among
    // the changes.
    const strategy = (atr: number, slow: number) => ({
      parameters: {
        risk_management: { stop: { atr }, mode: 'atr' },
        indicators: [12, slow].map((period) => ({ name: 'ema', parameters: { period } })),
      },
    })
    const result = { original_strategy: strategy(2, 26), optimized_strategy: strategy(2.5, 30) }
    expect(buildOptSummary(finished(result))?.paramChanges).toEqual([
      { path: 'risk_management.stop.atr', before: '2', after: '2.5' },
      { path: 'indicators.ema[1].parameters.period', before: '26', after: '30' },
    ])
  })
})

describe('choice between the result and the base strategy', () => {
  // Optimized metrics, even empty ones, make a result worth offering here; the row with only
  // `best_metrics` isn't offered.
  const result = { optimized_metrics: {} }

  // A pending acceptance is enough without metrics, while a failure, an update already made or a
  // rejection withdraws the offer.
  it.each([
    ['a new result', finished(result), true],
    ['a pending one', finished({}, { persistence: { acceptance_pending: true } }), true],
    ['no improvement', finished({ best_metrics: {} }), false],
    ['a failed job', finished(result, { status: 'failed' }), false],
    ['what was applied', finished(result, { persistence: { strategy_updated: true } }), false],
    ['what was declined', finished({ ...result, acceptance_status: 'rejected' }), false],
  ])('%s', (_, job, isOffered) => {
    expect(awaitsDecision(job)).toBe(isOffered)
  })
})
