/*
 * Keeps one assistant conversation for each pair and puts that of the charted pair on show.
 * Questions go to the strategy assistant together with a description of the pair's current test,
 * while two watchers add the outcome of tests unasked: results once the chart has its candles,
 * failures without that wait. Both watchers share the set of keys already told, so an outcome is
 * announced once however often it returns to sight.
 */
import { effectScope, shallowRef, watch } from 'vue'
import { createLogger } from '@/core/utils/logger'
import { failureText } from '@/core/utils/requestError'
import { timeframeSeconds } from '@/core/utils/timeframes'
import { useChat, type Chat } from '@/features/assistant/composables/useChat'
import { askStrategyAssistant } from '@/features/assistant/utils/askStrategyAssistant'
import { useChartSurface } from '@/features/charting/composables/useChartSurface'
import { useBacktestDataAndLogic } from '../stores/backtestStore'
import { announceResults, describeTests, WELCOME } from '../utils/backtestChat'
import { tradesInSight } from '../utils/tradeMarkers'
import { useChartBacktest } from './useChartBacktest'

const log = createLogger('BacktestChat')

/** A conversation about the tests on a chart, which tells by itself how each of them ended. */
export function useBacktestChat(onResults: () => void) {
  const { instrument, timeframe, backtestResults, backtestFailure, currentRun } = useChartBacktest()
  const store = useBacktestDataAndLogic()
  const { candleSeries } = useChartSurface()

  // Owns the effects of all conversations, including those opened later from the watcher below, so
  // that they end together with the surrounding scope.
  const scope = effectScope()
  /** By pair; answers also come while another one is on show. */
  const chats = new Map<string, Chat>()
  // Calls chatOf at once, so scope and chats have to be set up before this line.
  const chat = shallowRef(chatOf(instrument.value))
  watch(instrument, (pair) => (chat.value = chatOf(pair)))

  function chatOf(pair: string): Chat {
    const known = chats.get(pair)
    if (known) return known
    const opened = scope.run(() => useChat({ ask, failureText: apology }))!
    opened.addMessage('ai', WELCOME)
    chats.set(pair, opened)
    return opened
  }

  async function ask(message: string): Promise<string> {
    // Held on to across the wait, because a newer test can replace it before the answer arrives.
    const discussed = backtestResults.value
    const context = describeTests({
      instrument: instrument.value,
      timeframe: timeframe.value,
      results: discussed,
      failure: backtestFailure.value,
      running: currentRun.value,
    })
    const answer = await askStrategyAssistant(
      { message, session_id: 'backtest_chat', forex_context: context },
      { noAnswer: 'I received your message but could not generate a response.' },
    )
    // Compared by identity: the answer gets its prefix when the store no longer holds the very
    // results it was asked about.
    const isOld = discussed !== null && !store.backtestResults.includes(discussed)
    return isOld ? `About the results before: ${answer}` : answer
  }

  function apology(error: unknown): string {
    log.warning('Chat error:', error)
    return `Sorry, I encountered an error: ${failureText(error, 'Unknown error')}. Please try again.`
  }

  // The same result comes into sight again whenever the user returns to its pair.
  const told = new Set<number>()
  const isNews = (run: { key: number } | null): boolean => {
    if (!run || told.has(run.key)) return false
    told.add(run.key)
    return true
  }

  watch(
    // Only with its candles the chart knows which trades it shows.
    () => {
      const { isLoading, candles } = candleSeries.value
      return isLoading || !candles.length ? null : backtestResults.value
    },
    (results) => {
      // While candles load, the source gives null and the key stays untold, so the announcement
      // comes later instead of getting lost.
      if (!results || !isNews(results)) return
      const { candles, timeframe } = candleSeries.value
      const plotted = tradesInSight(results.trades, candles, timeframeSeconds(timeframe))
      chat.value.addMessage('ai', announceResults(results, plotted.length))
      onResults()
    },
    // A replay ends with the result, which brings all candles back first.
    { immediate: true, flush: 'post' },
  )
  watch(
    backtestFailure,
    (failure) => {
      if (isNews(failure)) chat.value.addMessage('ai', `Backtest Error: ${failure?.error}`)
    },
    { immediate: true },
  )

  return { chat, instrument, backtestResults, currentRun }
}
