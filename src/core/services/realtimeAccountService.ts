/*
 * Polls a broker account's figures and open trades on one timer and calls listeners when the
 * content differs from what they last got. Each start creates a run object, and asynchronous work
 * compares the run it began with to the current one before touching shared state, so replies for a
 * former account are dropped. The two readings proceed independently, but neither overlaps itself
 * within a run. Only account readings affect the failure state; trouble with trades is just
 * logged.
 */
import { computed, shallowRef } from 'vue'
import { bindToSession } from '@/core/session'
import type { AccountData, OpenTrade, TradingActivity } from '@/core/types/accounts'
import { isTimeout, RequestError } from '@/core/utils/requestError'
import { retry } from '@/core/utils/retry'
import { ACCOUNT_SILENCE_MS, requestAccountData } from './api/accounts'
import { brokerGateway } from './api/gateway'
import { requestOpenTrades } from './api/trading'

type AccountCallback = (data: AccountData) => void
type ActivityCallback = (activity: TradingActivity[]) => void

/** One start of the feed. Whatever an earlier start still had under way comes to nothing. */
interface Run {
  accountId: string
  intervalMs: number
  timer?: ReturnType<typeof setInterval>
  /**
   * These flags belong to the run, so a new start need not wait for a request that an old one left
   * open.
   */
  isReadingAccount?: boolean
  isReadingTrades?: boolean
}

const ATTEMPTS = 3
/**
 * With three attempts and two pauses of 800 ms, one reading may last about 76.6 s, far longer than
 * the default interval; ticks that fall within it are skipped.
 */
const ACCOUNT_TIMEOUT_MS = 25_000
const ACCOUNT_RETRY_DELAY_MS = 800
const TRADES_TIMEOUT_MS = 20_000
const TRADES_RETRY_DELAY_MS = 600
const TRADES_LIMIT = 20

/** Keeps one broker account's figures and open trades fresh, and tells who listens what changed. */
export class RealtimeAccountService {
  private run: Run | undefined
  private accountCallbacks: AccountCallback[] = []
  private activityCallbacks: ActivityCallback[] = []
  /**
   * Outlives a stop, so that restarting the same account keeps its data while another account
   * clears it.
   */
  private lastAccountId: string | undefined
  private lastAccountData: AccountData | undefined
  private lastActivityData: OpenTrade[] = []
  /** The data that listeners hold, as text; none when the next reply is news in any case. */
  private deliveredAccount: string | undefined

  /** Counts the good replies, also those that brought nothing new. */
  readonly replies = shallowRef(0)
  /** Why the last reading of the account failed, or that it takes long. */
  readonly failure = shallowRef<unknown>(null)
  /** The figures that listeners hold may be old. */
  readonly hasFailed = computed(() => this.failure.value !== null)

  /**
   * For the account already polled, only the interval may change. Otherwise the old run ends, and
   * the new one reads at once instead of waiting for the first interval.
   */
  readonly startPolling = (accountId: string, intervalMs = 10_000): void => {
    if (this.run?.accountId === accountId) {
      this.adjustInterval(this.run, intervalMs)
      return
    }
    this.stopPolling()
    if (this.lastAccountId !== accountId) this.forgetData()
    this.lastAccountId = accountId
    this.redeliver()
    // Has to precede the tick, because both updates return at once when there is no run.
    this.run = { accountId, intervalMs }
    console.log(`🚀 Starting real-time polling for account ${accountId} (${intervalMs}ms interval)`)
    this.tick()
    this.restartTimer(this.run)
  }

  /**
   * Ends the run but keeps the last data and the listeners. A request still open finds that its
   * run is no longer current and changes nothing.
   */
  readonly stopPolling = (): void => {
    if (!this.run) return
    clearInterval(this.run.timer)
    this.run = undefined
    this.failure.value = null
    console.log('⏹️ Real-time polling stopped')
  }

  /**
   * Hands out the next reply even when it brings nothing new: for a listener who has lost the
   * figures that he was given.
   */
  redeliver(): void {
    // No JSON text equals undefined, so the next account reply passes the comparison.
    this.deliveredAccount = undefined
  }

  onAccountUpdate(callback: AccountCallback): void {
    this.accountCallbacks.push(callback)
  }

  onTradingActivity(callback: ActivityCallback): void {
    this.activityCallbacks.push(callback)
  }

  /**
   * Takes one registration out of each list; a callback that was added twice stays once.
   */
  removeCallback(callback: AccountCallback | ActivityCallback): void {
    this.accountCallbacks = withoutFirst(this.accountCallbacks, callback)
    this.activityCallbacks = withoutFirst(this.activityCallbacks, callback)
  }

  getCurrentAccountData(): AccountData | undefined {
    return this.lastAccountData
  }

  getCurrentTradingActivity(): OpenTrade[] {
    return this.lastActivityData
  }

  isPollingActive(): boolean {
    return this.run !== undefined
  }

  getCurrentAccountId(): string | undefined {
    return this.run?.accountId
  }

  /**
   * Can also be called between ticks. It does nothing without a run or while that run's previous
   * reading is open.
   */
  readonly updateAccountData = async (): Promise<void> => {
    const { run } = this
    if (!run || run.isReadingAccount) return
    run.isReadingAccount = true
    const silence = setTimeout(() => {
      // An error from an earlier reading is more telling than this placeholder, so it is kept.
      if (run === this.run) this.failure.value ??= new Error('No answer yet')
    }, ACCOUNT_SILENCE_MS)
    try {
      const reply = await this.read(run, ACCOUNT_RETRY_DELAY_MS, () =>
        requestAccountData(brokerGateway, run.accountId, ACCOUNT_TIMEOUT_MS),
      )
      // The figures come either wrapped in a data field or bare.
      const data = 'data' in reply ? reply.data : reply
      // Checked before the failure is cleared, or a late reply would wipe out the state of the run
      // that replaced this one.
      if (run !== this.run) return
      this.failure.value = null
      if (!data?.summary) return
      this.takeAccountData(data)
      // Raised after the listeners were called, so whoever watches the counter finds the new
      // figures already handed out.
      this.replies.value++
    } catch (error) {
      if (run !== this.run) return
      this.failure.value = error
      if (isTimeout(error)) console.debug('⏱️ Account update timeout (endpoint slow, will retry)')
      else console.error('Failed to update account data:', ...reasonOf(error))
    } finally {
      // Runs on the early returns as well. A reading flag left set would make this run skip its
      // later ticks.
      clearTimeout(silence)
      run.isReadingAccount = false
    }
  }

  readonly updateTradingActivity = async (): Promise<void> => {
    const { run } = this
    if (!run || run.isReadingTrades) return
    run.isReadingTrades = true
    try {
      const rows = await this.read(run, TRADES_RETRY_DELAY_MS, () =>
        requestOpenTrades(brokerGateway, run.accountId, TRADES_LIMIT, TRADES_TIMEOUT_MS),
      )
      // A missing list counts as no open trades.
      if (run === this.run) this.takeOpenTrades(rows || [])
    } catch (error) {
      if (run !== this.run) return
      if (error instanceof RequestError && error.status === 404) {
        console.debug('ℹ️ Trading activity endpoint not available (404)')
      } else if (isTimeout(error)) {
        console.debug('⏱️ Trading activity update timeout (will retry)')
      } else {
        console.error('Failed to update trading activity:', ...reasonOf(error))
      }
    } finally {
      run.isReadingTrades = false
    }
  }

  /** Subscribers must not go on showing another account's trades until the first reply. */
  forgetData(): void {
    this.lastAccountData = undefined
    // Going through takeOpenTrades tells the listeners about the empty list; an already empty one
    // causes no call. Account listeners are not called.
    if (this.lastActivityData.length > 0) this.takeOpenTrades([])
  }

  private adjustInterval(run: Run, intervalMs: number): void {
    if (run.intervalMs === intervalMs) {
      console.log('🔄 Real-time polling already active for account:', run.accountId)
      return
    }
    console.log(
      `🔁 Adjusting real-time polling interval for ${run.accountId} (${run.intervalMs}ms → ${intervalMs}ms)`,
    )
    run.intervalMs = intervalMs
    this.restartTimer(run)
  }

  private restartTimer(run: Run): void {
    // The new period counts from now: going from 10 s to 5 s, 8 s after the last tick, puts the
    // next one 5 s ahead.
    clearInterval(run.timer)
    run.timer = setInterval(() => this.tick(), run.intervalMs)
  }

  private tick(): void {
    // Neither promise is awaited, so slow trades do not delay the figures. Both methods catch
    // their request errors themselves.
    void this.updateAccountData()
    void this.updateTradingActivity()
  }

  /**
   * Repeats a request only after a timeout or a 504, and gives up once the run is no longer
   * current; other errors reach the caller on the first attempt.
   */
  private read<T>(run: Run, pause: number, request: () => Promise<T>): Promise<T> {
    return retry(request, {
      attempts: ATTEMPTS,
      pauseMs: () => pause,
      isRetryable: (error) =>
        isTimeout(error) || (error instanceof RequestError && error.status === 504),
      isWanted: () => run === this.run,
    })
  }

  private takeAccountData(data: AccountData): void {
    const text = JSON.stringify(data)
    if (text === this.deliveredAccount) return
    // Stored before the listeners run, so a redeliver() called from inside one still holds for the
    // next reply.
    this.deliveredAccount = text
    this.lastAccountData = data
    deliver(this.accountCallbacks, data, 'Error in account update callback:')
    const { balance, equity, unrealized_pnl } = data.summary
    console.log('📊 Account data updated:', { balance, equity, unrealized_pnl })
  }

  private takeOpenTrades(rows: OpenTrade[]): void {
    // Compares the raw rows, so a change in a field that the description leaves out also counts as
    // news.
    if (JSON.stringify(rows) === JSON.stringify(this.lastActivityData)) return
    const activity = rows.map(toTradingActivity)
    // Set before delivery, so a listener that asks for the current trades gets these rows.
    this.lastActivityData = rows
    deliver(this.activityCallbacks, activity, 'Error in activity update callback:')
    console.log('📈 Trading activity updated:', activity.length, 'trades')
  }
}

/**
 * Falls back field by field: a trade without unrealized_pnl but with a realized_pnl of 5 shows 5,
 * and one with neither shows 0.
 */
function toTradingActivity(trade: OpenTrade): TradingActivity {
  return {
    id: trade.trade_id || trade.id,
    type: 'trade',
    instrument: trade.instrument,
    side: trade.side,
    size: trade.current_units || trade.units,
    price: trade.price,
    pnl: trade.unrealized_pnl || trade.realized_pnl || 0,
    time: trade.execution_time || trade.time || trade.open_time,
    status: trade.state || 'open',
  }
}

function deliver<T>(callbacks: ((value: T) => void)[], value: T, failure: string): void {
  // Iterates over a copy, since a listener may register another one meanwhile; the newcomer is
  // first called at the next delivery.
  for (const callback of [...callbacks]) {
    try {
      callback(value)
    } catch (error) {
      console.error(failure, error)
    }
  }
}

function withoutFirst<T>(list: T[], entry: unknown): T[] {
  // An absent entry gives -1, which matches no position, so the list keeps its content. Removing a
  // from [a, b, a] leaves [b, a].
  const index = list.indexOf(entry as T)
  return list.filter((_, other) => other !== index)
}

const reasonOf = (error: unknown) => [
  (error as Error).message,
  error instanceof RequestError ? error.status : undefined,
]

export const realtimeAccountService = new RealtimeAccountService()

// stopPolling is an arrow function field and can be passed bare; forgetData is an ordinary method
// and needs the wrapper to keep its instance.
bindToSession('realtimeAccountService', {
  stop: realtimeAccountService.stopPolling,
  clear: () => realtimeAccountService.forgetData(),
})

export default realtimeAccountService
