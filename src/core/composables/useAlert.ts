import { computed, shallowRef } from 'vue'

const waiting = shallowRef<readonly { text: string }[]>([])
const currentAlert = computed(() => waiting.value[0])

/**
 * Shows a message that the user has to acknowledge. The browser's own alert would hold back every
 * price and every reply until then.
 */
function showAlert(text: string): void {
  waiting.value = [...waiting.value, { text }]
}

function acknowledge(): void {
  waiting.value = waiting.value.slice(1)
}

const alerts = { currentAlert, showAlert, acknowledge }

export function useAlert(): typeof alerts {
  return alerts
}
