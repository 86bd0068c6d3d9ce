/*
 * Sends the user's decision on an optimization result to the gateway and records it in the
 * optimizer store once it is confirmed. One decision runs at a time, and what the attempt has to
 * say ends up in a notice tied to the job's id. The store's count of strategy changes goes up
 * after each attempt that was sent, whether it succeeded or not.
 */
import { shallowRef } from 'vue'
import { optimizerService } from '@/core/services/api/optimizer'
import { confirmedValue, type ActionError } from '@/core/utils/actionError'
import { createSingleAction } from '@/core/utils/singleAction'
import { useOptimizerStore } from '@/features/optimizer/stores/optimizerStore'
import type { OptimizationJob } from '@/features/optimizer/utils/optimizationJob'

type Decision = 'accepted' | 'rejected'

interface AcceptanceReply {
  acceptance_status?: string
  message?: string
}

const FAILURES = {
  accepted: 'Failed to accept optimization.',
  rejected: 'Failed to keep base strategy decision.',
}

/** Whether a result replaces the strategy that it started from. */
export function useAcceptance() {
  const store = useOptimizerStore()
  /** What the last attempt has to say, beyond the decision itself. */
  const notice = shallowRef<{ jobId: string; text: string; isFailure: boolean } | null>(null)
  const decision = createSingleAction({
    fallback: 'The decision could not be saved.',
    // An empty reply becomes an empty object, so that decide can read its fields without checking.
    send: async (jobId: string, wanted: Decision) =>
      ((await (wanted === 'accepted'
        ? optimizerService.acceptOptimization(jobId)
        : optimizerService.rejectOptimization(jobId))) ?? {}) as AcceptanceReply,
  })

  async function decide({ job_id: jobId }: OptimizationJob, wanted: Decision): Promise<void> {
    // A job without a gateway id cannot be named in the request. Returning here leaves the earlier
    // notice and the change count as they were.
    if (!jobId || decision.isBusy.value) return
    notice.value = null
    try {
      const reply = await confirmedValue(decision.run(jobId, wanted), {
        failed: FAILURES[wanted],
        unknown:
          'The outcome is unknown: the strategy may have been changed or not. Deciding again does no harm.',
        busy: 'The last decision is still being saved.',
      })
      // Reached only with a confirmed reply, so after a failure the job keeps its previous status.
      // A missing or empty status in the reply is replaced by the decision that was sent.
      store.recordDecision(jobId, {
        strategy_updated: wanted === 'accepted',
        acceptance_status: reply.acceptance_status || wanted,
        acceptance_pending: false,
      })
      if (reply.message) notice.value = { jobId, text: reply.message, isFailure: false }
    } catch (cause) {
      // The failure is shown through the notice and not rethrown, so callers of decide get no
      // rejection for it.
      notice.value = { jobId, text: (cause as ActionError).message, isFailure: true }
    } finally {
      // Also without an answer the strategy may be another one now.
      store.strategyChanges++
    }
  }

  return { isDeciding: decision.isBusy, notice, decide }
}
