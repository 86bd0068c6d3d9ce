import type { ChatRequest } from '@/core/types/chat'
import { apiClient } from './client'

const CHAT = '/api/v1/assistant/chat'

/** The general assistant, which also runs the platform's tools. */
export const assistantService = {
  async chat(request: ChatRequest): Promise<unknown> {
    return (await apiClient.post<unknown>(CHAT, { ...request, use_tools: true })).data
  },

  async isAvailable(): Promise<boolean> {
    return (await apiClient.get(`${CHAT}/state`)).status === 200
  },
}
