import { apiClient } from '@/core/services/api/client'
import type { ChatRequest } from '@/core/types/chat'
import { replyText, type ReplyReading } from './replyText'

/** Asks the assistant that knows strategies and their tests, and resolves with its words. */
export async function askStrategyAssistant(
  request: ChatRequest,
  { noAnswer = 'No response received.', ...reading }: ReplyReading & { noAnswer?: string } = {},
): Promise<string> {
  const { data } = await apiClient.post<unknown>('/api/v1/strategy/chat', {
    ...request,
    use_tools: false,
  })
  return replyText(data, reading) ?? noAnswer
}
