/*
 * Keeps the broker's open positions and recently closed trades for the selected live account, and
 * closes a position on request. Polling, a change of account and direct calls all go through
 * `loadPairings` into one `reading`, from which `pairings` is derived; the demo account sends no
 * request and shows empty lists. A close is judged by the broker's reply and by that same list.
 * Once it is confirmed, the list is read anew and the caller's `onClosed` runs.
 */
import { computed, shallowRef, watch } from 'vue'
import { tradingService } from '@/core/services/api/trading'
import { ActionError, confirmedValue } from '@/core/utils/actionError'
import { createKeyedActions } from '@/core/utils/keyedActions'
import { Poller } from '@/core/utils/poller'
import { createReading } from '@/core/utils/reading'
import { isRecord } from '@/core/utils/records'
import { useAccountManagementStore } from '@/features/accounts/stores/accountManagementStore'
import { carryOut } from '@/features/trading/stores/tradeOutcome'
import { requireClosed } from '@/features/trading/utils/orderReply'
import { withOwnKeys } from '../utils/tradeActivity'
import { readTrade, type TradeRecord } from '../utils/tradeRecord'

const POLL_MS = 4000
const SLOW_POLL_MS = 20_000
const TIMEOUT_MS = 20_000
const FAILURE = 'Positions couldn’t be loaded. Service may be slow — try Refresh or Retry.'

interface Pairings {
  positions: readonly TradeRecord[]
  closed_trades: readonly TradeRecord[]
}

const nothing: Pairings = { positions: [], closed_trades: [] }

function readPairings(reply: unknown): Pairings {
  // A reply that has no `success` field is accepted; only an explicit false counts as a failure.
  if (!isRecord(reply) || reply.success === false) throw new Error(FAILURE)
  // A list that is missing or no array counts as empty, and entries that are no records are
  // dropped, so one odd row doesn't fail the whole reading.
  const rows = (list: unknown) => (Array.isArray(list) ? (list as unknown[]).filter(isRecord) : [])
  return {
    positions: rows(reply.positions).map((row, index) => readTrade(row, index, { state: 'open' })),
    closed_trades: withOwnKeys(
      rows(reply.closed_trades).map((row, index) => readTrade(row, index, { state: 'closed' })),
    ),
  }
}

/**
 * What the broker says about the account on display: its open positions and the trades closed
 * lately, each with the strategy behind it. Another account's rows are never among them.
 */
export function useBrokerPairings(onClosed: () => Promise<unknown>) {
  const accounts = useAccountManagementStore()
  /** Null for the demo account, which no broker knows. */
  const liveAccount = computed(() =>
    accounts.isDemoAccount ? null : accounts.selectedAccount || null,
  )

  const reading = createReading({
    read: async () => readPairings(await tradingService.getPairings(liveAccount.value!, 100)),
    fallback: FAILURE,
    subject: () => liveAccount.value,
    timeoutMs: TIMEOUT_MS,
  })
  // Data still held by the reading is hidden as soon as no live account is selected.
  const pairings = computed(() => (liveAccount.value && reading.data.value) || nothing)
  const polling = new Poller({ name: 'Broker pairings', intervalMs: POLL_MS, poll: loadPairings })

  async function loadPairings(): Promise<boolean> {
    // True although nothing was read: without a live account there is nothing to load, which is no
    // failure.
    if (!liveAccount.value) return true
    const isRead = await reading.refresh()
    // After a failed reading the interval grows from 4 to 20 seconds; the first one that succeeds
    // brings it back to 4.
    polling.setInterval(reading.error.value === null ? POLL_MS : SLOW_POLL_MS)
    return isRead
  }

  watch(liveAccount, () => {
    // While nobody polls, a change of account sends no request.
    if (polling.isActive) void loadPairings()
  })

  /** What there is to say while a close goes without an answer. */
  const closingNote = shallowRef<string | null>(null)
  const closing = createKeyedActions({
    send: (_key: string, accountId: string, position: TradeRecord) => {
      const tradeId = closingId(position)
      const isOpen = () => pairings.value.positions.some(({ key }) => key === position.key)
      // Absence proves a close only for a position that was listed before: listed, then gone
      // counts as done, but never listed and still absent doesn't.
      const wasOpen = isOpen()
      return carryOut(
        {
          connectedId: () => liveAccount.value,
          refresh: reading.refreshAnew,
          setError: (text) => (closingNote.value = text),
        },
        accountId,
        {
          texts,
          request: async () =>
            requireClosed(await tradingService.closeTrade(accountId, tradeId), position.units),
          isDone: () => wasOpen && !isOpen(),
        },
      )
    },
    fallback: 'Failed to close trade',
  })

  /** Resolves once the position is known to be closed. */
  async function closeOpenPosition(position: TradeRecord): Promise<unknown> {
    // Taken once, so the close goes to the account selected at this moment, even if another is
    // chosen while it runs.
    const accountId = liveAccount.value
    if (!accountId) throw new ActionError('Select a live account before closing a trade', 'refused')
    closingNote.value = null
    const reply = await confirmedValue(closing.run(position.key, accountId, position), texts)
    // Neither is awaited: the close is already confirmed, and the caller needn't wait for the
    // lists to catch up.
    void reading.refreshAnew()
    void onClosed()
    return reply
  }

  return {
    pairings,
    pairingsLoading: reading.isLoading,
    pairingsError: computed(() => (reading.error.value === null ? null : FAILURE)),
    pairingsReadAt: reading.readAt,
    loadPairings,
    closeOpenPosition,
    closingNote,
    acquirePairingsPolling: () => polling.acquire(),
    releasePairingsPolling: () => polling.release(),
    stopPairings: () => polling.stop(),
    // Polling isn't touched here; `stopPairings` ends it.
    resetPairings() {
      reading.reset()
      closing.reset()
    },
  }
}

const texts = {
  failed: 'Failed to close trade',
  unknown: 'The position may still be open. Look at it before you try again.',
  busy: 'The position is already being closed.',
}

/** The broker also closes a pair's whole side; a guess at the side could close the wrong one. */
function closingId({ tradeId, instrument, side }: TradeRecord): string {
  // The trade's own id comes first. Without it, an instrument `EUR_USD` with the side `long` would
  // give `EUR_USD_long`; if either is missing too, this throws and no request is sent.
  if (tradeId) return tradeId
  if (instrument && side) return `${instrument}_${side}`
  throw new ActionError('Missing trade id for this position', 'refused')
}
