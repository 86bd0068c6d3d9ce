/*
 * Checks which mode the viewport starts in, how it keeps the address in step and when it stays
 * off. The module creates its state once, so each opening loads it afresh after mode, address and
 * storage have been set.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'

async function open(address: string) {
  vi.resetModules()
  // In the mode `test` the viewport isn't offered at all.
  vi.stubEnv('MODE', 'development')
  window.history.replaceState({ position: 3 }, '', address)
  return (await import('./useDevViewport')).useDevViewport()
}

beforeEach(() => {
  localStorage.clear()
  vi.unstubAllEnvs()
})

// The address wins over the saved mode, and an unknown name such as `phone` falls back to it.
// `mobile` counts only in the address; saved, it gives the desktop.
it.each([
  ['/?view=mobile', '', 'app'],
  ['/?view=tablet', 'app', 'tablet'],
  ['/?view=phone', 'tablet', 'tablet'],
  ['/', 'mobile', 'desktop'],
])('opens %s after "%s" as %s', async (address, saved, mode) => {
  localStorage.setItem('corvane.devViewport', saved)
  const viewport = await open(address)
  expect(viewport.showChrome.value).toBe(true)
  expect(viewport.mode.value).toBe(mode)
  // Opening alone saves nothing; only a change of mode does.
  expect(localStorage.getItem('corvane.devViewport')).toBe(saved)
})

it('keeps the address in step and frames the page where the user is', async () => {
  const { setMode, iframeSrc } = await open('/chart?pair=EUR#top')
  setMode('tablet')
  await nextTick()
  expect(window.location.href).toMatch(/\/chart\?pair=EUR&view=tablet#top$/)
  expect(window.history.state).toEqual({ position: 3 })
  expect(iframeSrc.value).toBe('/chart?pair=EUR&devFrame=1#top')

  window.history.replaceState({}, '', '/news')
  setMode('app')
  // Still the old path: going from tablet to app doesn't reload the framed page.
  expect(iframeSrc.value).toBe('/chart?pair=EUR&devFrame=1#top')
  setMode('desktop')
  await nextTick()
  expect(window.location.search).toBe('')
})

it('stays out of the framed page and of tests', async () => {
  const framed = await open('/?devFrame=1&view=tablet')
  expect([framed.showChrome.value, framed.mode.value]).toEqual([false, 'desktop'])
  vi.resetModules()
  vi.unstubAllEnvs()
  const { useDevViewport } = await import('./useDevViewport')
  expect(useDevViewport().showChrome.value).toBe(false)
})
