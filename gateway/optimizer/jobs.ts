/*
 * Runs searches for better strategy settings as jobs kept per user. No timer drives them: `start`
 * stores a running job, and `advance` tests as many variants as the elapsed time allows, so a job
 * moves only when it is called. The first test gives the baseline, and later variants are bred
 * from the best one so far. When the time is used up the job completes, or fails if too few trades
 * were made, and its response is kept on it. `accept` then writes the best settings into the
 * user's strategy, so it needs a job that has a `best`.
 */
import { randomUUID } from 'node:crypto'
import type { GatewayContext } from '../context'
import { GatewayError } from '../errors'
import { fieldsIn, listIn, numberIn, textIn, type Fields } from '../fields'
import { hash } from '../market/random'
import { REGISTRY, type RegistryStrategy } from '../strategies/registry'
import { addStrategy, findStrategy, strategiesOf } from '../strategies/userStrategies'
import { userData, type User } from '../users'
import { isBetter, testVariant, vary, type TestedPast, type Variant } from './search'

export interface Job {
  id: string
  started: number
  status: 'running' | 'completed' | 'failed' | 'cancelled'
  /** The strategy to improve; none when one is to be created. */
  strategyId?: string
  name: string
  past: TestedPast
  iterations: number
  /**
   * Counts the variants tried so far; it also goes into the seed of the next one.
   */
  done: number
  /**
   * The test of the starting parameters. `best` is the very same object until a variant beats it,
   * so `best !== first` tells whether anything improved.
   */
  first?: Variant
  best?: Variant
  parameters: Fields
  response?: Fields
}

const DAY_MS = 86_400_000
const ITERATION_MS = 1500
const DAYS_OF_A_CREATION = 90

export const jobsOf = userData<Record<string, Job>>('optimizerJobs', () => ({}))

/** Searches for better settings, one variant in each iteration, while clients ask how it goes. */
export function createOptimizer({ market, now }: GatewayContext) {
  function start(user: User, directive: Fields): Job {
    const constraints = fieldsIn(directive.constraints)
    const range = fieldsIn(listIn(directive.date_ranges)[0])
    const day = (time: number) => new Date(time).toISOString().slice(0, 10)
    const strategyId = textIn(directive.strategy_id)
    const job: Job = {
      id: `opt_${randomUUID().slice(0, 8)}`,
      started: now(),
      status: 'running',
      ...(strategyId ? baseOf(user, strategyId) : templateFor(directive)),
      past: {
        instrument: textIn(directive.instrument),
        timeframe: textIn(directive.timeframe),
        start: textIn(range.start) || day(now() - DAYS_OF_A_CREATION * DAY_MS),
        end: textIn(range.end) || day(now()),
        leastTrades: numberIn(constraints.min_trades) ?? 1,
      },
      iterations: numberIn(constraints.max_iterations) ?? 11,
      done: 0,
    }
    jobsOf(user)[job.id] = job
    return job
  }

  /** Does what the time since the last question allowed for. */
  function advance(user: User, job: Job): void {
    if (job.status !== 'running') return
    // Four seconds after the start, floor(4000 / 1500) = 2 variants are due; a late call catches
    // up on all that are missing.
    const due = Math.floor((now() - job.started) / ITERATION_MS)
    try {
      // The baseline is tested on the first call, even when no variant is due yet.
      job.first ??= test(job, job.parameters)
      job.best ??= job.first
      while (job.done < Math.min(due, job.iterations)) {
        // `done` rises before the test, so each iteration has its own seed. Changes build on the
        // current best, not on the original.
        const variant = test(job, vary(job.best.parameters, hash(job.id, ++job.done)))
        if (isBetter(variant, job.best, job.past)) job.best = variant
      }
      // Completion comes one interval after the last variant falls due: with 11 iterations at 12 ×
      // 1.5 s = 18 s. The loop above has then used the whole budget.
      if (due > job.iterations) finish(user, job)
    } catch (cause) {
      // These two kinds end the job with their message. Anything else goes to the caller and
      // leaves the job running.
      if (!(cause instanceof GatewayError || cause instanceof RangeError)) throw cause
      fail(job, cause.message)
    }
  }

  const test = (job: Job, parameters: Fields) => testVariant(market, parameters, job.past, now())

  function finish(user: User, job: Job): void {
    const { first, best, past, strategyId, name } = job
    // `isBetter` ranks variants with too few trades below all others, so a best one under the
    // minimum means that none reached it.
    if (Number(best!.metrics.total_trades) < past.leastTrades) {
      return fail(job, `No variant made ${past.leastTrades} trades in the time that was tested`)
    }
    const result: Fields = {
      original_metrics: first!.metrics,
      best_metrics: best!.metrics,
      iterations: job.done,
      convergence_reason: 'iteration budget used',
      recommendations: [
        'Test the strategy over another period before it trades on a live account.',
      ],
    }
    // An existing strategy is only reported on and waits for `accept`; a newly created one is
    // saved at once.
    if (strategyId) {
      const base = { strategy_id: strategyId, name }
      result.strategy_id = strategyId
      result.original_strategy = { ...base, parameters: first!.parameters }
      if (best !== first) {
        result.optimized_metrics = best!.metrics
        result.optimized_strategy = { ...base, parameters: best!.parameters }
      }
    } else {
      // Saving comes before the status changes: a GatewayError thrown here is caught in `advance`
      // and fails the job.
      const created = save(user, job)
      result.saved_strategy_id = created.id
      result.optimized_strategy = { ...created, strategy_id: created.id }
    }
    job.status = 'completed'
    job.response = {
      success: true,
      job_id: job.id,
      result,
      persistence: strategyId
        ? { strategy_updated: false, acceptance_pending: best !== first }
        : { strategy_updated: true, acceptance_status: 'auto_accepted' },
    }
  }

  function fail(job: Job, error: string): void {
    job.status = 'failed'
    job.response = { success: false, job_id: job.id, error }
  }

  function save(user: User, { name, past, best }: Job) {
    const { instrument, timeframe } = past
    // The market is written both on the strategy and inside its parameters, so that the two agree.
    const where = { instrument, timeframe, instruments: [instrument], timeframes: [timeframe] }
    return addStrategy(
      strategiesOf(user),
      user,
      {
        name,
        description: 'Found by the optimizer in the past of this market.',
        strategy_type: 'TECHNICAL',
        ...where,
        parameters: { ...best!.parameters, ...where },
        is_active: false,
        strategy_source: 'ai_generated',
      },
      now(),
    )
  }

  /** Ready strategies belong to the platform: what was found becomes the user's own strategy. */
  function accept(user: User, job: Job): string | undefined {
    const own = strategiesOf(user).find(({ id }) => id === job.strategyId)
    if (!own) return `Saved as your own strategy "${save(user, job).name}".`
    // `vary` changes nothing but these two, so the other parameters keep whatever the user has
    // edited since the job began.
    const { indicators, risk_management } = job.best!.parameters
    own.parameters = { ...own.parameters, indicators, risk_management }
    own.updated_at = new Date(now()).toISOString()
    return undefined
  }

  return { start, advance, accept }
}

function baseOf(user: User, id: string) {
  const base = findStrategy(user, id)
  if (!base) throw new GatewayError(404, 'Strategy not found')
  // The clone keeps later edits of the strategy out of the running job.
  return { strategyId: id, name: base.name, parameters: structuredClone(fieldsIn(base.parameters)) }
}

/** A new strategy starts from a ready one of the wanted kind. */
function templateFor(directive: Fields) {
  const { strategy_category: category, preferred_indicators } = directive
  const wanted = listIn(preferred_indicators)
  const fits = ({ indicator, ...strategy }: RegistryStrategy) =>
    (wanted.includes(indicator) ? 2 : 0) + (strategy.category === category ? 1 : 0)
  // A wanted indicator outweighs the category: with `rsi` preferred and category `trend`, RSI Mean
  // Reversion scores 2 and EMA Trend Cross 1. The sort is stable, so ties go to the earlier entry,
  // and without a match the first one is taken. It sorts a copy because `sort` works in place.
  const template = [...REGISTRY].sort((one, other) => fits(other) - fits(one))[0]!
  return {
    name: `AI ${template.name}`,
    parameters: structuredClone(fieldsIn(template.parameters)),
  }
}
