/*
 * Runs the UI store on a fresh Pinia for each test. It checks which class a theme puts on the
 * document and which panel counts as the active one.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useUIStore } from './uiStore'

beforeEach(() => {
  for (const level of ['info', 'warn'] as const) {
    vi.spyOn(console, level).mockImplementation(() => {})
  }
  setActivePinia(createPinia())
})
// The document outlives each test, unlike the store, so its classes are cleared by hand.
afterEach(() => (document.documentElement.className = ''))

it.each([
  ['system', true, 'dark-theme'],
  ['system', false, 'light-theme'],
  ['dark', false, 'dark-theme'],
  ['sepia', true, 'light-theme'],
])('shows the theme "%s" where dark is preferred: %s', (theme, matches, className) => {
  // A real EventTarget lets the store listen for changes, while `matches` supplies the system's
  // preference.
  const query = Object.assign(new EventTarget(), { matches }) as MediaQueryList
  vi.spyOn(window, 'matchMedia').mockReturnValue(query)
  const ui = useUIStore()
  ui.setTheme(theme)
  expect(document.documentElement.className).toBe(className)
  expect(ui.isDarkTheme).toBe(className === 'dark-theme')
})

it('knows the panel that was shown last', () => {
  const ui = useUIStore()
  ui.showPanel('drawing')
  // This panel starts out visible, so the toggle hides it and leaves the active one alone.
  ui.togglePanel('account')
  expect(ui.activePanel).toBe('drawing')
  expect(ui.visiblePanels.map(({ id }) => id)).toEqual(['drawing'])
  ui.hidePanel('drawing')
  ui.showPanel('unknown')
  expect(ui.activePanel).toBeNull()
})
