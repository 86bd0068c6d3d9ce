import { watch } from 'vue'
import { createLogger } from '@/core/utils/logger'
import { failureText } from '@/core/utils/requestError'
import { useChat } from '@/features/assistant/composables/useChat'
import { askStrategyAssistant } from '@/features/assistant/utils/askStrategyAssistant'
import { announceResults, buildLeanResults, WELCOME } from '../utils/backtestChat'
import { useChartBacktest } from './useChartBacktest'

const log = createLogger('BacktestChat')

/** A conversation about the tests on a chart, which tells by itself how each of them ended. */
export function useBacktestChat(onResults: () => void) {
  const backtest = useChartBacktest()
  const { backtestResults, backtestFailure, currentRun, tradeHistory } = backtest

  const chat = useChat({
    ask: (message) =>
      askStrategyAssistant(
        { message, session_id: 'backtest_chat', forex_context: describeChart() },
        { noAnswer: 'I received your message but could not generate a response.' },
      ),
    failureText(error) {
      log.warning('Chat error:', error)
      return `Sorry, I encountered an error: ${failureText(error, 'Unknown error')}. Please try again.`
    },
  })

  function describeChart(): object {
    const results = backtestResults.value
    const run = currentRun.value ?? results
    return {
      symbol: backtest.instrument.value,
      timeframe: backtest.timeframe.value,
      context_type: 'backtesting',
      strategy_id: run?.retestStrategyId ?? null,
      strategy_name: run?.retestStrategy?.name ?? null,
      strategy_origin: run?.strategyOrigin ?? null,
      is_running: currentRun.value !== null,
      error: backtestFailure.value?.error ?? null,
      historical_results_enrolled: results !== null,
      strategy_settings: {
        start_date: run?.settings.startDate ?? null,
        end_date: run?.settings.endDate ?? null,
        initial_balance: run?.settings.initialBalance ?? null,
      },
      backtest_results: results && buildLeanResults(results, tradeHistory.value),
    }
  }

  chat.addMessage('ai', WELCOME)

  // The same result comes into sight again whenever the user returns to its pair.
  const told = new Set<number>()
  const isNews = (run: { key: number } | null): boolean => {
    if (!run || told.has(run.key)) return false
    told.add(run.key)
    return true
  }

  watch(
    backtestResults,
    (results) => {
      if (!results || !isNews(results)) return
      const tradeCount = tradeHistory.value.length || (results.totalTrades ?? 0)
      chat.addMessage('ai', announceResults(results, tradeCount))
      onResults()
    },
    { immediate: true },
  )
  watch(
    backtestFailure,
    (failure) => {
      if (isNews(failure)) chat.addMessage('ai', `Backtest Error: ${failure?.error}`)
    },
    { immediate: true },
  )

  return { chat, backtestResults, currentRun }
}
