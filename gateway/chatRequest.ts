/** What every assistant is asked with. */
export interface ChatBody {
  message: string
  forex_context?: unknown
}

export const chatBody = {
  type: 'object',
  required: ['message'],
  properties: {
    message: { type: 'string', minLength: 1 },
    session_id: { type: 'string' },
    forex_context: { type: 'object' },
  },
}
