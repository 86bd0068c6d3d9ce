/*
 * Mounts the real chat component and checks that neither a staged question nor a picked command is
 * sent by itself.
 */
import { mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { assistantService } from '@/core/services/api/assistant'
import { useChatState } from '../composables/useChatState'
import ChatInterface from './ChatInterface.vue'

it('writes a staged question or a chosen command into the box and leaves the sending to the user', async () => {
  const ask = vi.spyOn(assistantService, 'chat')
  const chat = mount(ChatInterface, { global: { plugins: [createPinia()] } })
  const box = chat.get('textarea')
  const { stageQuery, stagedQuery } = useChatState()

  stageQuery('Why did EUR/USD fall?')
  await vi.waitFor(() => expect(box.element.value).toBe('Why did EUR/USD fall?'))
  // The staged text lives in a module-level ref that outlasts the component, so it must be emptied
  // once the box has taken it.
  expect(stagedQuery.value).toBe('')

  await box.setValue('/')
  const command = chat.findAll('button').find((button) => button.text() === '/signals')
  await command?.trigger('click')
  expect(box.element.value).toBe('/signals')
  expect(chat.text()).not.toContain('Available Commands')
  // The spy has no mocked reply; it only proves that nothing was asked.
  expect(ask).not.toHaveBeenCalled()
  chat.unmount()
})
