/*
 * Drives useChat with an ask whose promises the test settles by hand, so that answers can arrive
 * late, fail or come after the chat has closed.
 */
import { effectScope } from 'vue'
import { expect, it } from 'vitest'
import { useChat } from './useChat'

function setup() {
  const answers: { resolve: (text: string) => void; reject: (error: Error) => void }[] = []
  const ask = () => new Promise<string>((resolve, reject) => answers.push({ resolve, reject }))
  const scope = effectScope()
  const chat = scope.run(() => useChat({ ask, failureText: (_, text) => `No answer to ${text}` }))!
  const texts = () => chat.messages.value.map(({ text }) => text)
  return { chat, answers, texts, scope }
}

it('asks one question at a time and says so when no answer comes', async () => {
  const { chat, answers, texts } = setup()
  chat.inputMessage.value = ' half typed '
  // Blank text returns before anything is touched; the half-typed input is only emptied by the
  // next, real question.
  await chat.sendMessage('  ')
  const asked = chat.sendMessage(' one ')
  await chat.sendMessage('two')
  expect(answers).toHaveLength(1)
  expect(chat.inputMessage.value).toBe('')
  answers[0]?.reject(new Error('offline'))
  await asked
  expect(texts()).toEqual(['one', 'No answer to one'])
  expect(chat.isLoading.value).toBe(false)
})

it('drops an answer to a cleared or closed chat', async () => {
  const { chat, answers, texts, scope } = setup()
  const first = chat.sendMessage('one')
  // Clearing also ends the loading state, otherwise the second question would be refused.
  chat.clearChat()
  const second = chat.sendMessage('two')
  answers[0]?.resolve('late')
  await first
  expect(texts()).toEqual(['two'])
  // The late answer must not end the loading state either, because that now belongs to the second
  // question.
  expect(chat.isLoading.value).toBe(true)
  scope.stop()
  answers[1]?.resolve('later')
  await second
  expect(texts()).toEqual(['two'])
})
