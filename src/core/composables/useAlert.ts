import { computed, shallowRef } from 'vue'

interface Alert {
  number: number
  text: string
}

const waiting = shallowRef<readonly Alert[]>([])
const currentAlert = computed(() => waiting.value[0])
let alertsShown = 0

/**
 * Shows a message that the user has to acknowledge. The browser's own alert would hold back every
 * price and every reply until then.
 */
function showAlert(text: string): void {
  waiting.value = [...waiting.value, { number: ++alertsShown, text }]
}

function acknowledge(): void {
  waiting.value = waiting.value.slice(1)
}

const alerts = { currentAlert, showAlert, acknowledge }

export function useAlert(): typeof alerts {
  return alerts
}
