/*
 * Sets up the status bar, the splash screen and the listeners for back presses and links, one
 * after the other, when the page runs in the phone's shell. The steps run through `attempt`, so
 * one that fails is logged and the next still gets its turn.
 */
import { router } from '@/core/router'
import { offerBackPress } from './backPress'
import { pageOfLink } from './deepLink'
import { isNativePlatform } from './isNativePlatform'

const STATUS_BAR_COLOR = '#0b1220'

/** Fits the application to the phone it runs on; in a browser it does nothing. */
export async function initNativeShell(): Promise<void> {
  if (!isNativePlatform()) return
  await attempt('StatusBar init', async () => {
    // The plugins are imported inside their steps, so a browser doesn't fetch them and a failed
    // fetch counts as a failed step.
    const { StatusBar, Style } = await import('@capacitor/status-bar')
    await StatusBar.setStyle({ style: Style.Dark })
    await StatusBar.setBackgroundColor({ color: STATUS_BAR_COLOR })
  })
  await attempt('SplashScreen hide', async () => {
    const { SplashScreen } = await import('@capacitor/splash-screen')
    await SplashScreen.hide()
  })
  await attempt('App plugin init', async () => {
    const { App } = await import('@capacitor/app')
    await App.addListener('backButton', ({ canGoBack }) => {
      // An open dialog, say, comes before the history; the application closes only when neither
      // can use the press.
      if (offerBackPress()) return
      if (canGoBack) window.history.back()
      else void App.exitApp()
    })
    await App.addListener('appUrlOpen', ({ url }) => openLink(url))
  })
}

async function attempt(step: string, run: () => Promise<void>): Promise<void> {
  try {
    await run()
  } catch (error) {
    console.warn(`[native] ${step} skipped:`, error)
  }
}

function openLink(url: string): void {
  // Text that is no valid URL throws in `pageOfLink`, and a listener has no caller to catch it.
  try {
    const page = pageOfLink(url, (path) => router.resolve(path).matched.length > 0)
    if (page) void router.push(page)
  } catch (error) {
    console.warn('[native] Failed to handle appUrlOpen:', url, error)
  }
}
