/*
 * Runs the real store against a faked gateway, fake timers and the test environment's
 * localStorage. Each test may replace the kickoff and status answers while it runs, and the
 * requests sent are collected so that polls can be counted. A reload is played by a fresh Pinia
 * over the same storage, which is also how several tabs are set up side by side.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { answerRequests, Failure } from '@/core/services/api/answerRequests.fixture'
import { apiClient } from '@/core/services/api/client'
import { beginSession, endSession } from '@/core/session'
import { optimizeDirective } from '@/features/optimizer/utils/optimizerDirective'
import { useOptimizerStore } from './optimizerStore'

const directive = optimizeDirective({
  strategyId: 's1',
  instrument: 'EUR_USD',
  timeframe: 'H1',
  startDate: '2026-01-01',
  endDate: '2026-02-01',
  maxIterations: 11,
  indicatorPolicy: 'fixed',
})
const metrics = { best_metrics: { win_rate: 0.6 } }
const completed = { success: true, result: metrics }

describe('optimizer store', () => {
  let kickoff: () => unknown
  let status: (jobId: string) => unknown
  let sent: { url: string; body: unknown }[]

  beforeEach(() => {
    vi.useFakeTimers()
    localStorage.clear()
    signIn('anna')
    // Restarts for each test, so the first job started is job-1. Users within one test share the
    // counter.
    let jobs = 0
    kickoff = () => ({ success: true, status: 'running', job_id: `job-${++jobs}` })
    status = () => ({ success: true, status: { status: 'running', current_iteration: 2 } })
    for (const level of ['info', 'warn', 'error'] as const) {
      vi.spyOn(console, level).mockImplementation(() => {})
    }
    // The answers are looked up at request time, so a test can assign a new kickoff or status
    // halfway through. POST means a kickoff; other requests are taken for status questions.
    sent = answerRequests(apiClient, ({ url, method }) =>
      method === 'POST' ? kickoff() : status(url.split('job_id=')[1]!),
    )
    // Vitest runs a function returned from beforeEach as the teardown. The session ends while the
    // timers are still the fake ones.
    return () => {
      endSession()
      vi.useRealTimers()
    }
  })

  function signIn(user: string) {
    endSession()
    beginSession(user)
  }

  /** As after a reload: the store knows nothing but what was stored. */
  function reload() {
    setActivePinia(createPinia())
    const store = useOptimizerStore()
    store.resumePersistedJob()
    return store
  }

  const polls = () => sent.filter(({ url }) => url.includes('optimizer-status')).length

  it('follows a job to its end and answers who started it', async () => {
    const store = reload()
    const ended = store.startOptimizeJob(directive, { strategy_name: 'Trend' })
    await expect(store.startOptimizeJob(directive)).rejects.toThrow('already running')
    // Gets past the first poll, due 800 ms after the kickoff was answered, but not to the next one
    // at 2500 ms.
    await vi.advanceTimersByTimeAsync(1000)
    expect(store.activeJob).toMatchObject({ job_id: 'job-1', progress_detail: 'Iteration 2/11' })
    expect(store.hasStickyJobNotice).toBe(false)

    status = () => ({ success: true, status: { status: 'completed' }, response: completed })
    await vi.advanceTimersByTimeAsync(2500)
    expect(await ended).toEqual(completed)
    expect(store.hasStickyJobNotice).toBe(true)
    // Once the job has ended, a further ten seconds would have room for four polls if the interval
    // were still running.
    const asked = polls()
    await vi.advanceTimersByTimeAsync(10_000)
    expect(polls()).toBe(asked)

    store.acknowledgeAndArchive()
    expect(reload().jobHistory).toMatchObject([{ job_id: 'job-1', result: metrics }])
  })

  it.each([
    ['a refusal', () => new Failure(422, 'Too few candles'), 'Too few candles'],
    [
      'silence',
      () => new Failure(504),
      'No answer came. The platform may run this job all the same.',
    ],
    ['an answer without a job', () => ({}), 'Async optimize kickoff did not return a job_id'],
  ])('ends a job by %s', async (_, answer, text) => {
    // Each case must show the same text twice: as the rejection the caller gets and as the error
    // kept on the job.
    kickoff = answer
    const store = reload()
    await expect(store.startOptimizeJob(directive)).rejects.toThrow(text)
    expect(store.activeJob).toMatchObject({ status: 'failed', error: text })
  })

  it('takes a result that comes at once', async () => {
    kickoff = () => completed
    const store = reload()
    expect(await store.startOptimizeJob(directive)).toEqual(completed)
    expect(store.activeJob).toMatchObject({ status: 'completed', result: metrics })
  })

  it('keeps a job for its owner alone', async () => {
    const store = reload()
    void store.startOptimizeJob(directive)
    await vi.advanceTimersByTimeAsync(1000)
    // Signing out drops the job from the store and stops its polling, yet leaves the stored copy
    // for anna to find later.
    endSession()
    const asked = polls()
    await vi.advanceTimersByTimeAsync(10_000)
    expect(polls()).toBe(asked)

    signIn('bert')
    const bert = reload()
    expect(bert.activeJob).toBeNull()
    void bert.startOptimizeJob(directive)
    await vi.advanceTimersByTimeAsync(1000)

    signIn('anna')
    const anna = reload()
    expect(anna.activeJob).toMatchObject({ job_id: 'job-1' })
    // A resumed job counts as backgrounded, so its notice shows although she never sent it to the
    // background.
    expect(anna.hasStickyJobNotice).toBe(true)
    signIn('bert')
    expect(reload().activeJob).toMatchObject({ job_id: 'job-2' })
  })

  it('joins a job of another tab, also one whose start it took for lost', async () => {
    const here = reload()
    const there = reload()
    // Browsers send storage events only to other documents, so within this one window the event
    // has to be dispatched by hand.
    const tell = () =>
      window.dispatchEvent(new StorageEvent('storage', { key: 'corvane_optimizer_active_job_v1' }))
    void there.startOptimizeJob(directive)
    // Opened before the kickoff was answered, this tab finds a stored job without a job_id and
    // declares it lost.
    const opened = reload()
    expect(opened.activeJob?.error).toMatch('No answer came')
    await vi.advanceTimersByTimeAsync(1000)
    tell()
    for (const tab of [here, opened]) {
      expect(tab.activeJob).toMatchObject({ job_id: 'job-1', status: 'running' })
    }
    // The other stores go on following job-1 after this. The later event must not bring it back
    // here, because it now stands in this tab's history.
    here.giveUpJob()
    await vi.advanceTimersByTimeAsync(3000)
    tell()
    expect(here.activeJob).toBeNull()
  })

  it('never asks more than twice at a time', async () => {
    // These answers never arrive, so both places stay taken. Thirty seconds would otherwise hold
    // about a dozen polls.
    status = () => new Promise(() => {})
    void reload().startOptimizeJob(directive)
    await vi.advanceTimersByTimeAsync(30_000)
    expect(polls()).toBe(2)
  })

  it('lets the user give up a job that never ends', async () => {
    const store = reload()
    const ended = store.startOptimizeJob(directive)
    // The expectation is attached before the job is given up, so the rejection has a handler by
    // the time it happens.
    const failure = expect(ended).rejects.toThrow('gave up')
    await vi.advanceTimersByTimeAsync(1000)
    store.giveUpJob()
    await failure
    expect(store.hasStickyJobNotice).toBe(false)
    void store.startOptimizeJob(directive)
    // The new job is set before startOptimizeJob returns, so no waiting is needed here.
    expect(store.isRunning).toBe(true)
  })

  it('brings a closed notice back with the result', async () => {
    const store = reload()
    store.startOptimizeJob(directive).catch(() => undefined)
    // Passes the 4000 ms after which the store offers to move the job to the background.
    await vi.advanceTimersByTimeAsync(5000)
    expect(store.showBackgroundPrompt).toBe(true)
    store.continueInBackground()
    expect(store.hasStickyJobNotice).toBe(true)
    store.dismissStickyNotice()
    expect(store.hasStickyJobNotice).toBe(false)
    // The notice was closed while the job was running. Its end clears that dismissal, so the
    // notice returns without the user's doing.
    status = () => ({ success: true, status: { status: 'cancelled' } })
    await vi.advanceTimersByTimeAsync(2500)
    expect(store.hasStickyJobNotice).toBe(true)
  })

  it('makes room in a full storage by forgetting the oldest jobs', async () => {
    kickoff = () => completed
    const store = reload()
    for (let run = 0; run < 3; run++) {
      await store.startOptimizeJob(directive)
      // A result that comes at once gets an id made from the current millisecond. Without this
      // step the runs would share an id, and the archive would take them for one job.
      await vi.advanceTimersByTimeAsync(1)
    }
    // Bound before the spy replaces it, so that the mock can still write without calling itself.
    const write = localStorage.setItem.bind(localStorage)
    vi.spyOn(localStorage, 'setItem').mockImplementation((key, text) => {
      // Plays a storage with room for a single history entry.
      if (key.includes('history') && (JSON.parse(text) as unknown[]).length > 1) {
        throw new DOMException('full', 'QuotaExceededError')
      }
      write(key, text)
    })
    store.acknowledgeAndArchive()
    // The full history stays in memory; only the stored copy is shortened, as the reload shows.
    expect(store.jobHistory).toHaveLength(3)
    expect(reload().jobHistory).toHaveLength(1)
  })
})
