import { computed, shallowRef, watch } from 'vue'
import { useOptimizerStore } from '@/features/optimizer/stores/optimizerStore'
import type { OptimizationJob } from '@/features/optimizer/utils/optimizationJob'

/** The job whose result is on the screen: one from the history, or else the latest. */
export function useShownJob() {
  const store = useOptimizerStore()
  const openedId = shallowRef<string | null>(null)

  const latestJob = computed(() => {
    const { activeJob, lastViewedJob, isRunning } = store
    return activeJob && !isRunning ? activeJob : lastViewedJob
  })
  /** The history knows what was decided on a result, in whatever tab. */
  const shownJob = computed(() => {
    const id = openedId.value ?? latestJob.value?.client_job_id
    return store.jobHistory.find(({ client_job_id }) => client_job_id === id) ?? latestJob.value
  })

  const showLatestJob = () => (openedId.value = null)
  const openJob = (job: OptimizationJob) => (openedId.value = job.client_job_id)

  watch(() => store.isRunning, showLatestJob)

  return { shownJob, openJob, showLatestJob }
}
