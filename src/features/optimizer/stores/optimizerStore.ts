/*
 * Follows one optimization job per user from kickoff to archive and answers whoever started it.
 * Starting a job stores it, sends the request and then polls; each answer is merged into
 * activeJob, which is replaced and persisted as a whole. All endings, whether a result, a refusal
 * or the user giving up, go through finish, which stops the polling and settles the caller's
 * promise. The ended job stays active until it is archived into the history. Storage is shared
 * with other tabs and outlives the session, so the history is read afresh before it is changed.
 */
import { useEventListener } from '@vueuse/core'
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { optimizerService } from '@/core/services/api/optimizer'
import { bindToSession, rememberSession } from '@/core/session'
import { failureText, isStillPossible } from '@/core/utils/requestError'
import { withDecision } from '@/features/optimizer/utils/acceptance'
import {
  endedBy,
  failed,
  readJobStatus,
  type OptimizerStatusReply,
} from '@/features/optimizer/utils/jobStatus'
import {
  ACTIVE_JOB_KEY,
  forgetJob,
  JOB_HISTORY_KEY,
  loadHistory,
  loadPersistedJob,
  persistHistory,
  persistJob,
} from '@/features/optimizer/utils/jobStorage'
import { newJob } from '@/features/optimizer/utils/newJob'
import type {
  Acceptance,
  OptimizationJob,
  OptimizeStrategyReply,
} from '@/features/optimizer/utils/optimizationJob'
import {
  DEFAULT_MAX_ITERATIONS,
  type OptimizerDirective,
} from '@/features/optimizer/utils/optimizerDirective'
import { hasOutcome, sanitizeOptimizerError } from '@/features/optimizer/utils/optimizerReply'
import { createJobPolls } from './jobPolls'

const BACKGROUND_PROMPT_MS = 4000
const UNANSWERED = 'No answer came. The platform may run this job all the same.'

/**
 * The promise handed out by startOptimizeJob, kept until its job ends. It lives in memory only, so
 * a job resumed after a reload has no caller.
 */
interface Caller {
  clientJobId: string
  resolve: (reply: OptimizeStrategyReply) => void
  reject: (reason: Error) => void
}

/** The one optimization that the user follows, from its start until he has seen how it ended. */
export const useOptimizerStore = defineStore('optimizer', () => {
  const activeJob = shallowRef<OptimizationJob | null>(null)
  const lastViewedJob = shallowRef<OptimizationJob | null>(null)
  const jobHistory = shallowRef<OptimizationJob[]>([])
  const showBackgroundPrompt = shallowRef(false)
  const focusResultsRequested = shallowRef(false)
  /** Counts whatever may have changed the user's strategies at the gateway. */
  const strategyChanges = shallowRef(0)
  let caller: Caller | undefined
  let promptTimer: ReturnType<typeof setTimeout> | undefined

  const isRunning = computed(() => activeJob.value?.status === 'running')
  // The polls get a function, not the job itself, since activeJob is replaced on each change. It
  // yields null once the job has ended, and polling then asks nothing.
  const polls = createJobPolls(() => (isRunning.value ? activeJob.value : null), takeStatus)
  const hasStickyJobNotice = computed(() => {
    const job = activeJob.value
    if (!job || job.noticeDismissed) return false
    // A running job shows a notice only after it went to the background; an ended one shows it
    // until dismissed.
    return job.status !== 'running' || job.backgrounded
  })

  /** Resolves with the final reply when the job has ended, which can take many minutes. */
  function startOptimizeJob(
    directive: OptimizerDirective,
    meta: { strategy_name?: string } = {},
  ): Promise<OptimizeStrategyReply> {
    if (isRunning.value) {
      return Promise.reject(
        new Error(
          'An optimization job is already running. Background it or wait for it to finish.',
        ),
      )
    }
    // A job that has ended but was not yet acknowledged moves to the history here, before the new
    // one takes its place.
    acknowledgeAndArchive()
    showBackgroundPrompt.value = false
    focusResultsRequested.value = false
    const job = newJob(directive, meta.strategy_name)
    // Makes isRunning true at once, so a second call in the same tick is already refused.
    follow(job)
    return new Promise((resolve, reject) => {
      caller = { clientJobId: job.client_job_id, resolve, reject }
      void kickOff(job, directive)
    })
  }

  async function kickOff(job: OptimizationJob, directive: OptimizerDirective): Promise<void> {
    const isSameSession = rememberSession()
    // Checked after the await: by then the user may have signed out, given up or started another
    // job, and a late answer must not touch what is active now.
    const isFollowed = () => isSameSession() && isStillRunning(job)
    const budget = job.max_iterations ?? DEFAULT_MAX_ITERATIONS
    try {
      const reply = (await optimizerService.optimizeStrategy({
        ...directive,
        constraints: { ...directive.constraints, max_iterations: budget },
        async_mode: true,
      })) as OptimizeStrategyReply
      if (!isFollowed()) return
      // With an id the job runs on at the gateway and is polled. Without one, the reply may
      // already hold the outcome.
      const jobId = reply.job_id || reply.result?.job_id
      if (jobId) {
        change({ job_id: jobId, progress_detail: `Running… (0/${budget})` })
        startPolling()
      } else if (hasOutcome(reply)) {
        // Made up locally, because the archive and recordDecision find jobs by job_id. Two such
        // jobs in the same millisecond would get the same id.
        change({ job_id: `job_${Date.now()}` })
        finish(endedBy(reply, activeJob.value!))
      } else {
        // Caught just below, so it ends the job in the same way as a failed request.
        throw new Error('Async optimize kickoff did not return a job_id')
      }
    } catch (cause) {
      if (!isFollowed()) return
      finish(failed(kickoffFailure(cause)))
    }
  }

  function startPolling(): void {
    stopPolling()
    polls.start()
    // Counted from the start of polling, not from the kickoff request.
    promptTimer = setTimeout(() => {
      showBackgroundPrompt.value = isRunning.value
    }, BACKGROUND_PROMPT_MS)
  }

  function stopPolling(): void {
    polls.stop()
    clearTimeout(promptTimer)
  }

  function takeStatus(reply: OptimizerStatusReply): void {
    // activeJob cannot be null here: the polls hand over a reply only while the job they asked
    // about is still the running one.
    const news = readJobStatus(activeJob.value!, reply)
    // A completion time is what marks the job as ended; without one the news is mere progress.
    if (news.completed_at) finish(news)
    else change(news)
  }

  // Compares client_job_id, which the job has from the start, whereas job_id arrives only with the
  // gateway's answer.
  const isStillRunning = ({ client_job_id }: OptimizationJob) =>
    isRunning.value && activeJob.value?.client_job_id === client_job_id

  function follow(job: OptimizationJob): void {
    activeJob.value = job
    persistJob(job)
  }

  // Builds a new object each time, because a shallowRef does not notice changes made inside its
  // value. Without an active job it does nothing.
  function change(news: Partial<OptimizationJob>): void {
    if (activeJob.value) follow({ ...activeJob.value, ...news })
  }

  function finish(end: Partial<OptimizationJob>): void {
    stopPolling()
    showBackgroundPrompt.value = false
    // Must come before answerCaller, which reads the ended job from activeJob. The flags are set
    // last, so an ending shows its notice even if the user had closed it during the run.
    change({ ...end, backgrounded: true, noticeDismissed: false })
    if (end.status === 'completed') strategyChanges.value++
    answerCaller()
  }

  function answerCaller(): void {
    const job = activeJob.value
    if (!job || caller?.clientJobId !== job.client_job_id) return
    const { resolve, reject } = caller
    // Cleared before settling, so each caller is answered once.
    caller = undefined
    // The gateway's full reply comes first, even for a job that failed. Only without it is an
    // error or a small reply built from the job's own fields.
    if (job.response) resolve(job.response)
    else if (job.status === 'failed') reject(new Error(job.error ?? 'Optimization failed'))
    else resolve({ success: true, job_id: job.job_id ?? undefined, result: job.result ?? {} })
  }

  /** Goes on with the user's job after a reload or a new sign-in. */
  function resumePersistedJob(): void {
    jobHistory.value = loadHistory()
    const job = loadPersistedJob()
    // A job already followed here keeps its timers and flags.
    if (!job || isStillRunning(job)) return
    const isUnderWay = job.status === 'running'
    follow({
      ...job,
      acknowledged: false,
      backgrounded: true,
      noticeDismissed: isUnderWay && job.noticeDismissed,
    })
    if (!isUnderWay) return
    if (job.job_id) startPolling()
    // The page was left before the gateway had answered.
    else finish(failed(UNANSWERED))
  }

  function continueInBackground(): void {
    showBackgroundPrompt.value = false
    change({ backgrounded: true, noticeDismissed: false })
  }

  function keepWatching(): void {
    showBackgroundPrompt.value = false
    change({ backgrounded: false })
  }

  function dismissBackgroundPrompt(): void {
    showBackgroundPrompt.value = false
  }

  /** The gateway knows no way to stop a job, so it may still finish there. */
  function giveUpJob(): void {
    if (!isRunning.value) return
    // finish has to come first: acknowledgeAndArchive ignores a running job, and the caller is
    // answered from activeJob, which archiving empties.
    finish(failed('You gave up waiting for this job. The platform may still finish it.'))
    acknowledgeAndArchive()
  }

  function dismissStickyNotice(): void {
    // While the job runs only its notice is hidden. After the end, closing the notice archives the
    // job without making it the last viewed one.
    if (isRunning.value) change({ noticeDismissed: true, backgrounded: true })
    else archive()
  }

  /** The user has seen how the job ended. */
  function acknowledgeAndArchive(): void {
    if (!activeJob.value || isRunning.value) return
    lastViewedJob.value = activeJob.value
    archive()
  }

  function archive(): void {
    const job = activeJob.value
    if (!job) return
    const keyOf = ({ job_id, client_job_id }: OptimizationJob) => job_id || client_job_id
    // Another tab may have added to it.
    const history = loadHistory()
    // Skips a job that is already there, for instance archived by another tab. The full reply is
    // dropped from the entry, while the result stays on it.
    if (!history.some((known) => keyOf(known) === keyOf(job))) {
      saveHistory([{ ...job, response: null, acknowledged: true }, ...history])
    }
    activeJob.value = null
    forgetJob(job)
  }

  function saveHistory(history: OptimizationJob[]): void {
    jobHistory.value = history
    persistHistory(history)
  }

  /** The user or the gateway has said what becomes of a result. */
  function recordDecision(jobId: string, decision: Acceptance): void {
    const decided = (job: OptimizationJob) =>
      job.job_id === jobId ? withDecision(job, decision) : job
    // Archiving comes first, so that the job is in lastViewedJob and in the stored history when
    // the decision is written to both.
    if (activeJob.value?.job_id === jobId) acknowledgeAndArchive()
    lastViewedJob.value = lastViewedJob.value && decided(lastViewedJob.value)
    saveHistory(loadHistory().map(decided))
  }

  // Another tab may have started a job, shown its end or decided on its result.
  useEventListener(window, 'storage', ({ key }) => {
    if (key === JOB_HISTORY_KEY) jobHistory.value = loadHistory()
    // A running job here takes precedence over whatever another tab has stored.
    if (key === ACTIVE_JOB_KEY && !isRunning.value) joinJob(loadPersistedJob())
  })

  function joinJob(job: OptimizationJob | null): void {
    // Only jobs with a job_id can match. A start that this tab took for lost has none, so that job
    // can still be joined, while one given up here is not taken up again.
    const hasEndedHere = [activeJob.value, ...jobHistory.value].some(
      (known) => known?.job_id && known.job_id === job?.job_id,
    )
    if (job?.status === 'running' && job.job_id && !hasEndedHere) resumePersistedJob()
  }

  /** The job keeps its notice until its result is on the screen. */
  function openJobFromNotice(): void {
    if (activeJob.value) focusResultsRequested.value = true
  }

  function clearFocusResultsRequest(): void {
    focusResultsRequested.value = false
  }

  // Stopping empties activeJob directly instead of archiving it. The stored copy remains, and
  // resumePersistedJob finds it at the next sign-in.
  bindToSession('optimizer', {
    stop() {
      stopPolling()
      caller = undefined
      showBackgroundPrompt.value = false
      focusResultsRequested.value = false
      activeJob.value = null
    },
    clear() {
      lastViewedJob.value = null
      jobHistory.value = []
    },
  })

  return {
    activeJob,
    lastViewedJob,
    jobHistory,
    showBackgroundPrompt,
    focusResultsRequested,
    isProgressKnown: polls.isProgressKnown,
    strategyChanges,
    isRunning,
    hasStickyJobNotice,
    startOptimizeJob,
    resumePersistedJob,
    continueInBackground,
    keepWatching,
    dismissBackgroundPrompt,
    giveUpJob,
    recordDecision,
    openJobFromNotice,
    dismissStickyNotice,
    acknowledgeAndArchive,
    clearFocusResultsRequest,
  }
})

function kickoffFailure(cause: unknown): string {
  // Where the job may have started all the same, the text says so: a 504 gives UNANSWERED, while a
  // 422 shows the gateway's own reason.
  if (isStillPossible(cause)) return UNANSWERED
  const fallback = 'Optimization request failed'
  return sanitizeOptimizerError(failureText(cause, fallback), fallback)
}
