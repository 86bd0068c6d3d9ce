/*
 * Answers a chat message about strategies by picking a function according to the context type in
 * the request. The functions share one signature, taking the message and the context and returning
 * text, so another kind of screen needs only an entry in `answers`.
 */
import { chatBody, type ChatBody } from '../chatRequest'
import type { Area } from '../context'
import { fieldsIn, type Fields } from '../fields'
import { answerOnBacktest } from '../strategyChat/backtestAnswers'
import { answerInEditor } from '../strategyChat/editorAnswers'
import { reviewBacktest } from '../strategyChat/reviewAnswers'

/** The assistant on strategies: it answers from what the request says is on the user's screen. */
const answers: Record<string, (question: string, context: Fields) => string> = {
  strategy_modal: answerInEditor,
  backtest_results_review: reviewBacktest,
  backtesting: answerOnBacktest,
}

export const strategyChat: Area = (app, { requireUser }) => {
  app.post<{ Body: ChatBody }>(
    '/api/v1/strategy/chat',
    { schema: { body: chatBody } },
    (request) => {
      requireUser(request)
      const { message, forex_context } = request.body
      const context = fieldsIn(forex_context)
      // Without a context type the key becomes the text `undefined`, which has no entry, so the
      // backtest answers step in.
      const answer = answers[String(context.context_type)] ?? answerOnBacktest
      return { status: 'success', response: { response: answer(message, context) } }
    },
  )
}
