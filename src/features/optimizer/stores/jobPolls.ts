import { shallowRef } from 'vue'
import { optimizerService } from '@/core/services/api/optimizer'
import { createLogger } from '@/core/utils/logger'
import { ReplyOrder } from '@/core/utils/replyOrder'
import type { OptimizerStatusReply } from '@/features/optimizer/utils/jobStatus'
import type { OptimizationJob } from '@/features/optimizer/utils/optimizationJob'

const POLL_MS = 2500
const FIRST_POLL_DELAY_MS = 800
/** A gateway that hangs must not take the connections that orders need. */
const MOST_POLLS_AT_ONCE = 2

const log = createLogger('optimizerStore')

/** Asks again and again how the running job goes, and hands over each answer about it. */
export function createJobPolls(
  runningJob: () => OptimizationJob | null,
  take: (reply: OptimizerStatusReply) => void,
) {
  /** Whether the job's progress is as of the last question. */
  const isProgressKnown = shallowRef(true)
  const replies = new ReplyOrder()
  let pollsUnderWay = 0
  let pollTimer: ReturnType<typeof setInterval> | undefined
  let firstPollTimer: ReturnType<typeof setTimeout> | undefined

  function start(): void {
    stop()
    isProgressKnown.value = true
    pollTimer = setInterval(() => void poll(), POLL_MS)
    firstPollTimer = setTimeout(() => void poll(), FIRST_POLL_DELAY_MS)
  }

  function stop(): void {
    clearInterval(pollTimer)
    clearTimeout(firstPollTimer)
  }

  async function poll(): Promise<void> {
    const job = runningJob()
    if (!job?.job_id || pollsUnderWay >= MOST_POLLS_AT_ONCE) return
    const isCurrent = replies.begin()
    pollsUnderWay++
    try {
      const reply = (await optimizerService.optimizerStatus(job.job_id)) as OptimizerStatusReply
      if (!isCurrent() || runningJob()?.client_job_id !== job.client_job_id) return
      isProgressKnown.value = true
      take(reply)
    } catch (cause) {
      log.warning('poll failed', cause)
      if (isCurrent()) isProgressKnown.value = false
    } finally {
      pollsUnderWay--
    }
  }

  return { isProgressKnown, start, stop }
}
