/** One message to an assistant, with what the sending screen shows. */
export interface ChatRequest {
  message: string
  session_id?: string
  use_tools?: boolean
  forex_context?: unknown
}
