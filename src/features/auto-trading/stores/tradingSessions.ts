import { refAutoReset } from '@vueuse/core'
import { computed, readonly, shallowRef, watch } from 'vue'
import { tradingService } from '@/core/services/api/trading'
import { rememberSession } from '@/core/session'
import { ActionError } from '@/core/utils/actionError'
import { outlastDoubleClick } from '@/core/utils/doubleClick'
import { createLogger } from '@/core/utils/logger'
import { createReading } from '@/core/utils/reading'
import { isOutcomeUnknown, isStillPossible } from '@/core/utils/requestError'
import { dataOf, isConfirmed, reasonOf, refusalOf } from '../utils/replies'
import { readSessions, type AutoTradingSession } from '../utils/sessions'

/** The list of sessions can lag behind what the gateway has just done. */
const CHECKS = 3
const CHECK_PAUSE_MS = 1200
const LIST_TIMEOUT_MS = 15_000
const SETTLING_MS = 3000

/** When neither the answer nor the list could tell. */
const UNKNOWN =
  'No answer came: the session may be trading. Look at your sessions before you go on.'

const log = createLogger('autoTradingStore')

interface OneSessionChange {
  send: (sessionId: string | null) => Promise<unknown>
  /** Whether the list shows it; a session that has ended isn't there any more. */
  isDone: (session: AutoTradingSession | undefined) => boolean
  failed: string
  consequence: string
}

interface SessionChange<T> {
  send: () => Promise<unknown>
  /** Whether the list shows that it has happened. */
  isDone: (sessions: readonly AutoTradingSession[], reply: unknown) => boolean
  failed: string
  /** What that means, where the gateway gives no reason. */
  consequence: string
  /** After silence it can still begin, when nobody looks any more. */
  startsTrading: boolean
  read?: (reply: unknown) => T
}

/** What can be done to one session that runs or is paused. */
const changes = {
  stop: {
    send: (id) => tradingService.stopSession(id),
    isDone: (session) => session === undefined,
    failed: 'Failed to stop auto trading',
    consequence: 'The session is still running.',
  },
  pause: {
    send: (id) => tradingService.pauseSession(id),
    isDone: (session) => session?.status !== 'running',
    failed: 'Failed to pause trading',
    consequence: 'The session is still running.',
  },
  resume: {
    send: (id) => tradingService.resumeSession(id),
    isDone: (session) => session?.status === 'running',
    failed: 'Failed to resume trading',
    consequence: 'The session is still paused.',
  },
} satisfies Record<string, OneSessionChange>

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/**
 * The user's automated sessions. What runs is always read from the gateway's list, never concluded
 * from an answer: money trades here while nobody looks.
 */
export function useTradingSessions() {
  const list = createReading({
    read: async () => readSessions(await tradingService.getSessions()),
    fallback: 'Your trading sessions could not be read.',
    timeoutMs: LIST_TIMEOUT_MS,
  })
  const activeSessions = computed(() => list.data.value ?? [])
  /** The list on display is the newest there is. Until then nobody may start another session. */
  const areSessionsKnown = computed(() => list.readAt.value !== null && list.error.value === null)
  const isEnabled = computed(() => activeSessions.value.length > 0)
  const isPaused = computed(
    () => isEnabled.value && activeSessions.value.every(({ status }) => status === 'paused'),
  )

  /**
   * Where "Stop" was, "Start" appears, also when a session has ended by itself: until it is true
   * again, a press was still meant to stop.
   */
  const hasSettled = refAutoReset(true, SETTLING_MS)
  watch(
    () => activeSessions.value.filter(({ status }) => status === 'running').length,
    (count, former) => {
      if (count < former) hasSettled.value = false
    },
    { flush: 'sync' },
  )

  const chosenSessionId = shallowRef<string | null>(null)
  /** What stop, pause and resume act on when nobody names a session. */
  const currentSessionId = computed({
    get: () => {
      const ids = activeSessions.value.map(({ id }) => id)
      return ids.find((id) => id === chosenSessionId.value) ?? ids[0] ?? null
    },
    set: (id) => (chosenSessionId.value = id),
  })

  const error = shallowRef<string | null>(null)
  const running = shallowRef<{ name: string; end: Promise<unknown> }>()
  const isLoading = computed(() => running.value !== undefined)
  const isStarting = computed(() => running.value?.name === 'start')
  const canResume = computed(() => !isLoading.value && hasSettled.value)

  /**
   * One change at a time: the same one asked for again is joined, another one is refused. A switch
   * must not be thrown back by the second click of a double click.
   */
  function once<T>(name: string, change: () => Promise<T>): Promise<T> {
    if (running.value?.name === name) return running.value.end as Promise<T>
    if (running.value) {
      return Promise.reject(new ActionError('Another change is still under way.', 'busy'))
    }
    error.value = null
    const own = { name, end: outlastDoubleClick(change()) }
    running.value = own
    const finish = () => {
      if (running.value === own) running.value = undefined
    }
    own.end.then(finish, finish)
    return own.end
  }

  async function apply<T>(change: SessionChange<T>): Promise<T> {
    const isSameSession = rememberSession()
    let reply: unknown
    let failure: unknown
    try {
      reply = await change.send()
      if (!isConfirmed(reply)) failure = refusalOf(reply, change.consequence)
    } catch (cause) {
      failure = cause
    }
    // Nobody is to be told how another user's action ended.
    if (!isSameSession()) return new Promise(() => {})
    const isRefused = failure !== undefined && !isOutcomeUnknown(failure)
    const isDone = await check((sessions) => change.isDone(sessions, reply), isRefused ? 1 : CHECKS)
    if (!isSameSession()) return new Promise(() => {})
    if (isDone || (isDone === null && !failure)) {
      return (change.read ?? (dataOf as (reply: unknown) => T))(reply)
    }
    const isUnknown =
      isDone === null ? !isRefused : change.startsTrading && isStillPossible(failure)
    error.value = isUnknown ? UNKNOWN : reasonOf(failure, change.failed)
    log.error(change.failed, error.value)
    throw isUnknown
      ? new ActionError(UNKNOWN, 'unknown')
      : new ActionError(reasonOf(failure, change.consequence), 'refused')
  }

  /** What the list says; null when it can't be read. */
  async function check(
    isDone: (sessions: readonly AutoTradingSession[]) => boolean,
    attempts: number,
  ): Promise<boolean | null> {
    let answer: boolean | null = null
    for (let attempt = 1; attempt <= attempts; attempt++) {
      if (await list.refreshAnew()) answer = isDone(activeSessions.value)
      if (answer) return true
      if (attempt < attempts) await wait(CHECK_PAUSE_MS)
    }
    return answer
  }

  function change(name: keyof typeof changes, sessionId?: string | null): Promise<unknown> {
    const { send, isDone, failed, consequence } = changes[name]
    // Pausing one that is paused already would leave another one trading.
    const open = activeSessions.value.filter((session) => !isDone(session))
    const meant = open.find(({ id }) => id === currentSessionId.value) ?? open[0]
    const target = sessionId ?? meant?.id ?? currentSessionId.value
    return once(`${name} ${target}`, () =>
      apply({
        send: () => send(target),
        isDone: (sessions) =>
          target === null
            ? sessions.every(isDone)
            : isDone(sessions.find(({ id }) => id === target)),
        failed,
        consequence,
        startsTrading: name === 'resume',
      }),
    )
  }

  async function getActiveSessions(): Promise<readonly AutoTradingSession[]> {
    await list.refresh()
    return activeSessions.value
  }

  return {
    activeSessions,
    areSessionsKnown,
    sessionsError: list.error,
    sessionsReadAt: list.readAt,
    isReadingSessions: list.isLoading,
    currentSessionId,
    isEnabled,
    isPaused,
    isActive: computed(() => isEnabled.value && !isPaused.value),
    hasSettled: readonly(hasSettled),
    isLoading,
    isStarting,
    canResume,
    error,
    once,
    apply,
    refreshSessions: list.refresh,
    rereadSessions: list.refreshAnew,
    getActiveSessions,
    loadActiveSessions: async () => void (await list.refresh()),
    refreshStatus: async () => void (await list.refresh()),
    stopAutoTrading: (sessionId?: string | null) => change('stop', sessionId),
    pauseTrading: (sessionId?: string | null) => change('pause', sessionId),
    resumeTrading: (sessionId?: string | null) => change('resume', sessionId),
    /** Its answer is for nobody any more, and must not keep the user from stopping what runs. */
    forgetChange: () => (running.value = undefined),
    resetSessions() {
      list.reset()
      chosenSessionId.value = null
      error.value = null
    },
  }
}

export type TradingSessions = ReturnType<typeof useTradingSessions>
