import { sessionUserId } from '@/core/session'
import { isRecord } from '@/core/utils/records'
import { savedStorage } from '@/core/utils/storage'
import type { OptimizationJob } from './optimizationJob'

export const ACTIVE_JOB_KEY = 'corvane_optimizer_active_job_v1'
export const JOB_HISTORY_KEY = 'corvane_optimizer_job_history_v1'
const JOB_HISTORY_LIMIT = 30

/** Users of one browser share both keys, so each record says whose it is. */
type StoredJob = OptimizationJob & { owner_id?: string | null }

const isJob = (value: unknown): value is StoredJob =>
  isRecord(value) &&
  Boolean(value.job_id || value.client_job_id) &&
  ['running', 'completed', 'failed'].includes(String(value.status))
const isList = (value: unknown): value is unknown[] => Array.isArray(value)
const isOwn = ({ owner_id }: StoredJob) => owner_id === sessionUserId.value

export function loadPersistedJob(): OptimizationJob | null {
  const job = savedStorage.read(ACTIVE_JOB_KEY, isJob)
  if (job && isOwn(job)) return job
  return readEntries().find((entry) => isOwn(entry) && !entry.acknowledged) ?? null
}

export function persistJob(job: OptimizationJob): void {
  const stored = savedStorage.read(ACTIVE_JOB_KEY, isJob)
  if (stored && !isOwn(stored)) setAside(stored)
  // Another tab may follow a newer job.
  else if (stored && stored.started_at > job.started_at) return
  savedStorage.write(ACTIVE_JOB_KEY, toStored(job))
}

export function forgetJob({ client_job_id }: OptimizationJob): void {
  const stored = savedStorage.read(ACTIVE_JOB_KEY, isJob)
  if (stored?.client_job_id === client_job_id) savedStorage.remove(ACTIVE_JOB_KEY)
}

export function loadHistory(): OptimizationJob[] {
  return readEntries().filter((entry) => isOwn(entry) && entry.acknowledged)
}

export function persistHistory(history: readonly OptimizationJob[]): void {
  writeEntries([...history.map(toStored), ...readEntries().filter((entry) => !isOwn(entry))])
}

/** Somebody else's job makes room for the user's and waits for its owner among the finished ones. */
function setAside(job: StoredJob): void {
  const others = readEntries().filter(
    (entry) => entry.acknowledged || (!isOwn(entry) && entry.owner_id !== job.owner_id),
  )
  writeEntries([job, ...others])
}

const readEntries = () => (savedStorage.read(JOB_HISTORY_KEY, isList) ?? []).filter(isJob)

/** Results are large; a full storage would keep the next sign-in from being saved. */
function writeEntries(entries: StoredJob[]): void {
  const kept = entries.slice(0, JOB_HISTORY_LIMIT)
  while (!savedStorage.write(JOB_HISTORY_KEY, kept) && kept.length) kept.pop()
}

function toStored({ response: _, ...job }: OptimizationJob): StoredJob {
  return { ...job, owner_id: sessionUserId.value }
}
