/** Hands a text to the browser as a file. */
export function downloadFile(fileName: string, text: string, type = 'application/json'): void {
  const url = URL.createObjectURL(new Blob([text], { type }))
  const link = document.createElement('a')
  link.href = url
  link.download = fileName
  link.click()
  // Some browsers read the file only after this task.
  setTimeout(() => URL.revokeObjectURL(url), 10_000)
}
