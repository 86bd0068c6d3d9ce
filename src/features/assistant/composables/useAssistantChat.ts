/*
 * Joins the generic chat to the gateway's assistant. A question goes through useChat to ask, which
 * adds the chosen market and the current page, and the reply comes back as readable text.
 * Alongside, a connection check and successful replies share one online flag. The composable
 * greets the user and starts that check as soon as it is called.
 */
import { readonly, shallowRef } from 'vue'
import { assistantService } from '@/core/services/api/assistant'
import { createLogger } from '@/core/utils/logger'
import { useAuthStore } from '@/features/auth/stores/authStore'
import { useMarketStore } from '@/features/market-data/stores/marketStore'
import { formatAssistantText } from '../utils/formatAssistantText'
import { replyText } from '../utils/replyText'
import { useChat } from './useChat'

/** What the user is looking at, as screens without routes describe it. */
export interface PageContext {
  /** As the user knows it: "Watchlist". */
  page: string
  [detail: string]: unknown
}

const NO_ANSWER = "I received your message but couldn't generate a response. Please try again."

const log = createLogger('AssistantChat')
const isCommand = (text: string) => text.startsWith('/')

/** The general assistant: free questions and slash commands, which the gateway interprets. */
export function useAssistantChat(pageContext: () => PageContext | null) {
  const auth = useAuthStore()
  const market = useMarketStore()
  /** Null until the assistant has been asked. */
  const isOnline = shallowRef<boolean | null>(null)

  // Built anew for each question, so it follows the user to another page or pair.
  function buildForexContext(): object {
    const context = pageContext()
    const page = context?.page || 'the app'
    // The order matters: a symbol or timeframe given by the page replaces the market store's,
    // while the hint comes last and can't be replaced.
    return {
      symbol: market.selectedPair,
      timeframe: market.selectedTimeframe,
      ...context,
      assistance_hint: `User is viewing: ${page}. Prefer answers relevant to this screen.`,
    }
  }

  const chat = useChat({
    async ask(message) {
      const reply = await assistantService.chat({
        message,
        session_id: isCommand(message) ? 'command_chat' : 'natural_language_chat',
        forex_context: buildForexContext(),
      })
      // Throwing sends a null reply down useChat's failure path. A reply that merely lacks words
      // still counts as online and shows NO_ANSWER.
      if (reply === null) throw new Error('The reply is empty.')
      isOnline.value = true
      return formatAssistantText(replyText(reply) ?? NO_ANSWER)
    },
    failureText(error, message) {
      log.warning('The assistant did not answer:', error)
      const kind = isCommand(message) ? 'command' : 'message'
      return `I'm sorry, I encountered an error processing your ${kind}: "${message}". Please try again or contact support if the issue persists.`
    },
  })

  function welcome(): void {
    const page = pageContext()?.page || 'the app'
    chat.addMessage(
      'ai',
      `Hello! I'm your AI trading assistant. You're currently on ${page}. Ask me about this screen, market analysis, strategies, signals, or performance.`,
    )
  }

  // Replaces the chat's own clearChat for callers, since that one drops a pending answer but
  // leaves the list without a greeting.
  function clearChat(): void {
    chat.clearChat()
    welcome()
  }

  async function checkConnectionStatus(): Promise<void> {
    // Without a signed-in user the service isn't called, and a failed check counts as offline
    // instead of rejecting, as nobody awaits this promise.
    const isAvailable =
      auth.isAuthenticated &&
      (await assistantService.isAvailable().catch((error: unknown) => {
        log.warning('Connection check failed:', error)
        return false
      }))
    // An answer that came meanwhile knows better.
    isOnline.value ??= isAvailable
  }

  welcome()
  void checkConnectionStatus()

  return { chat, isOnline: readonly(isOnline), clearChat }
}
