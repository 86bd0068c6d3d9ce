/** The shell puts its bridge on the page, so a browser need not load anything to be asked. */
export function isNativePlatform(): boolean {
  try {
    const { Capacitor } = window as { Capacitor?: { isNativePlatform?: () => boolean } }
    return Capacitor?.isNativePlatform?.() ?? false
  } catch {
    return false
  }
}
