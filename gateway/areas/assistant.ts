/*
 * Answers chat messages from the user's account, the market and the fields sent along as context.
 * Each reply is held back for a moment, so the page has a time of waiting to show.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { answerInGeneral } from '../assistant/answerInGeneral'
import { createUserBroker } from '../broker/userBroker'
import { chatBody, type ChatBody } from '../chatRequest'
import type { Area } from '../context'
import { fieldsIn } from '../fields'

const ANSWERING_MS = 900

export const assistant: Area = (app, gateway) => {
  const { market, now, requireUser } = gateway
  const broker = createUserBroker(gateway)

  app.get('/api/v1/assistant/chat/state', (request) => {
    requireUser(request)
    return { status: 'ready' }
  })

  app.post<{ Body: ChatBody }>(
    '/api/v1/assistant/chat',
    { schema: { body: chatBody } },
    async (request) => {
      // The user is checked before the wait, so a stranger is turned away at once. A missing
      // account does not stop the answer.
      const account = broker.connectedAccount(requireUser(request))
      const { message, forex_context: context } = request.body
      await wait(ANSWERING_MS)
      // The time is read after the wait and so belongs to the moment of the reply.
      const desk = { market, broker, account, now: now() }
      return { response: { response: answerInGeneral(message, fieldsIn(context), desk) } }
    },
  )
}
