const DOUBLE_CLICK_MS = 500

/**
 * Settles as the action does, but not before a double click is over: its second click must not hit
 * what a dialog uncovers when it closes.
 */
export async function outlastDoubleClick<T>(action: Promise<T>): Promise<T> {
  const doubleClick = new Promise((resolve) => setTimeout(resolve, DOUBLE_CLICK_MS))
  try {
    return await action
  } finally {
    await doubleClick
  }
}
