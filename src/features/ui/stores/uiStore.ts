/*
 * Holds the state of the interface: theme, sidebar, panels, title, and the settings for
 * notifications and the chart. Panels are kept in a map by id. Showing, hiding and toggling share
 * one path: findPanel looks the id up and warns if it is unknown, then setPanelVisible changes the
 * flag and keeps activePanel in step. setTheme stores the theme's name and writes the matching
 * class to the root element.
 */
import { usePreferredDark } from '@vueuse/core'
import { defineStore } from 'pinia'
import { computed, reactive, ref, shallowRef } from 'vue'
import { createLogger } from '@/core/utils/logger'

export interface Panel {
  id: string
  visible: boolean
}

const THEME_NOTICE_MS = 3000

const log = createLogger('UIStore')

export const useUIStore = defineStore('ui', () => {
  const theme = shallowRef('dark')
  const prefersDark = usePreferredDark()
  const sidebarCollapsed = shallowRef(true)
  const panels = ref(
    new Map<string, Panel>(
      [
        { id: 'indicators', visible: false },
        { id: 'drawing', visible: false },
        { id: 'settings', visible: false },
        { id: 'analysis', visible: false },
        { id: 'account', visible: true },
      ].map((panel) => [panel.id, panel]),
    ),
  )
  // Id of the panel that was shown last. It starts as null although the account panel is visible,
  // since only setPanelVisible fills it.
  const activePanel = shallowRef<string | null>(null)
  const notifications = reactive({
    showNotifications: true,
    soundEnabled: true,
    desktopNotificationsEnabled: false,
  })
  const chartLayout = reactive({
    showToolbar: true,
    showLegend: true,
    showTimeScale: true,
    showPriceScale: true,
  })
  const dashboardTitle = shallowRef('Corvane Dashboard')
  const showThemeNotification = shallowRef(false)

  // Only "system" consults the preference. Of the other names just "dark" is dark, so an unknown
  // one such as "sepia" counts as light.
  const isDarkTheme = computed(() =>
    theme.value === 'system' ? prefersDark.value : theme.value === 'dark',
  )
  // A map keeps its insertion order, so panels registered later come after the built-in ones.
  const visiblePanels = computed(() => [...panels.value.values()].filter(({ visible }) => visible))
  // Returns a function so that callers can pass an id; an unknown id counts as hidden.
  const isPanelVisible = computed(
    () => (panelId: string) => panels.value.get(panelId)?.visible ?? false,
  )

  function setTheme(newTheme: string): void {
    log.info(`🎨 Setting theme to: ${newTheme}`)
    theme.value = newTheme
    // The theme has to be stored before this, because isDarkTheme is derived from it. The two
    // opposite flags leave exactly one of the classes in place.
    document.documentElement.classList.toggle('dark-theme', isDarkTheme.value)
    document.documentElement.classList.toggle('light-theme', !isDarkTheme.value)
    showThemeNotification.value = true
    setTimeout(() => (showThemeNotification.value = false), THEME_NOTICE_MS)
  }

  function setDashboardTitle(title: string): void {
    dashboardTitle.value = title
    log.info(`ℹ️ Dashboard title set to: ${title}`)
  }

  function toggleSidebar(): void {
    sidebarCollapsed.value = !sidebarCollapsed.value
    log.info(`📋 Sidebar ${sidebarCollapsed.value ? 'collapsed' : 'expanded'}`)
  }

  function showPanel(panelId: string): void {
    const panel = findPanel(panelId, 'show')
    if (!panel) return
    setPanelVisible(panel, true)
    log.info(`📋 Showing panel: ${panelId}`)
  }

  function hidePanel(panelId: string): void {
    const panel = findPanel(panelId, 'hide')
    if (!panel) return
    setPanelVisible(panel, false)
    log.info(`📋 Hiding panel: ${panelId}`)
  }

  function togglePanel(panelId: string): void {
    const panel = findPanel(panelId, 'toggle')
    if (!panel) return
    setPanelVisible(panel, !panel.visible)
    log.info(`📋 Toggling panel ${panelId} to ${panel.visible ? 'visible' : 'hidden'}`)
  }

  // The first registration of an id wins; a second one keeps the present panel and its visibility.
  function registerPanel(panel: Panel): void {
    if (panels.value.has(panel.id)) {
      log.warning(`⚠️ Panel already exists: ${panel.id}`)
      return
    }
    // The copy keeps later changes to the caller's object out of the store.
    panels.value.set(panel.id, { ...panel })
    log.info(`📋 Registering new panel: ${panel.id}`)
  }

  function updateChartLayout(changes: Partial<typeof chartLayout>): void {
    // Writes into the same reactive object, so those who hold it see the change. Passing {
    // showLegend: false } leaves the other three settings as they are.
    Object.assign(chartLayout, changes)
    log.info('ℹ️ Updating chart layout settings')
  }

  function updateNotificationSettings(changes: Partial<typeof notifications>): void {
    Object.assign(notifications, changes)
    log.info('ℹ️ Updating notification settings')
  }

  function findPanel(panelId: string, action: string): Panel | undefined {
    // The ref makes the map deeply reactive, so a change to the returned panel also updates
    // visiblePanels.
    const panel = panels.value.get(panelId)
    if (!panel) log.warning(`⚠️ Attempted to ${action} non-existent panel: ${panelId}`)
    return panel
  }

  // Hiding a panel clears activePanel only if it was the active one. With "drawing" active, hiding
  // "account" changes nothing there, while hiding "drawing" gives null, even if other panels are
  // still visible.
  function setPanelVisible(panel: Panel, visible: boolean): void {
    panel.visible = visible
    if (visible) activePanel.value = panel.id
    else if (activePanel.value === panel.id) activePanel.value = null
  }

  return {
    theme,
    sidebarCollapsed,
    panels,
    activePanel,
    notifications,
    chartLayout,
    dashboardTitle,
    showThemeNotification,
    isDarkTheme,
    visiblePanels,
    isPanelVisible,
    setTheme,
    setDashboardTitle,
    toggleSidebar,
    showPanel,
    hidePanel,
    togglePanel,
    registerPanel,
    updateChartLayout,
    updateNotificationSettings,
  }
})
