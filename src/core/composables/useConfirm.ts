import { readonly, shallowRef } from 'vue'
import { bindToSession } from '@/core/session'

export interface Question {
  text: string
  /** On the button that agrees. */
  action: string
  /** On the other one: "Cancel" unless that could be misread. */
  decline?: string
  isDangerous?: boolean
}

const question = shallowRef<Question | null>(null)
let resolveAnswer: ((isAgreed: boolean) => void) | undefined

/**
 * Asks before something that can't be undone. The browser's own question would hold back every
 * price and every reply until the answer.
 */
function confirm(asked: Question): Promise<boolean> {
  answer(false)
  question.value = asked
  return new Promise((resolve) => (resolveAnswer = resolve))
}

function answer(isAgreed: boolean): void {
  question.value = null
  resolveAnswer?.(isAgreed)
  resolveAnswer = undefined
}

bindToSession('confirm', { stop: () => answer(false), clear: () => answer(false) })

const questions = { question: readonly(question), confirm, answer }

export function useConfirm(): typeof questions {
  return questions
}
