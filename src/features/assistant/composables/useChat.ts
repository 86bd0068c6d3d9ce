import { onScopeDispose, readonly, shallowRef, watch } from 'vue'
import { sessionUserId } from '@/core/session'
import { LatestRequest } from '@/core/utils/latestRequest'

export interface ChatMessage {
  sender: 'user' | 'ai'
  /** As it was written or received, with its tags. */
  text: string
  /** The time of day when it was added. */
  time: string
}

export interface ChatOptions {
  /** Sends one message with what the user looks at now, and resolves with the answer's text. */
  ask: (text: string) => Promise<string>
  /** What the chat says instead of an answer. */
  failureText: (error: unknown, text: string) => string
  opening?: readonly ChatMessage[]
}

const timeOfDay = () => new Date().toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' })

/**
 * A conversation with one of the platform's assistants: one question at a time, and an answer is
 * dropped once the chat was cleared, closed or left by its user.
 */
export function useChat({ ask, failureText, opening = [] }: ChatOptions) {
  const messages = shallowRef<readonly ChatMessage[]>(opening)
  const inputMessage = shallowRef('')
  const isLoading = shallowRef(false)
  const requests = new LatestRequest()

  function addMessage(sender: ChatMessage['sender'], text: string): void {
    messages.value = [...messages.value, { sender, text, time: timeOfDay() }]
  }

  async function sendMessage(written = inputMessage.value): Promise<void> {
    const text = written.trim()
    if (!text || isLoading.value) return
    inputMessage.value = ''
    addMessage('user', text)
    isLoading.value = true
    const isLatest = requests.begin()
    const answer = await ask(text).catch((error: unknown) => failureText(error, text))
    if (!isLatest()) return
    addMessage('ai', answer)
    isLoading.value = false
  }

  function clearChat(firstMessages: readonly ChatMessage[] = opening): void {
    requests.cancel()
    isLoading.value = false
    messages.value = firstMessages
  }

  watch(sessionUserId, () => clearChat())
  onScopeDispose(() => requests.cancel())

  return {
    messages: readonly(messages),
    inputMessage,
    isLoading: readonly(isLoading),
    addMessage,
    sendMessage,
    clearChat,
  }
}

export type Chat = ReturnType<typeof useChat>
