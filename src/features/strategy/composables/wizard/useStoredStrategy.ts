import { shallowRef } from 'vue'
import type { StrategyRecord } from '@/core/types/strategies'
import type { StrategyEditorForm } from '../../utils/wizard/editorForm'
import { formFromStrategy } from '../../utils/wizard/formFromStrategy'
import { mapFormDataToBackend } from '../../utils/wizard/mapFormDataToBackend'

const contentOf = (form: StrategyEditorForm) => JSON.stringify(mapFormDataToBackend(form))

/** Keeps the form in line with the stored strategy that it edits, until the user changes something. */
export function useStoredStrategy(
  formData: StrategyEditorForm,
  fill: (form: StrategyEditorForm) => void,
) {
  const stored = shallowRef<StrategyEditorForm | null>(null)
  /** The stored strategy became another one, after the user had begun to change the form. */
  const isOutdated = shallowRef(false)
  /** What would be saved of the stored strategy, and of the form as it was filled from it. */
  let opened = { stored: '', form: '' }

  function openStored(strategy: StrategyRecord): void {
    const form = formFromStrategy(strategy, { isStored: true })
    const content = contentOf(form)
    stored.value = JSON.parse(JSON.stringify(form)) as StrategyEditorForm
    fill(form)
    opened = { stored: content, form: contentOf(formData) }
    isOutdated.value = false
  }

  /** What the user has entered stays; he is told that it is about an earlier version. */
  function followStored(strategy: StrategyRecord): void {
    const content = contentOf(formFromStrategy(strategy, { isStored: true }))
    if (content === opened.stored) return
    const current = contentOf(formData)
    const isUntouched = current === opened.form
    const isSame = current === content
    isOutdated.value = !isUntouched && !isSame
    if (isSame) opened = { stored: content, form: content }
    else if (isUntouched) openStored(strategy)
  }

  return { stored, isOutdated, openStored, followStored }
}
