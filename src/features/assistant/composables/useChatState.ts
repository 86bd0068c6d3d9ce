import { readonly, shallowRef } from 'vue'

const stagedQuery = shallowRef('')

/** A question that another part of the screen puts into the assistant's box for the user to send. */
export function useChatState() {
  return {
    stagedQuery: readonly(stagedQuery),
    stageQuery: (text: string) => void (stagedQuery.value = text),
    clearStagedQuery: () => void (stagedQuery.value = ''),
  }
}
