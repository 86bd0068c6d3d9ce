/*
 * Runs the general assistant's composable without a component, with the service's methods spied
 * on. Each test gets a fresh Pinia, and an effect scope stands in for the component's lifetime.
 * What the user would see is read from the newest message.
 */
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { effectScope, type EffectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { assistantService } from '@/core/services/api/assistant'
import { useAssistantChat, type PageContext } from './useAssistantChat'

let scope: EffectScope

beforeEach(() => {
  setActivePinia(createPinia())
  scope = effectScope()
})
// Stopping the scope runs the chat's dispose hook, which cancels a pending request, and restoring
// the spies keeps one test's replies out of the next.
afterEach(() => {
  scope.stop()
  vi.restoreAllMocks()
})

function open(context: PageContext | null = null) {
  const assistant = scope.run(() => useAssistantChat(() => context))!
  const newest = () => assistant.chat.messages.value.at(-1)?.text
  return { ...assistant, newest }
}

it('sends what the user looks at along with a question', async () => {
  const ask = vi.spyOn(assistantService, 'chat').mockResolvedValue({ response: 'Hi' })
  const { chat, newest } = open({ page: 'Trade', tab: 'trade', screen: 'mobile_app' })
  expect(newest()).toContain("You're currently on Trade.")
  // The text is trimmed before the slash is looked for, so this counts as a command and goes out
  // under the command_chat session.
  await chat.sendMessage(' /signals ')
  expect(ask).toHaveBeenCalledWith({
    message: '/signals',
    session_id: 'command_chat',
    forex_context: {
      symbol: 'EUR_USD',
      timeframe: 'H1',
      page: 'Trade',
      tab: 'trade',
      screen: 'mobile_app',
      assistance_hint: 'User is viewing: Trade. Prefer answers relevant to this screen.',
    },
  })
  expect(newest()).toBe('Hi')
})

it.each([
  [{ response: '' }, /couldn't generate a response/],
  [null, /error processing your message: "hello"/],
])('says so when the reply is %j', async (reply, text) => {
  // An empty response is still a reply and gets the fallback sentence; null makes ask throw, so
  // the failure text quotes the question.
  vi.spyOn(assistantService, 'chat').mockResolvedValue(reply)
  const { chat, newest } = open()
  await chat.sendMessage('hello')
  expect(newest()).toMatch(text)
})

it('is offline without asking while nobody is signed in', async () => {
  // The fresh store has nobody signed in, which ends the check before the service is reached.
  const probe = vi.spyOn(assistantService, 'isAvailable')
  const { isOnline } = open()
  await flushPromises()
  expect(isOnline.value).toBe(false)
  expect(probe).not.toHaveBeenCalled()
})
