/*
 * Takes a backtest from request to outcome over a socket, holding at most one job in currentJob.
 * startBacktest checks and sends the request, and incoming frames move the status on. Completion,
 * failure, cancelling and disconnecting all leave through end, which clears the job and reports
 * it, so a run that began is reported as ended at most once.
 */
import { shallowRef } from 'vue'
import { notify } from '@/core/composables/useNotification'
import { sessionUserId } from '@/core/session'
import { emitter, type AppEvents } from '@/core/utils/emitter'
import { isRecord } from '@/core/utils/records'
import {
  failedCard,
  type BacktestResultCard,
} from '@/features/strategy/utils/backtest/backtestResult'
import { readOutcome } from '@/features/strategy/utils/backtest/performBacktest'
import { toChartBacktestRequest, type ChartBacktestRun } from '../utils/chartBacktestRun'
import { problemIn, readJobReport, toJobPayload, type JobProgress } from '../utils/jobMessages'
import { JobSocket } from '../utils/jobSocket'

export interface BacktestJob {
  id: string
  run: ChartBacktestRun
  /** "SUBMITTING" until the engine answers. */
  status: 'CONNECTING' | 'SUBMITTING' | JobProgress
}

interface RunEvents {
  began: (run: ChartBacktestRun) => void
  /** Without a result the run was given up. */
  ended: (run: ChartBacktestRun, result: BacktestResultCard | null) => void
}

const NOTICES = new Map<unknown, keyof AppEvents>([
  ['strategy_details', 'strategy-details-updated'],
  ['strategy_saved', 'strategy-saved-updated'],
  ['strategy_deleted', 'strategy-deleted-updated'],
])

/** Runs that the engine carries out as jobs, one at a time, while a socket tells how they go. */
export function useBacktestJobs({ began, ended }: RunEvents) {
  // Replaced as a whole on each change, since a shallowRef doesn't notice changes inside the job.
  const currentJob = shallowRef<BacktestJob | null>(null)
  const socket = new JobSocket({
    received: handleWebSocketMessage,
    closed(reason) {
      // While connecting, startBacktest learns of a problem from socket.open itself; a loss after
      // that ends the job, even if the socket comes back.
      if (currentJob.value?.status !== 'CONNECTING') fail(reason)
    },
  })

  /** Resolves once the engine was asked, or could not be. */
  async function startBacktest(run: ChartBacktestRun): Promise<void> {
    if (currentJob.value) {
      const text = 'A backtest is already in progress.'
      return notify({ type: 'warn', title: 'Already Running', text })
    }
    const job: BacktestJob = { id: crypto.randomUUID(), run, status: 'CONNECTING' }
    // Set before the first wait, so that a second call is refused from here on.
    currentJob.value = job
    began(run)
    const request = toChartBacktestRequest(run, sessionUserId.value)
    // A request with a problem never gets as far as opening the socket.
    const problem = problemIn(request) ?? (await socket.open())
    // The job may have been cancelled during the wait, and another may have taken its place;
    // comparing the objects tells both.
    if (currentJob.value !== job) return
    if (problem) return fail(problem)
    currentJob.value = { ...job, status: 'SUBMITTING' }
    const payload = toJobPayload(request, job.id)
    if (!socket.send({ type: 'run_backtest', payload })) fail('Failed to send backtest request.')
  }

  function cancelBacktest(): void {
    const job = currentJob.value
    if (!job) return
    // The engine knows nothing of it yet.
    if (job.status === 'CONNECTING') return end(null)
    // The job is given up only if the request went out; otherwise it goes on and its result still
    // counts.
    if (socket.send({ type: 'cancel_backtest', client_job_id: job.id })) {
      end(null)
      notify({ type: 'info', title: 'Cancellation Sent' })
    } else {
      const text = 'Could not send cancellation request.'
      notify({ type: 'error', title: 'Cancellation Failed', text })
    }
  }

  function disconnectWebSocket(notifyUser = false): void {
    socket.close()
    if (notifyUser) fail('Connection closed by client during run.')
    else end(null)
  }

  function handleWebSocketMessage(frame: unknown): void {
    let message: unknown
    try {
      message = JSON.parse(String(frame))
    } catch {
      const text = 'Received an unparseable message from the server.'
      return notify({ type: 'error', title: 'WebSocket Message Error', text })
    }
    if (!isRecord(message)) return
    const notice = NOTICES.get(message.type)
    if (message.type === 'ping') socket.send({ type: 'pong' })
    else if (notice) emitter.emit(notice, message.payload || message)
    else if (message.client_job_id === currentJob.value?.id) follow(message)
  }

  function follow(reply: Record<string, unknown>): void {
    const job = currentJob.value
    const report = readJobReport(reply)
    // Without a job, a message lacking an id gets here too, as undefined equals undefined; it
    // stops at this line.
    if (!job || !report) return
    // A completed job can still end with a failed card, when its results report an error.
    if (report.status === 'COMPLETED') end(readOutcome(job.run, report.results))
    else if (report.status === 'FAILED') fail(report.error)
    else currentJob.value = { ...job, status: report.status }
  }

  function fail(reason: string): void {
    if (currentJob.value) end(failedCard(currentJob.value.run, reason))
  }

  // Clears the job before reporting it, so that ended can already start the next run and a second
  // call finds nothing to end.
  function end(result: BacktestResultCard | null): void {
    const job = currentJob.value
    currentJob.value = null
    if (job) ended(job.run, result)
  }

  return { currentJob, startBacktest, cancelBacktest, disconnectWebSocket }
}
